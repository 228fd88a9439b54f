import { get, type Paging } from '@/kit/request'

export interface Notice {
  manage_notice_id: number
  title: string
  content: string
  created: string
  is_read: 0 | 1
  /** the page that an alert or a matter of business is about, with its query */
  page_path: string
}

/** 1 of the system, 2 of its new versions, 3 alerts, 4 business */
export type NoticeType = 1 | 2 | 3 | 4

export const noticeList = get('/manage/workerNoticeList')<Paging & { type: NoticeType; /** 0 for all */ is_read: 0 | 1 }, Notice[]>()
/** Whoever asks for it has read it. */
export const wordNoticeListContent = get('/manage/workerNoticeInfo')<{ manage_notice_id: number }, Notice>()
