import { add, compare, money, quantity, subtract, sum, type Quantity } from '@/common/money'
import { goodsAmountOf } from './order/prices'
import type { Shop } from './world'

/**
 * What must hold in a shop's books, whatever has been done in it. Gives the faults as texts; a sound shop has none.
 */
export function audit(shop: Shop): string[] {
  return [...stockFaults(shop), ...orderFaults(shop), ...debtFaults(shop)]
}

/** Stock equals its movements, and what is set aside equals what open orders still wait for. */
function stockFaults(shop: Shop): string[] {
  const key = (row: { warehouse_id: number; item_sku_id: number }) => `${row.warehouse_id}/${row.item_sku_id}`
  const moved = totals(shop.movements, key, (row) => row.total)
  const waiting = totals(
    shop.orders.filter((order) => order.status > 0).flatMap((order) => order.lines),
    key,
    (line) => subtract(line.unit_total, line.out_total),
  )
  return shop.stock.flatMap((row) => [
    ...(compare(row.stock, moved.get(key(row))) ? [`stock ${key(row)}: ${Number(row.stock)}, moved ${Number(moved.get(key(row)) ?? 0)}`] : []),
    ...(compare(row.locked, waiting.get(key(row))) ? [`locked ${key(row)}: ${Number(row.locked)}, waiting ${Number(waiting.get(key(row)) ?? 0)}`] : []),
  ])
}

function totals<T>(rows: T[], key: (row: T) => string, value: (row: T) => Quantity): Map<string, Quantity> {
  const sums = new Map<string, Quantity>()
  for (const row of rows) sums.set(key(row), add(sums.get(key(row)) ?? quantity(0), value(row)))
  return sums
}

/** An order's amount is the sum of its parts, and what is unpaid is that less its receipts. */
function orderFaults(shop: Shop): string[] {
  return shop.orders.flatMap((order) => {
    const goods = goodsAmountOf(order.lines.filter((line) => line.is_gift !== 1))
    const tax = order.is_invoice && order.item_have_tax === -1 ? order.tax_fee : money(0)
    const taken = add(order.discount_money, order.order_reduction_money, order.coupon_money, order.integral_money)
    const due = subtract(add(goods, tax, order.ship_money), taken)
    const paid = sum(shop.receipts.filter((row) => row.order_id === order.order_id), (row) => row.money)
    const unpaid = order.status < 0 ? money(0) : subtract(due, paid)
    return [
      ...(compare(due, order.total_payed) ? [`${order.order_sn}: ${Number(order.total_payed)}, its parts ${Number(due)}`] : []),
      ...(compare(unpaid, order.unpaid_money) ? [`${order.order_sn}: ${Number(order.unpaid_money)} unpaid, should be ${Number(unpaid)}`] : []),
    ]
  })
}

/** What a customer owes is his opening debt and what his orders leave unpaid. */
function debtFaults(shop: Shop): string[] {
  return shop.customers.flatMap((customer) => {
    const orders = shop.orders.filter((order) => order.wholesaler_id === customer.wholesaler_id)
    const owed = add(shop.openingDebts[customer.wholesaler_id]?.money ?? money(0), ...orders.map((order) => order.unpaid_money))
    return compare(owed, customer.use_credit_money) ? [`${customer.name} owes ${Number(customer.use_credit_money)}, should be ${Number(owed)}`] : []
  })
}
