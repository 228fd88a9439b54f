import { goodsOf } from './goods/records'
import type { Shop } from './world'

/**
 * What customers have ordered, a row a line, the oldest first. Every statistic is a filter over it, a grouping and some
 * figures: `groupBy(factsOf(shop).filter(…), (fact) => fact.goods?.brand_id)`.
 */
export function factsOf(shop: Shop) {
  const customers = new Map(shop.customers.map((row) => [row.wholesaler_id, row]))
  return shop.orders
    .filter((order) => order.status > 0)
    .flatMap((order) =>
      order.lines.map((line) => {
        const goods = goodsOf(shop, line.item_sku_id)
        return { ...line, order, customer: customers.get(order.wholesaler_id), goods, item_sn: goods?.item_sn ?? '' }
      }),
    )
}

export type Fact = ReturnType<typeof factsOf>[number]
