import { get, post, type Paging } from '@/kit/request'
import type { LogEntry, LogQuery, NewEntry } from './log'

/** Visits in the older log; see `log.ts`. */
export const visitIndex = get('/visit/index')<LogQuery & Paging, LogEntry[]>()
export const visitInfo = get('/visit/info')<{ visit_id: number }, LogEntry>({ images: [], reply_list: [] })
export const visitAdd = post('/visit/add')<
  NewEntry & { coordinates: { latitude: number; longitude: number } | []; coordinates_address: string },
  null
>()
export const visitAddReply = post('/visit/addReply')<{ visit_id: number; reply_content: string }, null>()
export const visitDelete = post('/visit/delete')<{ visit_id: number }, null>()
