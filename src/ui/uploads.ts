import { toast } from '@/kit/toast'

/** The name under which a file that the server doesn't have yet stands in its record. */
export const waitingName = (id: string, isVideo?: boolean) => `waiting:${isVideo ? 'video-' : ''}${id}`
export const isWaiting = (file: string) => file.startsWith('waiting:')
const WAITING = /"waiting:(video-)?[\da-f-]{36}"/

/** For a form with uploads anywhere in it: whether one is still on its way, of which the user is told. */
export function useUploads(form: () => unknown): () => boolean {
  return () => {
    const found = WAITING.exec(JSON.stringify(form()) ?? '')
    if (found) toast(`${found[1] ? '视频' : '图片'}还没有上传完成`)
    return found !== null
  }
}
