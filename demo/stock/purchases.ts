import { isZero, multiply, roundMoney, type Money, type Quantity } from '@/common/money'
import type { Sku } from '@/features/goods/goods'
import type { StoredGoods } from '../goods/tables'
import { localTime, type Shop, type World } from '../world'

/** What the shop once paid for a base unit. */
export interface Purchase {
  item_sku_id: number
  created: string
  price: Money
}

/** The newest first. */
export const purchasesOf = (shop: Shop, item_sku_id: number) => shop.purchases.filter((row) => row.item_sku_id === item_sku_id)

export function lastPurchasePrices(shop: Shop, goods: StoredGoods, { item_sku_id }: Sku) {
  const last = shop.purchases.find((row) => row.item_sku_id === item_sku_id)
  const priceOf = (units?: Quantity) => (last && !isZero(units) ? roundMoney(multiply(last.price, units)) : undefined)
  return {
    last_purchase_price: last?.price,
    unit1_last_purchase_price: priceOf(goods.assist1_bsoperation),
    unit2_last_purchase_price: priceOf(goods.assist2_bsoperation),
  }
}

/** Up to seven purchases of each specification; some were never bought. */
export function seedPurchases(world: World): void {
  for (const shop of world.shops) {
    shop.purchases = shop.goods.flatMap((goods) =>
      goods.sku.flatMap(({ item_sku_id }) =>
        Array.from({ length: item_sku_id % 8 }, (_, index) => ({
          item_sku_id,
          created: localTime(new Date(Date.now() - ((item_sku_id % 5) + index * 11 + 1) * 86_400_000)),
          price: roundMoney(multiply(goods.cost_price, 1 + ((item_sku_id + index * 3) % 7) / 100 - 0.03)),
        })),
      ),
    )
  }
}
