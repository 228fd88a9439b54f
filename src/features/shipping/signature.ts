import { openOverlay } from '@/kit/device/overlay'
import { waitFor } from '@/kit/toast'

/** Lets the receiver sign on the screen. Returns the picture; `undefined`: they didn't sign. */
export async function askSignature(): Promise<Blob | undefined> {
  const { default: board } = await waitFor(import('./SignaturePad.vue'))
  return openOverlay<Blob>(board).answer
}
