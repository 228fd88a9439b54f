import { add, compare, multiply, quantity, type Quantity } from '@/common/money'
import { orderRef } from './books'
import { balance, unpaidOf } from './ledger/money'
import type { Shop } from './world'

/** What must hold in a shop's books, whatever has been done in it. Gives the faults as texts; a sound shop has none. */
export function audit(shop: Shop): string[] {
  const sums = new Map<string, Quantity>()
  const count = (key: string, total: Quantity) => sums.set(key, add(sums.get(key), total))
  for (const { status, way, warehouse_id, lines } of shop.stockDocs) {
    if (status !== 1) continue
    const by = way === 'in' ? 1 : -1
    for (const { item_sku_id, total, batches = [] } of lines) {
      count(`stock ${warehouse_id}/${item_sku_id}`, multiply(total, by))
      for (const batch of batches) count(`batch ${warehouse_id}/${item_sku_id}/${batch.inventory_batch_id}`, multiply(batch.total, by))
    }
  }
  for (const { warehouse_id, item_sku_id, total } of Object.values(shop.holds).flat()) count(`held ${warehouse_id}/${item_sku_id}`, total)

  const faults = (name: string, is: Parameters<typeof compare>[0], should: Parameters<typeof compare>[0]) => (compare(is, should) ? [`${name}: ${Number(is)}, should be ${Number(should)}`] : [])
  const stands = (name: string, is: Quantity) => {
    const should = sums.get(name) ?? quantity(0)
    sums.delete(name)
    return faults(name, is, should)
  }
  return [
    ...shop.stock.flatMap((row) => [...stands(`stock ${row.warehouse_id}/${row.item_sku_id}`, row.stock), ...stands(`held ${row.warehouse_id}/${row.item_sku_id}`, row.locked)]),
    ...shop.batches.flatMap((row) => stands(`batch ${row.warehouse_id}/${row.item_sku_id}/${row.inventory_batch_id}`, row.stock)),
    ...shop.orders.flatMap((order) => faults(order.order_sn, order.unpaid_money, unpaidOf(shop, orderRef(order)))),
    ...shop.customers.flatMap(({ name, wholesaler_id: id, use_credit_money, advance }) => [
      ...faults(`${name} owes`, use_credit_money, balance(shop, { account: 'debt', partner: { kind: 'customer', id } })),
      ...faults(`${name}'s deposit`, advance, balance(shop, { account: 'advance', partner: { kind: 'customer', id } })),
    ]),
  ]
}
