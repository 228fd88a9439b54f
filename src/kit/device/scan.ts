import { openOverlay } from './overlay'
import { requestPermission } from './permission'

let scanning: Promise<string> | undefined

/** Opens the scanner full-screen. Returns the code that was scanned or typed, or '' if the user cancelled or refused the camera. */
export function scanCode(): Promise<string> {
  scanning ??= openScanner().finally(() => (scanning = undefined))
  return scanning
}

async function openScanner(): Promise<string> {
  if ((await requestPermission('CAMERA')) !== 1) return ''
  const { default: screen } = await import('./ScanScreen.vue')
  return (await openOverlay<string>(screen).answer) ?? ''
}
