import type { VisitReply } from './visit'

/** The older log has visits and talks on pages of their own, opened with this as `pageType`. */
export type LogKind = 'visit' | 'communication'

export const visitLabelName: Record<LogKind, string> = { visit: '拜访', communication: '沟通' }

export const logKind = (pageType: unknown): LogKind => (pageType === 'communication' ? 'communication' : 'visit')

export interface LogQuery {
  search?: string
  /** who has made the entries */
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
  /** of talks */
  type: number | ''
  contact_name: string
  /** of visits */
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
