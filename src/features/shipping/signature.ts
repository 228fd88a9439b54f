import { openOverlay } from '@/kit/device/overlay'
import { upload } from '@/kit/request'
import { waitFor } from '@/kit/toast'

/** Lets the receiver sign on the screen. Returns the address of the uploaded picture; `undefined`: they didn't sign. */
export async function askSignature(): Promise<string | undefined> {
  const { default: board } = await waitFor(import('./SignaturePad.vue'))
  const picture = await openOverlay<Blob>(board).answer
  return picture && (await waitFor(upload<string>('/upload/image', picture, 'signature.png'), '上传中...')).data
}
