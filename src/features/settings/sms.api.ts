import type { Money } from '@/common/money'
import type { PaymentOrder } from '@/kit/device/payment'
import { get, post, type Paging } from '@/kit/request'

export interface SmsLog {
  mobile: string
  created: string
  /** 1 = messages added, 2 = messages used */
  type: 1 | 2
  total: number
}

/** `number` text messages on sale for `price`. */
export interface SmsPackage {
  stage_sms_id: number
  number: number
  price: Money
}

export const smsPayLog = get('/shop/smsPayLog')<Paging, SmsLog[]>()
export const smsOrderList = get('/shop/smsOrderList')<Paging, Pick<SmsLog, 'created' | 'total'>[]>()
/** The packages on sale. `sms_number`: how many messages the shop has left. */
export const smsStageList = get('/shop/smsStageList')<{}, SmsPackage[], { sms_number?: number }>()
export const smsPay = post('/shop/smsPay')<{ stage_sms_id: number }, PaymentOrder>()
