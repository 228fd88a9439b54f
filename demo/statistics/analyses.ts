import { compare } from '@/common/money'
import * as dataApi from '@/features/statistics/data.api'
import type { OrdersOfDay, ProfitFigures, ProfitQuery } from '@/features/statistics/data.api'
import { OrderStatus, Progress } from '@/features/order/status'
import { sumGoods, sumOrders, sumProfit, type SalesLine } from '../salesLines'
import { goodsOf, skuName } from '../goods/records'
import { groupBy } from '../ledger/documents'
import { customerById, staffName } from '../names'
import { search } from '../filters'
import { createRoutes, page, withRight, type Handlers, type ServerRoute } from '../handlers'
import type { Shop } from '../world'
import { categoryPath, filterSalesLines, groupRows, matchesCustomer, sortDirection } from './reportRows'

// ——— orders ———

/** Every day or month of the period up to today, the newest first. */
function days(
  { start = '', end = '', type = 1 }: { start?: string; end?: string; type?: unknown },
  lines: SalesLine[],
  dayOf: (line: SalesLine) => string,
  today: string,
): string[] {
  const known = [...new Set(lines.filter((line) => !line.returnOrder).map(dayOf))].sort()
  if (!known.length) return []
  const length = Number(type) === 2 ? 7 : 10
  const all = new Set<string>()
  const last = end && end.slice(0, 10) < today ? end.slice(0, 10) : today
  for (let time = Date.parse((start || known[0]).slice(0, 10).padEnd(10, '-01')); time <= Date.parse(last); time += 86_400_000)
    all.add(new Date(time).toISOString().slice(0, length))
  return [...new Set([...all, ...known])].sort().reverse()
}

// ——— gross profit ———

function profits<R extends object>(
  query: ProfitQuery,
  lines: SalesLine[],
  key: (line: SalesLine) => unknown,
  head: (line: SalesLine) => R,
) {
  const { order_by = 4 } = query
  const figure = (row: ProfitFigures) => (Number(order_by) > 2 ? row.profit : row.all_true_total)
  const rows = groupRows(lines, key, (group) => ({ ...sumProfit(group), ...head(group[0]) }), [figure, sortDirection(order_by)])
  const { all_true_total: income, item_price: cost_price, profit, profit_margin } = sumProfit(lines)
  return { ...page(rows, query), info: { income, cost_price, profit, profit_margin } }
}

const profitLines = (
  shop: Shop,
  { page: _page, limit: _limit, order_by: _order, name, ...query }: ProfitQuery,
  has: (line: SalesLine, text: string) => boolean,
) => filterSalesLines(shop, query, {}).filter((line) => !name?.trim() || has(line, name))

type Data = Handlers<typeof dataApi>

const orders: Pick<Data, 'orderSearch'> = {
  orderSearch({ type, ...query }, { shop, now }) {
    const lines = filterSalesLines(shop, query, { name: matchesCustomer(shop) })
    const dayOf = (line: SalesLine) =>
      (Number(query.time_type) === 2 ? line.accounting_date : line.created).slice(0, Number(type) === 2 ? 7 : 10)
    const byDay = groupBy(lines, dayOf)
    const list = days({ ...query, type }, lines, dayOf, now.slice(0, 10)).map((day): OrdersOfDay => {
      const { order_total: total, wholesaler_total, total_fee: total_payed } = sumOrders(byDay.get(day) ?? [])
      return { day, total, wholesaler_total, total_payed }
    })
    const all = sumOrders(lines)
    return {
      ...page(list, query),
      count_order: all.order_total,
      count_wholesaler_total: all.wholesaler_total,
      count_total_payed: all.total_fee,
    }
  },
}

const profit: Pick<Data, 'profitItem' | 'profitWholesaler' | 'profitManage' | 'profitOrder'> = {
  profitItem(query, { shop }) {
    const lines = profitLines(shop, query, (line, text) =>
      search('title', 'item_sn')(goodsOf(shop, line.item_sku_id) ?? { title: '', item_sn: '' }, text),
    )
    return profits(
      query,
      lines,
      (line) => line.item_sku_id,
      ({ item_sku_id }) => {
        const goods = goodsOf(shop, item_sku_id)
        const sku = goods?.sku.find((row) => row.item_sku_id === item_sku_id)
        const name = sku && goods?.sku_attr.length ? `（${skuName(sku)}）` : ''
        return {
          item_id: goods?.item_id ?? 0,
          item_sku_id,
          item_title: `${goods?.title ?? ''}${name}`,
          item_sn: goods?.item_sn ?? '',
          sku_sn: sku?.sku_sn ?? '',
          barcode: sku?.barcode || goods?.barcode || '',
        }
      },
    )
  },
  profitWholesaler(query, { shop }) {
    return profits(
      query,
      profitLines(shop, query, matchesCustomer(shop)),
      (line) => line.wholesaler_id,
      ({ wholesaler_id }) => ({ wholesaler_id, wholesaler_name: customerById(shop, wholesaler_id)?.name ?? '' }),
    )
  },
  profitManage(query, { shop }) {
    return profits(
      query,
      profitLines(shop, query, (line, text) => staffName(shop, line.manage_id).includes(text)),
      (line) => line.manage_id,
      ({ manage_id }) => ({ manage_id, manage_name: staffName(shop, manage_id) }),
    )
  },
  profitOrder(query, { shop }) {
    const snOf = ({ order, returnOrder }: SalesLine) => order?.order_sn ?? returnOrder!.return_order_sn
    return profits(
      query,
      profitLines(shop, query, (line, text) => snOf(line).includes(text.trim())),
      snOf,
      (line) => ({
        order_id: line.order?.order_id ?? 0,
        order_sn: snOf(line),
        wholesaler_name: customerById(shop, line.wholesaler_id)?.name ?? '',
        created: (line.order ?? line.returnOrder!).created,
      }),
    )
  },
}

// ——— goods and who bought them ———

/** Whether an order has one of these statuses. Orders to deliver (30) count as 35 once all their goods have left the warehouse. */
const inStates = ({ order }: SalesLine, states: unknown) =>
  Boolean(
    order &&
    [states]
      .flat()
      .some((state) =>
        order.status === OrderStatus.delivery && order.stock_status === Progress.all
          ? Number(state) === 35
          : order.status === Number(state),
      ),
  )

type GoodsQuery = Omit<Parameters<Data['itemSearch']>[0], 'page' | 'limit' | 'order_by' | 'sku_type' | 'item_title'>
const goodsLines = (shop: Shop, query: GoodsQuery) => filterSalesLines(shop, query, { status: inStates })
const perSku = (sku_type: unknown) => [sku_type].flat().map(Number).includes(1)

const goods: Pick<Data, 'itemSearch' | 'itemInfoSearch'> = {
  itemSearch({ order_by = 3, sku_type, item_title, ...query }, { shop }) {
    const titled = (line: SalesLine) =>
      !item_title?.trim() || search('title', 'item_sn')(goodsOf(shop, line.item_sku_id) ?? { title: '', item_sn: '' }, item_title)
    const lines = goodsLines(shop, query).filter(titled)
    const rows = groupRows(
      lines,
      (line) => (perSku(sku_type) ? line.item_sku_id : goodsOf(shop, line.item_sku_id)),
      (group) => {
        const [{ item_sku_id }] = group
        const found = goodsOf(shop, item_sku_id)
        const sku = perSku(sku_type) && found?.sku_attr.length ? found.sku.find((row) => row.item_sku_id === item_sku_id) : undefined
        const { order_total, return_order_total: return_total } = sumOrders(group)
        return {
          ...sumGoods(group),
          order_total,
          return_total,
          item_id: found?.item_id ?? 0,
          item_sku_id: perSku(sku_type) ? item_sku_id : 0,
          item_title: found?.title ?? '',
          name: sku ? skuName(sku) : '',
          category_name: categoryPath(shop, found?.category_id).join('/'),
          unit_name: found?.unit_name ?? '',
        }
      },
    )
    const figure = Number(order_by) === 4 ? 'number_total' : 'amount'
    const place = new Map(shop.goods.map((row, index) => [row.item_id, index]))
    rows.sort((a, b) => (Number(order_by) === 1 ? place.get(a.item_id)! - place.get(b.item_id)! : compare<any>(b[figure], a[figure])))
    const all = sumGoods(lines)
    return {
      ...page(rows, query),
      count_number_total: all.number_total,
      count_return_total: all.return_number_total,
      count_total_payed: all.total_fee,
      count_return_total_fee: all.return_total_fee,
      count_fee: all.amount,
    }
  },
  itemInfoSearch(
    {
      item_id,
      item_sku_id,
      sort_field = 'practical_number_total',
      sort_direction = -1,
      sku_type: _type,
      order_by: _order,
      sortStatus: _sort,
      item_title: _title,
      name: _name,
      ...query
    },
    { shop },
  ) {
    const lines = goodsLines(shop, query).filter((line) =>
      Number(item_sku_id) ? line.item_sku_id === Number(item_sku_id) : goodsOf(shop, line.item_sku_id)?.item_id === Number(item_id),
    )
    const rows = groupRows(
      lines,
      (line) => line.wholesaler_id,
      (group, wholesaler_id) => {
        const { return_number_total: return_total, ...figures } = sumGoods(group)
        return { ...figures, return_total, wholesaler_id, wholesaler_name: customerById(shop, wholesaler_id)?.name ?? '' }
      },
    )
    rows.sort((a, b) => compare<any>(a[sort_field], b[sort_field]) * Number(sort_direction))
    return page(rows, query)
  },
}

const customers: Pick<Data, 'wholesalerSearch' | 'wholesalerInfoSearch'> = {
  wholesalerSearch({ order_by = 2, ...query }, { shop }) {
    const lines = filterSalesLines(shop, query, { wholesaler_name: matchesCustomer(shop) })
    const rows = groupRows(
      lines,
      (line) => line.wholesaler_id,
      (group, wholesaler_id) => {
        const { order_total, return_order_total: return_total, total_fee, return_total_fee, amount } = sumOrders(group)
        const customer = customerById(shop, wholesaler_id)
        return {
          wholesaler_id,
          wholesaler_name: customer?.name ?? '',
          wholesaler_sn: customer?.wholesaler_sn ?? '',
          order_total,
          return_total,
          total_fee,
          return_total_fee,
          amount,
        }
      },
      [(row) => row.amount, sortDirection(order_by)],
    )
    const all = sumOrders(lines)
    return {
      ...page(rows, query),
      count_order_total: all.order_total,
      count_return_order_total: all.return_order_total,
      count_total_payed: all.total_fee,
      count_return_total_fee: all.return_total_fee,
      count_fee: all.amount,
    }
  },
  wholesalerInfoSearch({ order_by: _order, wholesaler_id, wholesaler_name: _name, ...query }, { shop }) {
    const lines = filterSalesLines(shop, query, {}).filter((line) => line.wholesaler_id === Number(wholesaler_id))
    const rows = groupRows(
      lines,
      (line) => line.item_sku_id,
      (group, item_sku_id) => {
        const { number_total: total, return_number_total: return_total, ...figures } = sumGoods(group)
        const found = goodsOf(shop, item_sku_id)
        const [category1_name = '', category2_name = '', category3_name = ''] = categoryPath(shop, found?.category_id)
        return {
          ...figures,
          total,
          return_total,
          item_sku_id,
          item_title: found?.title ?? '',
          unit_name: found?.unit_name ?? '',
          category1_name,
          category2_name,
          category3_name,
        }
      },
      [(row) => row.amount, -1],
    )
    return page(rows, query)
  },
}

export const analysisRoutes: ServerRoute[] = createRoutes(dataApi, {
  ...withRight('order_statistics', orders, 'order_data'),
  ...withRight('sales_statistics', profit, 'gross_data'),
  ...withRight('item_statistics', goods, 'month_sales'),
  ...withRight('customer_statistics', customers, 'week_customers'),
})
