import { isZero, multiply, roundMoney, type Quantity } from '@/common/money'
import type { Sku } from '@/features/goods/goods'
import type { StoredGoods } from '../goods/tables'
import { movesOf } from '../ledger/stock'
import type { Shop } from '../world'

const PURCHASE = 0

/** What the shop has paid for a base unit, the newest first. */
export const purchasesOf = (shop: Shop, item_sku_id: number) =>
  movesOf(shop, item_sku_id).flatMap(({ way, intype, add_time, price }) => (way === 'in' && intype === PURCHASE ? { created: add_time, price: price! } : []))

export function lastPurchasePrices(shop: Shop, goods: StoredGoods, { item_sku_id }: Sku) {
  const [last] = purchasesOf(shop, item_sku_id)
  const priceOf = (units?: Quantity) => (last && !isZero(units) ? roundMoney(multiply(last.price, units)) : undefined)
  return {
    last_purchase_price: last?.price,
    unit1_last_purchase_price: priceOf(goods.assist1_bsoperation),
    unit2_last_purchase_price: priceOf(goods.assist2_bsoperation),
  }
}
