import { openOverlay } from '@/kit/device/overlay'
import { upload } from '@/kit/request'
import { waitFor } from '@/kit/toast'

/** Has the receiver sign on the screen, and gives the address of the stored picture; nothing when he doesn't. */
export async function askSignature(): Promise<string | undefined> {
  const { default: board } = await waitFor(import('./SignBoard.vue'))
  const picture = await openOverlay<Blob>(board).answer
  return picture && (await waitFor(upload<string>('/upload/image', picture, 'signature.png'), '上传中...')).data
}
