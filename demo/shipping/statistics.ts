import { add, compare, divide, multiply, quantity, roundMoney, subtract, sum } from '@/common/money'
import type * as shippingApi from '@/features/shipping/shipping.api'
import type { ShipStatsQuery } from '@/features/shipping/shipping.api'
import { OrderStatus } from '@/features/order/status'
import { ReturnStatus } from '@/features/chargeback/chargeback.api'
import { pricedTotal } from '../chargeback/returns'
import { orderLinesOf } from '../salesLines'
import { groupBy } from '../ledger/documents'
import { by, filterRows, isWithin, search } from '../filters'
import { page, withRight, type Handlers } from '../handlers'
import type { Shop } from '../world'
import { billOf } from './bills'
import { goodsLine } from './records'
import { shipmentsOf } from './shipments'

/** Returns the lines of all orders that are shipped or waiting to be shipped. */
function shippedLines(shop: Shop, { time: _time, start, end, ...query }: Omit<ShipStatsQuery, 'page' | 'limit'>) {
  const returned = groupBy(
    shop.returns.filter(({ status }) => status >= ReturnStatus.received).flatMap(({ lines }) => lines),
    (line) => line.order_item_id,
  )
  const lines = orderLinesOf(shop)
    .filter(({ order }) => order.status >= OrderStatus.delivery && isWithin(order.created, start, end))
    .map((line) => ({
      ...line,
      return_total: sum(returned.get(line.order_item_id) ?? [], (row) => row.total),
      un_ship_total: line.is_shipped ? quantity(0) : subtract(line.unit_total, line.ship_total),
      shipped_fee: roundMoney(divide(multiply(line.fee, line.ship_total), pricedTotal(line))),
    }))
  return filterRows(lines, query, {
    search: search('item_title', 'item_sn', 'sku_sn'),
    split_type: by('split_type'),
    split_value: by('split_value'),
  })
}

const figures = (lines: ReturnType<typeof shippedLines>) => ({
  unit_total: sum(lines, (row) => row.unit_total),
  return_total: sum(lines, (row) => row.return_total),
  ship_total: sum(lines, (row) => row.ship_total),
  un_ship_total: sum(lines, (row) => row.un_ship_total),
})

export const statistics = withRight<Pick<Handlers<typeof shippingApi>, 'statsSummary' | 'statsList' | 'statsDetail'>>(
  'invoice_manage_count',
  {
    statsSummary(query, { shop }) {
      const lines = shippedLines(shop, query)
      return { ...figures(lines), total_fee: sum(lines, (row) => row.shipped_fee) }
    },
    statsList(query, { shop }) {
      const groups = [...groupBy(shippedLines(shop, query), (row) => row.item_sku_id).values()].sort((a, b) =>
        compare(
          sum(b, (row) => row.shipped_fee),
          sum(a, (row) => row.shipped_fee),
        ),
      )
      return page(groups, query, (rows) => {
        const { item_sku_id, item_title, sku_name, item_sn } = rows[0]
        return {
          ...figures(rows),
          item_sku_id,
          item_title,
          item_sn,
          sku_name: sku_name === '无' ? '' : sku_name,
          unit_name: goodsLine(shop, rows[0]).unit_name,
          total_fee: add(...rows.map((row) => row.shipped_fee)),
        }
      })
    },
    statsDetail({ item_sku_id, ...query }, { shop }) {
      const rows = shippedLines(shop, query)
        .filter((row) => row.item_sku_id === Number(item_sku_id))
        .reverse()
      return page(rows, query, (row) => ({
        ...figures([row]),
        wholesaler_name: row.order.name,
        order_sn: row.order.order_sn,
        created: row.order.created,
        ship_bill_sn: billOf(shop, row.order, row)?.ship_bill_sn ?? '',
        ship_date:
          shipmentsOf(shop, row.order)
            .filter((shipment) => !shipment.is_cancel && shipment.lines.some((part) => part.order_item_id === row.order_item_id))
            .flatMap((shipment) => shipment.logistics)[0]
            ?.ship_time.slice(0, 10) ?? '',
      }))
    },
  },
)
