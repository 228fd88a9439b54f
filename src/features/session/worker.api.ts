import { post } from '@/kit/request'

export const bindMobile = post('/manage/bindMobile')<{ manage_id: number; mobile: string; code: string }, null>()
export const workerPassword = post('/manage/workerPassword')<{ manage_id: number; new_password: string; confirm_password: string }, null>()
export const checkMobile = post('/manage/checkMobile')<{ code: string }, null>()
