import { isZero, multiply, roundMoney, type Quantity } from '@/common/money'
import type { Sku } from '@/features/goods/goods'
import { StockStatus } from '@/features/stock/putin.api'
import { REASONS } from '@/features/stock/reasons'
import type { StoredGoods } from '../goods/tables'
import type { Shop } from '../world'

/**
 * Returns what the shop has paid the supplier for a base unit, newest first. Freight and other costs aren't included, and gifts
 * are left out.
 */
export const purchasesOf = ({ stockDocs }: Shop, item_sku_id: number) =>
  stockDocs
    .filter((doc) => doc.way === 'in' && doc.intype === REASONS.in.purchase.intype && doc.status === StockStatus.moved)
    .flatMap((doc) =>
      doc.lines.flatMap((line) => (line.item_sku_id === item_sku_id ? { created: doc.add_time, price: line.paid ?? line.price! } : [])),
    )
    .filter((row) => !isZero(row.price))
    .sort((a, b) => b.created.localeCompare(a.created))

export function lastPurchasePrices(shop: Shop, goods: StoredGoods, { item_sku_id }: Sku) {
  const [last] = purchasesOf(shop, item_sku_id)
  const priceOf = (units?: Quantity) => (last && !isZero(units) ? roundMoney(multiply(last.price, units)) : undefined)
  return {
    last_purchase_price: last && roundMoney(last.price),
    unit1_last_purchase_price: priceOf(goods.assist1_bsoperation),
    unit2_last_purchase_price: priceOf(goods.assist2_bsoperation),
  }
}
