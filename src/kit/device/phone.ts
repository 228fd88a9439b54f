import { toast } from '../toast'
import { requestPermission } from './permission'

/** Opens the phone's dialler with a number. */
export async function callPhone(number: string): Promise<void> {
  const digits = String(number ?? '').replace(/[^\d+*#,]/g, '')
  if (!digits) return toast('没有可拨打的电话号码')
  if ((await requestPermission('CALL_PHONE')) === 1) location.href = `tel:${encodeURIComponent(digits)}`
}
