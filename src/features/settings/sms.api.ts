import type { Money } from '@/common/money'
import type { PaymentOrder } from '@/kit/device/payment'
import { get, post, type Paging } from '@/kit/request'

export interface SmsLog {
  mobile: string
  created: string
  /** 2 = messages that were used up */
  type: 1 | 2
  total: number
}

/** So many messages for so much money. */
export interface SmsPackage {
  stage_sms_id: number
  number: number
  price: Money
}

export const smsPayLog = get('/shop/smsPayLog')<Paging, SmsLog[]>()
export const smsOrderList = get('/shop/smsOrderList')<Paging, Pick<SmsLog, 'created' | 'total'>[]>()
/** What is on sale, and how many messages the shop has left. */
export const smsStageList = get('/shop/smsStageList')<{}, SmsPackage[], { sms_number?: number }>()
export const smsPay = post('/shop/smsPay')<{ stage_sms_id: number }, PaymentOrder>()
