import { get, type Paging } from '@/kit/request'

export interface Notice {
  manage_notice_id: number
  title: string
  content: string
  created: string
  is_read: 0 | 1
  /** route and query of the page that an alert or business notice is about */
  page_path: string
}

/** 1 = system notices, 2 = new versions of the system, 3 = alerts, 4 = business (like new orders) */
export type NoticeType = 1 | 2 | 3 | 4

export const noticeList = get('/manage/workerNoticeList')<Paging & { type: NoticeType; /** 0 = all */ is_read: 0 | 1 }, Notice[]>()
/** Returns a notice and marks it as read. */
export const wordNoticeListContent = get('/manage/workerNoticeInfo')<{ manage_notice_id: number }, Notice>()
/** Returns how many notices of each type the user hasn't read yet. */
export const workerNoticeNum = get('/manage/workerNoticeNum')<{}, Partial<Record<NoticeType, number>>>()
