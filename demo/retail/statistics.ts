import { compare, subtract, sum } from '@/common/money'
import * as statisticsApi from '@/features/retail/retailStatistics.api'
import type { OrderFigures, OrderTotals, ProfitOrder } from '@/features/retail/retailStatistics.api'
import { retailSalesLinesOf, sumGoods, sumOrders, sumProfit, type RetailSalesLine } from '../salesLines'
import { goodsOf, matchesText, skuName } from '../goods/records'
import { customerById } from '../names'
import { by, filterRows, type RowFilters, search, since, until } from '../filters'
import { withBelow } from '../trees'
import { createRoutes, page, withRight, type Handlers, type ServerRoute } from '../handlers'
import { categoryPath, groupRows } from '../statistics/reportRows'
import type { Shop } from '../world'

type Api = Handlers<typeof statisticsApi>

interface Asked {
  time_type?: unknown
  start?: string
  end?: string
  retail_store_id?: unknown
  /** text in the name, contact or phone of a store, and the district of a store */
  search?: string
  district_id?: unknown
  /** text in the name or in a code of the goods */
  title?: string
  category_id?: unknown
  brand_id?: unknown
}

const storeOf = ({ retailStores }: Shop, id: number) => retailStores.find((row) => row.retail_store_id === id)!
const storeName = (shop: Shop, id: number) => storeOf(shop, id).retail_store_name

/** Returns the stores' sales that a report asks for, without cancelled orders. */
function salesIn(shop: Shop, query: Asked): RetailSalesLine[] {
  const day = Number(query.time_type) === 2 ? 'accounting_date' : 'created'
  const categories = withBelow(shop.categories, 'category_id', [Number(query.category_id)])
  const known: RowFilters<RetailSalesLine, Asked> = {
    time_type: () => true,
    start: since(day),
    end: until(day),
    retail_store_id: by('retail_store_id'),
    search: (line, text) => search('retail_store_name', 'contact_person', 'contact_phone')(storeOf(shop, line.retail_store_id), text),
    district_id: (line, id) => by('district_id')(storeOf(shop, line.retail_store_id), id),
    title: (line, text) => matchesText(goodsOf(shop, line.item_sku_id)!, text),
    category_id: (line, id) => !Number(id) || categories.includes(goodsOf(shop, line.item_sku_id)?.category_id ?? 0),
    brand_id: (line, id) => by('brand_id')(goodsOf(shop, line.item_sku_id) ?? {}, id),
  }
  const asked: Asked = Object.fromEntries(Object.entries(query).filter(([, value]) => value !== undefined))
  return filterRows(
    retailSalesLinesOf(shop).filter(({ order }) => !order || order.status > 0),
    asked,
    known,
  )
}

/** Returns whether a sale belongs to the goods of a row: to one specification, or if `item_sku_id` is 0, to any of them. */
const isOf =
  (shop: Shop, { item_id, item_sku_id }: { item_id: unknown; item_sku_id: unknown }) =>
  (line: RetailSalesLine) =>
    Number(item_sku_id) ? line.item_sku_id === Number(item_sku_id) : goodsOf(shop, line.item_sku_id)?.item_id === Number(item_id)

function nameOf(shop: Shop, item_sku_id: number) {
  const goods = goodsOf(shop, item_sku_id)
  const sku = goods?.sku_attr.length ? goods.sku.find((row) => row.item_sku_id === item_sku_id) : undefined
  return { item_id: goods?.item_id ?? 0, title: goods?.title ?? '', sku_name: sku ? skuName(sku) : '' }
}

// ——— gross profit ———

function profitInfo(lines: RetailSalesLine[]) {
  const { all_true_total: income, item_price: cost_price, profit, profit_margin } = sumProfit(lines)
  return { income, cost_price, profit, profit_margin }
}

/** Returns the orders that a row consists of. Returns without an order are listed under their own number. */
const ordersBehind = (shop: Shop, lines: RetailSalesLine[]): ProfitOrder[] =>
  groupRows(
    lines,
    ({ order, returnOrder }) => order?.order_sn ?? returnOrder!.return_order_sn,
    (group, order_sn) => {
      const [{ order, returnOrder, wholesaler_id, retail_store_id, item_sku_id }] = group
      const customer = customerById(shop, wholesaler_id)?.name ?? ''
      return {
        ...sumProfit(group),
        order_sn,
        created: (order ?? returnOrder!).created,
        retail_store_name: storeName(shop, retail_store_id),
        wholesaler_name: customer,
        customer_name: customer,
        item_total: sumGoods(group).number_total,
        unit_name: goodsOf(shop, item_sku_id)?.unit_name ?? '',
      }
    },
  ).sort((a, b) => b.created.localeCompare(a.created))

const profit: Pick<Api, 'getProfitItem' | 'getProfitStore' | 'getProfitItemDetails' | 'getProfitStoreDetails'> = {
  getProfitItem({ item_title, item_sku_type, ...query }, { shop }) {
    const lines = salesIn(shop, { ...query, title: item_title })
    const perSku = Number(item_sku_type) === 2
    const rows = groupRows(
      lines,
      (line) => (perSku ? line.item_sku_id : goodsOf(shop, line.item_sku_id)),
      (group) => {
        const { item_id, title, sku_name } = nameOf(shop, group[0].item_sku_id)
        return {
          ...sumProfit(group),
          item_id,
          item_title: title,
          item_sku_id: perSku ? group[0].item_sku_id : 0,
          sku_name: perSku ? sku_name : '',
        }
      },
      [(row) => row.profit, -1],
    )
    return { ...page(rows, query), info: profitInfo(lines) }
  },
  getProfitStore(query, { shop }) {
    const lines = salesIn(shop, query)
    const rows = groupRows(
      lines,
      (line) => line.retail_store_id,
      (group, retail_store_id) => ({ ...sumProfit(group), retail_store_id, retail_store_name: storeName(shop, retail_store_id) }),
      [(row) => row.profit, -1],
    )
    return { ...page(rows, query), info: profitInfo(lines) }
  },
  getProfitItemDetails: ({ start, end, time_type, retail_store_id, ...query }, { shop }) =>
    page(ordersBehind(shop, salesIn(shop, { start, end, time_type, retail_store_id }).filter(isOf(shop, query))), query),
  getProfitStoreDetails: ({ start, end, time_type, retail_store_id, ...query }, { shop }) =>
    page(ordersBehind(shop, salesIn(shop, { start, end, time_type, retail_store_id })), query),
}

// ——— orders ———

function orderFigures(lines: RetailSalesLine[]): OrderFigures {
  const { order_total: total, return_order_total, wholesaler_total, total_fee: total_payed, return_total_fee, amount } = sumOrders(lines)
  const return_wholesaler_total = new Set(lines.flatMap((line) => (line.returnOrder ? [line.wholesaler_id] : []))).size
  return { total, return_order_total, wholesaler_total, return_wholesaler_total, total_payed, return_total_fee, amount }
}

function orderTotals(lines: RetailSalesLine[]): OrderTotals {
  const all = orderFigures(lines)
  return {
    count_fee: all.amount,
    count_order: all.total,
    count_wholesaler_total: all.wholesaler_total,
    count_total_payed: all.total_payed,
    count_return_order_total: all.return_order_total,
    count_return_wholesaler_total: all.return_wholesaler_total,
    count_return_total_fee: all.return_total_fee,
  }
}

const orders: Pick<Api, 'getOrderSearch' | 'getStoreOrderSearch'> = {
  getOrderSearch({ type, ...query }, { shop }) {
    const lines = salesIn(shop, query)
    const dayOf = (line: RetailSalesLine) =>
      (Number(query.time_type) === 2 ? line.accounting_date : line.created).slice(0, Number(type) === 2 ? 7 : 10)
    const rows = groupRows(lines, dayOf, (group, day) => ({ day, ...orderFigures(group) })).sort((a, b) => b.day.localeCompare(a.day))
    return { ...page(rows, query), ...orderTotals(lines) }
  },
  getStoreOrderSearch(query, { shop }) {
    const lines = salesIn(shop, query)
    const rows = groupRows(
      lines,
      (line) => line.retail_store_id,
      (group, retail_store_id) => ({ retail_store_id, retail_store_name: storeName(shop, retail_store_id), ...orderFigures(group) }),
      [(row) => row.amount, -1],
    )
    return { ...page(rows, query), ...orderTotals(lines) }
  },
}

// ——— goods ———

/** Returns the sales with their quantities in the units that were sold, instead of base units. */
const inUnits = (lines: RetailSalesLine[]) => lines.map((line) => ({ ...line, total: line.sold.total }))

const goods: Pick<Api, 'getItemSearch' | 'getItemSearchList'> = {
  getItemSearch({ sku_type, order_by = 1, ...query }, { shop }) {
    const kind = Number(sku_type) || 1
    const sales = salesIn(shop, query)
    const lines = kind === 3 ? inUnits(sales) : sales
    const keyOf = ({ item_sku_id, sold }: RetailSalesLine) =>
      kind === 2 ? String(goodsOf(shop, item_sku_id)?.item_id) : `${item_sku_id}/${kind === 3 ? sold.type_unit : 1}`
    const rows = groupRows(lines, keyOf, (group) => {
      const [{ item_sku_id, sold }] = group
      const found = goodsOf(shop, item_sku_id)
      const { item_id, title: item_name, sku_name } = nameOf(shop, item_sku_id)
      const { order_total } = sumOrders(group.filter((line) => !line.returnOrder))
      const type_unit = kind === 3 ? sold.type_unit : 1
      const { number_total, return_number_total, practical_number_total, total_fee, return_total_fee } = sumGoods(group)
      return {
        number_total,
        return_number_total,
        practical_number_total,
        total_fee,
        return_total_fee,
        item_id,
        item_name,
        type_unit,
        order_total,
        item_sku_id: kind === 2 ? 0 : item_sku_id,
        sku_name: kind === 2 ? '' : sku_name,
        return_total: sumOrders(group).return_order_total,
        unit_name: [found?.unit_name, found?.assist1_unit_name, found?.assist2_unit_name, found?.assist_unit_name][type_unit - 1] ?? '',
        category_name: categoryPath(shop, found?.category_id).join('/'),
        gift_number_total: sum(
          group.filter((line) => !line.returnOrder && line.sold.is_gift === 1),
          (line) => line.total,
        ),
      }
    })
    const place = new Map(shop.goods.map((row, index) => [row.item_id, index]))
    type Row = (typeof rows)[number]
    const orderings: Record<number, (a: Row, b: Row) => number> = {
      1: (a, b) => place.get(a.item_id)! - place.get(b.item_id)!,
      2: (a, b) => b.order_total - a.order_total,
      3: (a, b) => compare(b.total_fee, a.total_fee),
      4: (a, b) => compare(b.number_total, a.number_total),
    }
    const { total_fee, return_total_fee } = sumGoods(lines)
    const { order_total, return_order_total } = sumOrders(lines)
    return {
      ...page(rows.sort(orderings[Number(order_by)] ?? orderings[1]), query),
      count_fee: subtract(total_fee, return_total_fee),
      count_order_total: order_total,
      count_total_payed: total_fee,
      count_return_order_total: return_order_total,
      count_return_total_fee: return_total_fee,
    }
  },
  getItemSearchList({ start, end, time_type, retail_store_id, sku_type, type_unit, ...query }, { shop }) {
    const sales = salesIn(shop, { start, end, time_type, retail_store_id }).filter(isOf(shop, query))
    const lines = Number(sku_type) === 3 ? inUnits(sales).filter((line) => line.sold.type_unit === Number(type_unit)) : sales
    const rows = groupRows(
      lines,
      (line) => line.retail_store_id,
      (group, id) => ({ ...sumGoods(group), retail_store_id: id, retail_store_name: storeName(shop, id) }),
      [(row) => row.amount, -1],
    )
    return page(rows, query)
  },
}

export const retailStatisticsRoutes: ServerRoute[] = createRoutes(statisticsApi, {
  ...withRight('retailSalesGrossProfit', profit),
  ...withRight('retailOrder', orders),
  ...withRight('retailGoods', goods),
})
