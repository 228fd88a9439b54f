import type { Reply } from '@/kit/request'

/** Settings are saved in the same words everywhere. */
export const saved = async (sent: Promise<Reply>): Promise<Reply> => ({ ...(await sent), msg: '保存成功' })
