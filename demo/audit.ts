import { add, compare, money, multiply, quantity, sum, type Money, type Quantity } from '@/common/money'
import { BillStatus } from '@/features/finance/finance.api'
import { StockStatus } from '@/features/stock/putin.api'
import { returnable } from './chargeback/returns'
import { orderRef } from './order/refs'
import { balance, chargedFor, sumKeysOf, unpaidOf } from './ledger/money'
import { stockDoc } from './ledger/stock'
import { costsOf, dueOf, purchaseRef, returnRef } from './purchase/debts'
import { dueOfReturn, hasValidReturns } from './purchase/returns'
import type { Shop } from './world'

type Amount = Money | Quantity | undefined

const faults = (name: string, is: Amount, should: Amount) =>
  compare(is, should) ? [`${name}: ${Number(is ?? 0)}, should be ${Number(should ?? 0)}`] : []

/**
 * Checks that a shop's books are consistent: stock must equal its movements, debts their postings, and so on. Returns one text
 * for each fault.
 */
export function audit(shop: Shop): string[] {
  const sums = new Map<string, Quantity>()
  const count = (key: string, total: Quantity) => sums.set(key, add(sums.get(key), total))
  for (const { status, way, warehouse_id, lines } of shop.stockDocs) {
    if (status !== StockStatus.moved) continue
    const sign = way === 'in' ? 1 : -1
    for (const { item_sku_id, total, batches = [] } of lines) {
      count(`stock ${warehouse_id}/${item_sku_id}`, multiply(total, sign))
      for (const batch of batches) count(`batch ${warehouse_id}/${item_sku_id}/${batch.inventory_batch_id}`, multiply(batch.total, sign))
    }
  }
  for (const { warehouse_id, item_sku_id, total } of Object.values(shop.holds).flat()) count(`held ${warehouse_id}/${item_sku_id}`, total)

  const checkTotal = (name: string, is: Quantity) => {
    const should = sums.get(name) ?? quantity(0)
    sums.delete(name)
    return faults(name, is, should)
  }
  return [
    ...shop.stock.flatMap((row) => [
      ...checkTotal(`stock ${row.warehouse_id}/${row.item_sku_id}`, row.stock),
      ...checkTotal(`held ${row.warehouse_id}/${row.item_sku_id}`, row.locked),
    ]),
    ...shop.batches.flatMap((row) => checkTotal(`batch ${row.warehouse_id}/${row.item_sku_id}/${row.inventory_batch_id}`, row.stock)),
    ...[...sums].flatMap(([name, should]) => faults(name, quantity(0), should)),
    ...shop.orders.flatMap(({ order_sn, lines }) =>
      lines
        .filter((line) => compare(returnable(shop, line), 0) < 0)
        .map(({ item_title }) => `${order_sn}: more ${item_title} came back than went out`),
    ),
    ...moneyFaults(shop),
  ]
}

function moneyFaults(shop: Shop): string[] {
  const sums: Record<string, Money> = {}
  for (const row of shop.postings) for (const key of sumKeysOf(row)) sums[key] = add(sums[key], row.amount)
  const paid = new Map<number, Money>()
  for (const { bill_id, account, cause, amount } of shop.postings)
    if (bill_id && (account === 'debt' || cause === 'top-up'))
      paid.set(bill_id, add(paid.get(bill_id), cause === 'top-up' ? multiply(amount, -1) : amount))
  return [
    ...Object.keys({ ...sums, ...shop.sums }).flatMap((key) => faults(key, shop.sums[key], sums[key])),
    ...shop.orders.flatMap((order) => [
      ...faults(`${order.order_sn} charged`, chargedFor(shop, orderRef(order)), order.status > 0 ? order.total_payed : money(0)),
      ...faults(`${order.order_sn} unpaid`, order.unpaid_money, unpaidOf(shop, orderRef(order))),
    ]),
    ...shop.purchaseReturns.flatMap((row) =>
      faults(`${row.purchase_return_sn} charged`, chargedFor(shop, returnRef(row)), dueOfReturn(row)),
    ),
    ...shop.purchases.flatMap((row) => [
      ...(hasValidReturns(shop, row) ? [] : [`${row.purchase_sn}: more went back than came`]),
      ...faults(`${row.purchase_sn} charged`, chargedFor(shop, purchaseRef(row)), dueOf(row)),
      ...row.arrivals.flatMap(({ stock_id, invoiced, costs }) =>
        faults(
          `${row.purchase_sn} in stock`,
          sum(stockDoc(shop, stock_id)!.lines, (line) => line.entered!.total_fee),
          add(invoiced, costsOf(costs)),
        ),
      ),
    ]),
    ...shop.bills.flatMap((bill) => {
      const total =
        bill.status === BillStatus.void
          ? money(0)
          : add(
              bill.discount,
              sum(bill.parts, (part) => part.money),
            )
      return faults(bill.bill_sn, money(Math.abs(Number(paid.get(bill.bill_id) ?? 0))), total)
    }),
    ...shop.customers.flatMap(({ name, wholesaler_id: id, use_credit_money, advance }) => [
      ...faults(`${name} owes`, use_credit_money, balance(shop, { account: 'debt', partner: { kind: 'customer', id } })),
      ...faults(`${name}'s deposit`, advance, balance(shop, { account: 'advance', partner: { kind: 'customer', id } })),
    ]),
  ]
}
