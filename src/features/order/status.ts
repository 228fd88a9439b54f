import type { Tone } from '@/features/document/kind'

/** Below 0 = closed. `review`, `financeReview` and `delivery` name the step that the order is waiting for. */
export const OrderStatus = { void: -20, cancelled: -10, review: 10, financeReview: 20, delivery: 30, shipped: 40, completed: 50 } as const
export type OrderStatus = (typeof OrderStatus)[keyof typeof OrderStatus]

/** How much of an order has left the warehouse (`stock_status`) or is shipped (`ship_status`). */
export const Progress = { none: 1, partly: 2, all: 3 } as const
export type Progress = (typeof Progress)[keyof typeof Progress]

/** Whether the goods are delivered to the customer, or the customer picks them up. */
export const ShipMode = { delivery: 1, pickUp: 2 } as const
export type ShipMode = (typeof ShipMode)[keyof typeof ShipMode]

interface OrderProgress {
  status: number
  stock_status?: number
  ship_status?: number
}

/** For pages that don't tell how far a delivery is. */
export const orderStatusNames: Record<OrderStatus, string> = {
  [-20]: '已作废',
  [-10]: '已取消',
  10: '待审核',
  20: '待财务审核',
  30: '待发货',
  40: '已发货',
  50: '已完成',
}
const shipTexts: Record<number, string> = { 1: '待发货', 2: '部分发货' }

/** Texts for `finance_status`. */
export const paidTexts = { 1: '未收款', 2: '部分收款', 3: '已收款', 4: '无需收款' }

/** Returns the text for an order's status. In the status `delivery`, it tells how much has left the warehouse and is shipped. */
export function orderStatusText({ status, stock_status, ship_status = 0 }: OrderProgress): string {
  if (status !== OrderStatus.delivery) return orderStatusNames[status as OrderStatus] ?? ''
  if (stock_status === Progress.none) return '待出库'
  const shipped = shipTexts[ship_status] ?? ''
  if (stock_status === Progress.partly) return `部分出库${shipped && `（${shipped}）`}`
  return stock_status === Progress.all ? shipped : ''
}

/** Orange = waits for a review, blue = being delivered, green = completed, grey = closed. */
export function orderStatusTone({ status }: OrderProgress): Tone {
  if (status === OrderStatus.review || status === OrderStatus.financeReview) return 'text-warn'
  if (status === OrderStatus.delivery || status === OrderStatus.shipped) return 'text-brand'
  return status === OrderStatus.completed ? 'text-ok' : 'text-mute'
}
