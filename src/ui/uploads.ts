import { toast } from '@/kit/toast'

/** A file that the server doesn't have yet stands in its record under such a name. */
const NAME = /"waiting:(video-)?[\da-f-]{36}"/

/** For a form with uploads anywhere in it: whether one is still on its way, of which the user is told. */
export function useUploads(form: () => unknown): () => boolean {
  return () => {
    const found = NAME.exec(JSON.stringify(form()) ?? '')
    if (found) toast(`${found[1] ? '视频' : '图片'}还没有上传完成`)
    return found !== null
  }
}
