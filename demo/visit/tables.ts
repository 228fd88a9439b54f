import type { Point } from '@/kit/device/place'
import type { StoredEntry } from './log'
import type { TaskType, VisitReply, VisitSettings } from '@/features/visit/visit'

export interface Sign {
  time: string
  address: string
  location: Point
}

export interface StoredVisit {
  visit_id: number
  /** the task that it fulfils, 0 without one */
  visit_task_id: number
  wholesaler_id: number
  manage_id: number
  task_type: TaskType
  type: number
  /** 1 = in progress, 2 = done */
  status: 1 | 2
  content: string
  contact_name: string
  contact_mobile: string
  images: string[]
  visit_reply: VisitReply[]
  created: string
  signIn?: Sign
  signOut?: Sign
  /** Whether the notes have been saved. A visit is done once they are, and the salesman has signed out. */
  isSaved: boolean
}

export interface StoredVisitTask {
  visit_task_id: number
  wholesaler_id: number
  manage_id: number
  task_type: TaskType
  plan_visit_time: string
  task_content: string
}

export interface VisitTables {
  /** what the staff has done for customers: visits and talks */
  followUps: StoredVisit[]
  visitTasks: StoredVisitTask[]
  visitSettings: VisitSettings
  /** the older log, which has neither plans nor sign-ins */
  contactLog: StoredEntry[]
}
