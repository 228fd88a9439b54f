import { compare, sum, type Money } from '@/common/money'
import type * as financeApi from '@/features/finance/finance.api'
import { PurchaseStatus } from '@/features/purchase/purchase.api'
import { groupBy, type Ref } from '../ledger/documents'
import { chargedFor, discountOf, offsetOf, paidOf, unpaidOf } from '../ledger/money'
import { supplierName } from '../names'
import { filterOrders } from '../order/routes'
import { orderRef } from '../order/refs'
import { purchaseRef } from '../purchase/debts'
import { by, filterRows, since, until } from '../filters'
import { page, type Handlers } from '../handlers'
import type { Shop } from '../world'

/** Sums up what documents cost, and how much of it was paid, discounted or returned, or is still open. */
function summed(shop: Shop, docs: Ref[]) {
  const all = (part: (shop: Shop, doc: Ref) => Money) => sum(docs, (doc) => part(shop, doc))
  return {
    number: docs.length,
    due: all(chargedFor),
    paid: all(paidOf),
    discount: all(discountOf),
    returned: all(offsetOf),
    unpaid: all(unpaidOf),
  }
}
type Summed = ReturnType<typeof summed>

/** Returns one page of partners, and the sums over all of them. `order`: 1 = largest debt first, 2 = smallest debt first */
function listed<T extends Summed>(all: T[], { open, order, ...query }: { open: boolean; order: unknown; page?: number; limit?: number }) {
  const rows = open ? all.filter((row) => compare(row.unpaid, 0) > 0) : all
  const direction = { 1: -1, 2: 1 }[Number(order)]
  if (direction) rows.sort((a, b) => direction * compare(a.unpaid, b.unpaid))
  const over = (field: 'due' | 'paid' | 'discount' | 'returned' | 'unpaid') => sum(rows, (row) => row[field])
  return {
    ...page(rows, query),
    due: over('due'),
    paid: over('paid'),
    discount: over('discount'),
    returned: over('returned'),
    unpaid: over('unpaid'),
  }
}

export const receivableRoutes: Handlers<Pick<typeof financeApi, 'wholesalerReceivables' | 'supplierReceivables'>> = {
  wholesalerReceivables({ wholesaler_name = '', customer_name: _name, unpaid, order_by, page, limit, ...query }, call) {
    const { shop } = call
    const names = new Map(shop.customers.map((row) => [row.wholesaler_id, row.name]))
    const orders = filterOrders(call, query).filter(
      (order) => order.status > 0 && names.get(order.wholesaler_id)?.includes(wholesaler_name.trim()),
    )
    const customers = [...groupBy(orders, (order) => order.wholesaler_id)].map(([wholesaler_id, own]) => ({
      wholesaler_id,
      wholesaler_name: names.get(wholesaler_id)!,
      ...summed(shop, own.map(orderRef)),
    }))
    const { list, count, ...all } = listed(customers, { open: Number(unpaid) === 1, order: order_by, page, limit })
    return {
      list: list.map(({ due, paid, discount, returned, unpaid, ...row }) => ({
        ...row,
        total_payed: due,
        paid_money: paid,
        discount_money: discount,
        return_money: returned,
        unpaid_money: unpaid,
      })),
      count,
      total_payed: all.due,
      count_paid_money: all.paid,
      count_discount_money: all.discount,
      count_return_money: all.returned,
      count_unpaid_money: all.unpaid,
    }
  },
  supplierReceivables({ unpaid_price_status, order_by, page, limit, business_area_id: _area, ...query }, { shop }) {
    const day = Number(query.time_type) === 2 ? 'accounting_date' : 'created'
    const purchases = filterRows(
      shop.purchases.filter((row) => row.status > PurchaseStatus.review),
      query,
      {
        search: (row, text) => supplierName(shop, row.supplier_id).includes(text.trim()),
        time_type: () => true,
        start: since(day),
        end: until(day),
        warehouse_id: by('warehouse_id'),
      },
    )
    const suppliers = [...groupBy(purchases, (row) => row.supplier_id)].map(([supplier_id, own]) => ({
      supplier_id,
      supplier_name: supplierName(shop, supplier_id),
      ...summed(shop, own.map(purchaseRef)),
    }))
    const { list, count, ...all } = listed(suppliers, { open: Number(unpaid_price_status) === 1, order: order_by, page, limit })
    return {
      // Discounts that a supplier has granted count as paid.
      list: list.map(({ due, paid, discount, returned, unpaid, ...row }) => ({
        ...row,
        total_fee: due,
        paid_price: sum([paid, discount], (part) => part),
        return_price: returned,
        unpaid_price: unpaid,
      })),
      count,
      count_total_fee: all.due,
      count_paid_price: sum([all.paid, all.discount], (part) => part),
      count_return_price: all.returned,
      count_unpaid_price: all.unpaid,
    }
  },
}
