import { multiply, quantity, roundMoney } from '@/common/money'
import { goodsOf } from '../goods/records'
import { groupBy } from '../ledger/documents'
import { moveNow } from '../ledger/stock'
import { localTime, type Shop, type World } from '../world'

const DAY = 86_400_000
const day = (time: number) => localTime(new Date(time)).slice(0, 10)

interface Need {
  item_sku_id: number
  total: number
  /** the day that it has to be there, in milliseconds */
  from: number
}

/**
 * Plans the deliveries of all goods that the orders take out and that are in stock today. What the orders need comes at the start,
 * or every week if it is fresh, and today's stock came some days ago. The returned function books the deliveries up to `until`.
 */
export function planDeliveries(world: World, shop: Shop, start: number, orders: Need[]): (until: number) => void {
  const homes = new Map(shop.stock.map((row) => [row.item_sku_id, row.warehouse_id] as const).reverse())
  const isFresh = (item_sku_id: number) => (goodsOf(shop, item_sku_id)!.shelf_life ?? 0) < 30
  const onShelf = shop.stock.map((row) => ({
    ...row,
    total: Number(row.stock),
    from: Date.now() - (isFresh(row.item_sku_id) ? 3 : 12) * DAY,
  }))
  for (const row of shop.stock) row.stock = quantity(0)

  const week = ({ item_sku_id, from }: Need) => (isFresh(item_sku_id) ? start + Math.floor((from - start) / (7 * DAY)) * 7 * DAY : start)
  const sold = orders.flatMap((need) =>
    homes.has(need.item_sku_id) ? { ...need, warehouse_id: homes.get(need.item_sku_id)!, from: week(need) } : [],
  )
  const deliveries = [
    ...groupBy([...sold, ...onShelf], ({ from, item_sku_id }) => `${from}/${supplierOf(shop, item_sku_id)}`).values(),
  ].sort((a, b) => a[0].from - b[0].from)

  return (until) => {
    while (deliveries.length && deliveries[0][0].from <= until) {
      const goods = deliveries.shift()!
      const [{ from }] = goods
      const id = supplierOf(shop, goods[0].item_sku_id)
      const lines = [...groupBy(goods, (row) => `${row.warehouse_id}/${row.item_sku_id}`).values()].flatMap((rows) => {
        const [{ item_sku_id, warehouse_id }] = rows
        const total = quantity(rows.reduce((all, row) => all + row.total, 0))
        const { cost_price, shelf_life = 0 } = goodsOf(shop, item_sku_id)!
        const made = from - (1 + (item_sku_id % 3)) * DAY
        const price = roundMoney(multiply(cost_price, 0.97 + ((item_sku_id + Math.floor(from / DAY)) % 7) / 100))
        return Number(total)
          ? {
              item_sku_id,
              warehouse_id,
              total,
              price,
              production_time: day(made),
              maturity_time: day(made + shelf_life * DAY),
              stock_batch_sn: `PC${day(made).replaceAll('-', '')}`,
            }
          : []
      })
      const context = { world, shop, staff: shop.staff[0], now: localTime(new Date(from)) }
      moveNow(context, 'in', lines, id ? { reason: 'purchase', partner: { kind: 'supplier', id } } : { reason: 'other' })
    }
  }
}

const supplierOf = (shop: Shop, item_sku_id: number) => goodsOf(shop, item_sku_id)!.supplier_list[0]?.supplier_id ?? 0
