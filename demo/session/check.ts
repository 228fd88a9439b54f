import { done, Refusal, type Call } from '../serve'
import { checkCode, sendCode } from './sms'

/** Codes of protected actions stand apart from those for signing in, and serve only who has asked for them. */
const keyOf = ({ staff }: Call) => `check/${staff.manage_id}`

/** Four digits, sent to nobody but the staff member or the shop. */
export function sendCheck(call: Call, mobile: string) {
  const { world, staff, shop } = call
  if (!mobile || ![staff.mobile, shop.info.admin_mobile].includes(mobile)) throw new Refusal('验证码只能发送到您本人或店铺的手机号')
  sendCode(world, keyOf(call), mobile, 4)
  return done('发送成功')
}

/** Where the shop asks for it: refuses without the right code, and uses it up. */
export function needCheck(call: Call, code: unknown): () => void {
  const { world, shop } = call
  if (shop.info.security_export !== 1) return () => {}
  return checkCode(world, keyOf(call), code)
}
