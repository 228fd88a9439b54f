import { done, Refusal, type Call } from '../handlers'
import { checkCode, sendCode } from './sms'

/** Key of the codes for protected actions. They are separate from sign-in codes, and only valid for the staff member who requested them. */
const keyOf = ({ staff }: Call) => `check/${staff.manage_id}`

/** Sends a code of four digits, but only to the staff member's own number or that of the shop. */
export function sendSecurityCode(call: Call, mobile: string) {
  const { world, staff, shop } = call
  if (!mobile || ![staff.mobile, shop.info.admin_mobile].includes(mobile)) throw new Refusal('验证码只能发送到您本人或店铺的手机号')
  sendCode(world, keyOf(call), mobile, 4)
  return done('发送成功')
}

/** Refuses a wrong code, if the shop requires one for protected actions. Returns a function that uses the code up. */
export function needSecurityCode(call: Call, code: unknown): () => void {
  const { world, shop } = call
  if (shop.info.security_export !== 1) return () => {}
  return checkCode(world, keyOf(call), code)
}
