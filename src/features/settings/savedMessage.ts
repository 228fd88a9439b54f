import type { Reply } from '@/kit/request'

/** Replaces the server's message, so that all settings pages confirm saving with the same words. */
export const withSavedMessage = async (sent: Promise<Reply>): Promise<Reply> => ({ ...(await sent), msg: '保存成功' })
