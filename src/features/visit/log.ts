import type { VisitReply } from './visit'

/**
 * The older log of visits and talks has its own pages and requests, besides the visits of `visit.ts`. Its pages are opened with
 * the kind of entry as `pageType`.
 */
export type LogKind = 'visit' | 'communication'

export const visitLabelName: Record<LogKind, string> = { visit: '拜访', communication: '沟通' }

export const logKind = (pageType: unknown): LogKind => (pageType === 'communication' ? 'communication' : 'visit')

export interface LogQuery {
  search?: string
  /** staff member who wrote the entries */
  manage_id?: number | ''
  start?: string
  end?: string
  start_time?: string
  end_time?: string
  time?: ''
}

export interface LogEntry {
  visit_id: number
  wholesaler_name: string
  manage_name: string
  created: string
  context: string
  images: string[]
  reply_list: VisitReply[]
  /** only for talks */
  type: number | ''
  contact_name: string
  /** only for visits */
  coordinates_address: string
  latitude: number | ''
  longitude: number | ''
}

export interface NewEntry {
  wholesaler_id: number
  manage_id: number
  context: string
  images: string[]
}
