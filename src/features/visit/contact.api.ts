import { get, post, type Paging } from '@/kit/request'
import type { LogEntry, LogQuery, NewEntry } from './log'

/** Talks in the older log; see `log.ts`. */
export const contactIndex = get('/contact/index')<LogQuery & Paging, LogEntry[]>()
export const contactInfo = get('/contact/info')<{ visit_id: number }, LogEntry>({ images: [], reply_list: [] })
export const contactAdd = post('/contact/add')<NewEntry & { create_time: string; contact_name: string; type: number | '' }, null>()
export const contactAddReply = post('/contact/addReply')<{ visit_id: number; reply_content: string }, null>()
export const contactDelete = post('/contact/delete')<{ visit_id: number }, null>()
