import type { Order, PresellProgress } from '../order'
import { OrderStatus } from '../status'

/** Returns the steps of a presale order and the index of its current step. `undefined`: not a presale, or its record is missing. */
export function presellSteps(order: Order, now = Date.now()): { steps: string[]; current: number } | undefined {
  const presell = order.order_presell as PresellProgress
  if (order.order_type !== 4 || !Object.keys(presell ?? {}).length) return
  const deposit = presell.presell_type === 2
  if (!deposit && presell.presell_type !== 1) return
  const steps = deposit ? ['买家下单', '支付定金', '支付尾款', '商家发货', '交易完成'] : ['买家下单', '支付订单', '商家发货', '交易完成']
  return { steps, current: deposit ? depositStep(order, presell, now) : fullStep(order, presell, now) }
}

/** Returns the timestamp of a date text. Unreadable texts count as in the future. */
const moment = (text: string) => new Date(text.replace(' ', 'T')).getTime() || Infinity
const DAY = 86_400_000

function depositStep({ status }: Order, presell: PresellProgress, now: number): number {
  if (presell.deposit_status !== 2) return 0
  if (presell.final_pay_status !== 3) return 1
  const shipping = presell.ship_time_type === 1 ? moment(presell.ship_time) : moment(presell.final_pay_end) + presell.pay_ship_day * DAY
  if (status === OrderStatus.delivery) return now > shipping ? 3 : 2
  return { 40: 3, 50: 4 }[status as number] ?? 2
}

function fullStep({ status, finance_status }: Order, presell: PresellProgress, now: number): number {
  if (finance_status !== 3) return 0
  if (status === OrderStatus.delivery) return now > moment(presell.ship_time) ? 2 : 1
  return { 40: 2, 50: 3 }[status as number] ?? 1
}
