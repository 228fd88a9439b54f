import { momentText } from '@/common/dates'
import type { Tone } from '@/features/document/kind'
import { RetailOrderStatus, type DeliveryWindow, type RetailOrderRow } from './retailOrder.api'

const ORDER_STATUS: Record<number, [string, Tone]> = {
  [-10]: ['已取消', 'text-mute'],
  10: ['待确认', 'text-warn'],
  30: ['待出库', 'text-brand'],
  35: ['待发货', 'text-brand'],
  40: ['待收货', 'text-brand'],
  50: ['已完成', 'text-ok'],
}
export const retailOrderStatus = ({ status }: Pick<RetailOrderRow, 'status'>) => ORDER_STATUS[status] ?? ['', 'text-mute']

export const CANCEL_WARNING = '客户申请取消订单，请及时联系门店处理！'
/** Returns whether the buyer has asked to cancel an order that can still be refunded, because no goods have left the warehouse. */
export const wantsCancel = ({ status, stock_status, cancel_status }: RetailOrderRow) =>
  (status === RetailOrderStatus.waiting || status === RetailOrderStatus.stockOut) && stock_status === 1 && cancel_status === 1

/** Returns the booked time window, like "01-10 15:20 ~ 15:40". '' = none is booked. */
export function windowText(
  { ship_time_type, ship_time_range_start: start, ship_time_range_end: end }: DeliveryWindow,
  between = ' ~ ',
): string {
  if (ship_time_type !== 1 || ![start, end].every(momentText)) return ''
  return `${start.slice(5, 16)}${between}${end.slice(11, 16)}`
}

export const placeText = (
  place: Partial<Record<'receiver_province' | 'receiver_city' | 'receiver_district' | 'receiver_address', string>>,
  between = ' ',
) => [place.receiver_province, place.receiver_city, place.receiver_district, place.receiver_address].filter(Boolean).join(between)
