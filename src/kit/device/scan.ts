import { openOverlay } from './overlay'
import { requestPermission } from './permission'

let scanning: Promise<string> | undefined

/** Opens the scanner over the whole screen and answers with the code that was read or typed, or '' when given up. */
export function scanCode(): Promise<string> {
  scanning ??= openScanner().finally(() => (scanning = undefined))
  return scanning
}

async function openScanner(): Promise<string> {
  if ((await requestPermission('CAMERA')) !== 1) return ''
  const { default: screen } = await import('./ScanScreen.vue')
  return (await openOverlay<string>(screen).answer) ?? ''
}
