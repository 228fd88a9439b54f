import { add, compare, divide, money, multiply, roundMoney, subtract, sum, type Money } from '@/common/money'
import type { Cost } from '@/features/purchase/costs'
import { PurchaseStatus } from '@/features/purchase/purchase.api'
import type { ActionContext, Ref } from '../ledger/documents'
import { setCharge } from '../ledger/money'
import { documentHandlers } from '../tableHandlers'
import type { StoredPurchase } from './tables'

export const purchases = documentHandlers('purchase', { open: 1 })
export const purchaseReturns = documentHandlers('purchaseReturn', { open: 1 })
export const { refOf: purchaseRef, find: findPurchase } = purchases
export const { refOf: returnRef } = purchaseReturns
export const supplierRef = ({ supplier_id: id }: { supplier_id: number }): Ref => ({ kind: 'supplier', id })

/** Returns the sum of the costs: all of them, or only those that the shop pays itself (1) or settles with the supplier (2). */
export const costsOf = (costs: Cost[], settled?: 1 | 2): Money =>
  sum(costs, (row) => (settled && row.settlement_type !== settled ? undefined : money(row.allocation_fee)))

/** Returns the price of the goods that have yet to arrive, as ordered. */
export function undeliveredPrice({ total, arrived, entered }: StoredPurchase['lines'][number]): Money {
  const left = subtract(total, arrived)
  return compare(left, 0) > 0 ? roundMoney(divide(multiply(entered!.total_fee, left), total)) : money(0)
}

/**
 * Returns what the shop has to pay for a purchase; nothing before its approval. Goods that have arrived count with their actual
 * price, the others with the ordered price as long as more can arrive.
 */
export function dueOf({ status, lines, arrivals }: StoredPurchase): Money {
  if (status < PurchaseStatus.approved) return money(0)
  const delivered = sum(arrivals, ({ invoiced, costs }) => add(invoiced, costsOf(costs, 2)))
  return status === PurchaseStatus.allIn ? delivered : add(delivered, sum(lines, undeliveredPrice))
}

export const updatePurchaseCharge = (context: ActionContext, purchase: StoredPurchase): void =>
  setCharge(context, supplierRef(purchase), purchaseRef(purchase), dueOf(purchase))
