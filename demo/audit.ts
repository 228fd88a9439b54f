import { add, compare, multiply, quantity, type Quantity } from '@/common/money'
import { orderRef } from './books'
import { balance, unpaidOf } from './ledger/money'
import type { Shop } from './world'

/** What must hold in a shop's books, whatever has been done in it. Gives the faults as texts; a sound shop has none. */
export function audit(shop: Shop): string[] {
  const moved = new Map<string, Quantity>()
  const held = new Map<string, Quantity>()
  const count = (sums: Map<string, Quantity>, warehouse: number, sku: number, total: Quantity) => sums.set(`${warehouse}/${sku}`, add(sums.get(`${warehouse}/${sku}`) ?? quantity(0), total))
  for (const doc of shop.stockDocs) if (doc.status === 1) for (const line of doc.lines) count(moved, doc.warehouse_id, line.item_sku_id, multiply(line.total, doc.way === 'in' ? 1 : -1))
  for (const row of shop.holds) count(held, row.warehouse_id, row.item_sku_id, row.total)
  const faults = (name: string, is: Parameters<typeof compare>[0], should: Parameters<typeof compare>[0]) => (compare(is, should) ? [`${name}: ${Number(is)}, should be ${Number(should)}`] : [])
  return [
    ...shop.stock.flatMap((row) => {
      const key = `${row.warehouse_id}/${row.item_sku_id}`
      return [...faults(`stock ${key}`, row.stock, moved.get(key) ?? quantity(0)), ...faults(`held ${key}`, row.locked, held.get(key) ?? quantity(0))]
    }),
    ...shop.orders.flatMap((order) => faults(order.order_sn, order.unpaid_money, unpaidOf(shop, orderRef(order)))),
    ...shop.customers.flatMap(({ name, wholesaler_id: id, use_credit_money, advance }) => [
      ...faults(`${name} owes`, use_credit_money, balance(shop, { account: 'debt', partner: { kind: 'customer', id } })),
      ...faults(`${name}'s deposit`, advance, balance(shop, { account: 'advance', partner: { kind: 'customer', id } })),
    ]),
  ]
}
