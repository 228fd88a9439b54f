import { contactAddReply, contactDelete, contactIndex, contactInfo } from './contact.api'
import { visitAddReply, visitDelete, visitIndex, visitInfo } from './customerVisit.api'

/** The same requests for both kinds of entries, so that they can share their pages. */
export const logEndpoints = {
  visit: { index: visitIndex, info: visitInfo, reply: visitAddReply, remove: visitDelete },
  communication: { index: contactIndex, info: contactInfo, reply: contactAddReply, remove: contactDelete },
}
