import { toast } from '@/kit/toast'

/** Returns the temporary name that a record contains in place of a file's address until the file is uploaded. */
export const waitingName = (id: string, isVideo?: boolean) => `waiting:${isVideo ? 'video-' : ''}${id}`
export const isWaiting = (file: string) => file.startsWith('waiting:')
const WAITING = /"waiting:(video-)?[\da-f-]{36}"/

/** Returns a function that checks whether any file in the form is still being uploaded, and tells the user if so. */
export function useUploads(form: () => unknown): () => boolean {
  return () => {
    const found = WAITING.exec(JSON.stringify(form()) ?? '')
    if (found) toast(`${found[1] ? '视频' : '图片'}还没有上传完成`)
    return found !== null
  }
}
