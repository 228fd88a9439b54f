import { contactAddReply, contactDelete, contactIndex, contactInfo } from './contact.api'
import { visitAddReply, visitDelete, visitIndex, visitInfo } from './customerVisit.api'

/** Both kinds of entries are listed, read, answered and deleted alike. */
export const logEndpoints = {
  visit: { index: visitIndex, info: visitInfo, reply: visitAddReply, remove: visitDelete },
  communication: { index: contactIndex, info: contactInfo, reply: contactAddReply, remove: contactDelete },
}
