import { post } from '@/kit/request'

export const bindMobile = post('/manage/bindMobile')<{ manage_id: number; mobile: string; code: string }, null>()
export const checkMobile = post('/manage/checkMobile')<{ code: string }, null>()
