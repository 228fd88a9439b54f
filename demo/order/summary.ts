import { quantity, subtract, sum } from '@/common/money'
import { AUXILIARY_UNIT } from '@/common/units'
import type * as summaryApi from '@/features/order/order-putout-summary.api'
import type { SummaryQuery } from '@/features/order/order-putout-summary.api'
import { orderLinesOf } from '../salesLines'
import { matchesText } from '../goods/records'
import { groupBy } from '../ledger/documents'
import { isWithin } from '../filters'
import { withBelow } from '../trees'
import { page, withRight, type Handlers } from '../handlers'
import type { Shop } from '../world'

/** What was ordered in a period, with what is still to go out. */
function orderedIn(shop: Shop, { time_type = 1, start_time = '', end_time = '', keyword = '', category_id, brand_id }: SummaryQuery) {
  const categories = Number(category_id) ? withBelow(shop.categories, 'category_id', [Number(category_id)]) : undefined
  const timeOf = ({ order }: { order: Shop['orders'][number] }) =>
    Number(time_type) === 2 ? `${order.accounting_date.slice(0, 10)} 12:00:00` : order.created
  return orderLinesOf(shop).flatMap(({ goods, ...line }) => {
    const isWanted = goods && isWithin(timeOf(line), start_time, end_time) && matchesText(goods, keyword)
    if (!isWanted || (categories && !categories.includes(goods.category_id)) || (Number(brand_id) && goods.brand_id !== Number(brand_id)))
      return []
    return [{ ...line, goods, left: line.is_out ? quantity(0) : subtract(line.unit_total, line.out_total) }]
  })
}
type Ordered = ReturnType<typeof orderedIn>[number]

const outgoing = (lines: Ordered[]) => ({
  total: sum(lines, (line) => line.unit_total),
  stocked_total: sum(lines, (line) => line.out_total),
  unstocked_total: sum(lines, (line) => line.left),
})

export const summaryRoutes = withRight<Handlers<typeof summaryApi>>('putoutsummary', {
  orderSummaryList(query, { shop }) {
    const lines = orderedIn(shop, query)
    return {
      ...page([...groupBy(lines, (line) => line.item_sku_id).values()], query, (rows) => {
        const [{ item_sku_id, sku_sn, sku_name, goods }] = rows
        const inUnit = (type: number) =>
          sum(
            rows.filter((row) => row.type_unit === type),
            (row) => row.total,
          )
        return {
          ...outgoing(rows),
          item_sku_id,
          title: goods.title,
          sku_sn,
          barcode: goods.sku.find((sku) => sku.item_sku_id === item_sku_id)?.barcode ?? '',
          category_name: shop.categories.find((row) => row.category_id === goods.category_id)?.name ?? '',
          brand_name: shop.brands.find((row) => row.brand_id === goods.brand_id)?.name ?? '',
          sku_name: sku_name === '无' ? '' : sku_name,
          unit_name: goods.unit_name,
          unit_total: inUnit(1),
          assist1_unit_total: inUnit(2),
          assist1_unit_name: goods.assist1_unit_name ?? '',
          assist2_unit_total: inUnit(3),
          assist2_unit_name: goods.assist2_unit_name ?? '',
          assist_unit_total: inUnit(4),
          assist_unit_name: goods.assist_unit_name ?? '',
        }
      }),
      summary: outgoing(lines),
    }
  },
  orderSummaryDetail({ item_sku_id, ...query }, { shop }) {
    const rows = [
      ...groupBy(
        orderedIn(shop, query).filter((line) => line.item_sku_id === Number(item_sku_id)),
        (line) => line.order,
      ).values(),
    ].reverse()
    return page(rows, query, (lines) => {
      const [{ order, goods, unit_name, type_unit }] = lines
      const isMixed = lines.some((line) => line.type_unit !== type_unit)
      return {
        ...outgoing(lines),
        total: sum(lines, (line) => (isMixed ? line.unit_total : line.total)),
        wholesaler_name: order.name,
        order_sn: order.order_sn,
        order_time: order.created,
        assist_name: isMixed ? goods.unit_name : type_unit === AUXILIARY_UNIT ? (goods.assist_unit_name ?? unit_name) : unit_name,
        unit_total: sum(lines, (line) => line.unit_total),
        unit_name: goods.unit_name,
      }
    })
  },
})
