import { isZero, quantity, subtract, type Quantity } from '@/common/money'
import type { OrderStatus } from '@/features/order/status'
import type { Hold } from '../ledger/stock'
import type { Ref } from '../ledger/documents'
import { Refusal } from '../handlers'
import type { StoredLine, StoredOrder } from './tables'

export const orderRef = ({ order_id: id }: Pick<StoredOrder, 'order_id'>): Ref => ({ kind: 'order', id })
export const customerRef = ({ wholesaler_id: id }: Pick<StoredOrder, 'wholesaler_id'>): Ref => ({ kind: 'customer', id })

export function needOrderStatus(order: StoredOrder, ...allowed: OrderStatus[]): void {
  if (!allowed.includes(order.status)) throw new Refusal('订单状态已变更，请刷新后重试')
}

/** Returns whether an order is shipped by its shipping bills. The shop's setting doesn't tell, because it may have changed since. */
export const isSplit = ({ mark_status }: Pick<StoredOrder, 'mark_status'>) => mark_status !== -1

/**
 * Returns the base units that have yet to go out. `is_out` decides, because all boxes of weighed goods may be out although they
 * weigh less than ordered.
 */
export const openTotal = (line: Pick<StoredLine, 'is_out' | 'unit_total' | 'out_total'>): Quantity =>
  line.is_out ? quantity(0) : subtract(line.unit_total, line.out_total)

export const holdsOf = (lines: StoredLine[]): Hold[] =>
  lines
    .map((line) => ({ warehouse_id: line.warehouse_id, item_sku_id: line.item_sku_id, total: openTotal(line) }))
    .filter((row) => !isZero(row.total))
