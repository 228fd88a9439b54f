import { add, compare, divide, money, multiply, roundMoney, subtract, sum, type Money } from '@/common/money'
import type { Cost } from '@/features/purchase/costs'
import { PurchaseStatus } from '@/features/purchase/purchase.api'
import type { Entry, Ref } from '../ledger/entry'
import { charge } from '../ledger/money'
import { documents } from '../rest'
import type { StoredPurchase } from './tables'

export const purchases = documents('purchase', { open: 1 })
export const purchaseReturns = documents('purchaseReturn', { open: 1 })
export const { refOf: purchaseRef, find: findPurchase } = purchases
export const { refOf: returnRef } = purchaseReturns
export const supplierRef = ({ supplier_id: id }: { supplier_id: number }): Ref => ({ kind: 'supplier', id })

/** What costs come to, all of them or those settled within the shop (1) or with the supplier (2). */
export const costsOf = (costs: Cost[], settled?: 1 | 2): Money =>
  sum(costs, (row) => (settled && row.settlement_type !== settled ? undefined : money(row.allocation_fee)))

/** What is still to come of a line, at the price that it was ordered at. */
export function stillOwedOf({ total, arrived, typed }: StoredPurchase['lines'][number]): Money {
  const left = subtract(total, arrived)
  return compare(left, 0) > 0 ? roundMoney(divide(multiply(typed!.total_fee, left), total)) : money(0)
}

/** A purchase is owed from its approval: what came at its price of that day, the rest as ordered until nothing more comes. */
export function dueOf({ status, lines, arrivals }: StoredPurchase): Money {
  if (status < PurchaseStatus.approved) return money(0)
  const came = sum(arrivals, ({ asked, costs }) => add(asked, costsOf(costs, 2)))
  return status === PurchaseStatus.allIn ? came : add(came, sum(lines, stillOwedOf))
}

export const reckon = (entry: Entry, purchase: StoredPurchase): void =>
  charge(entry, supplierRef(purchase), purchaseRef(purchase), dueOf(purchase))
