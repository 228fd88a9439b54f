import {
  add,
  compare,
  divide,
  money,
  multiply,
  quantity,
  roundMoney,
  roundTo,
  subtract,
  sum,
  toNumber,
  type Money,
  type Quantity,
} from '@/common/money'
import type { ProfitFigures, SoldFigures } from '@/features/statistics/data.api'
import { ReturnStatus } from '@/features/chargeback/chargeback.api'
import { arrivalOf, lineFees, pricedTotal } from './chargeback/returns'
import type { StoredReturn } from './chargeback/tables'
import { goodsOf } from './goods/records'
import { stockAt, stockDoc, stockOf } from './ledger/stock'
import { openTotal } from './order/refs'
import type { StoredLine, StoredOrder } from './order/tables'
import type { StoredRetailLine, StoredRetailOrder, StoredRetailReturn } from './retail/tables'
import { shipmentsOf } from './shipping/shipments'
import type { Shop } from './world'

/** Returns the lines of all orders that aren't cancelled or void, oldest order first. */
export function orderLinesOf(shop: Shop) {
  const customers = new Map(shop.customers.map((row) => [row.wholesaler_id, row]))
  return shop.orders
    .filter((order) => order.status > 0)
    .flatMap((order) => {
      const fees = lineFees(shop, order)
      return order.lines.map((line, index) => {
        const goods = goodsOf(shop, line.item_sku_id)
        return { ...line, fee: fees[index], order, customer: customers.get(order.wholesaler_id), goods, item_sn: goods?.item_sn ?? '' }
      })
    })
}

/**
 * One line of an order or of a return. Every business figure is computed from these rows: filter them, group them, and sum up
 * each group: `groupBy(salesLinesOf(shop).filter(…), (line) => line.manage_id)`.
 */
export interface SalesLine<Order = StoredOrder, Return = StoredReturn> {
  /** the order; a return may have none */
  order?: Order
  /** the return; set only for returned goods */
  returnOrder?: Return
  /** for returned goods, the time when they arrived and lowered the customer's debt */
  created: string
  accounting_date: string
  wholesaler_id: number
  /** the salesman who is credited with the sale */
  manage_id: number
  warehouse_id: number
  item_sku_id: number
  /** base units */
  total: Quantity
  fee: Money
  cost: Money
}

export function salesLinesOf(shop: Shop): SalesLine[] {
  const salesmen = new Map(shop.customers.map((row) => [row.wholesaler_id, row.manage_id]))
  const sold = new Map(
    shop.orders.flatMap((order) => {
      const { created, accounting_date, wholesaler_id, manage_id } = order
      const fees = lineFees(shop, order)
      return order.lines.map((line, index): [number, SalesLine] => {
        const { order_item_id, item_sku_id } = line
        const total = pricedTotal(line)
        const left = goneOf(shop, order, line)
        const warehouse_id = left[0]?.doc.warehouse_id ?? line.warehouse_id
        const cost = costOf(shop, line, left)
        const fee = fees[index]
        return [order_item_id, { order, created, accounting_date, wholesaler_id, manage_id, warehouse_id, item_sku_id, total, fee, cost }]
      })
    }),
  )
  const tookIn = new Map(
    shop.stockDocs.flatMap(({ source, warehouse_id }) => (source?.kind === 'return' ? [[source.id, warehouse_id]] : [])),
  )
  const returned = shop.returns
    .filter((returnOrder) => returnOrder.status >= ReturnStatus.received)
    .flatMap((returnOrder) => {
      const { wholesaler_id, lines } = returnOrder
      const { created, accounting_date } = arrivalOf(shop, returnOrder)
      return lines.map(({ item_sku_id, total, entered, order_item_id }): SalesLine => {
        const sale = sold.get(order_item_id ?? 0)
        const unit = sale ? divide(sale.cost, sale.total) : averageCost(shop, item_sku_id)
        return {
          order: sale?.order,
          returnOrder,
          created,
          accounting_date,
          wholesaler_id,
          item_sku_id,
          total,
          manage_id: sale?.manage_id ?? salesmen.get(wholesaler_id) ?? 0,
          warehouse_id: sale?.warehouse_id ?? tookIn.get(returnOrder.return_order_id) ?? stockOf(shop, item_sku_id)[0]?.warehouse_id ?? 0,
          fee: money(entered?.total_fee),
          cost: roundMoney(multiply(unit, total)),
        }
      })
    })
  return [...sold.values(), ...returned]
}

/** Returns the goods of an order line that have left the warehouse: each quantity with its stock document, oldest first. */
const goneOf = (shop: Shop, order: StoredOrder, { order_item_id }: StoredLine) =>
  shipmentsOf(shop, order)
    .filter((shipment) => !shipment.is_cancel)
    .flatMap(({ stock_id, lines }) =>
      lines
        .filter((part) => part.order_item_id === order_item_id)
        .map(({ unit_total }) => ({ unit_total, doc: stockDoc(shop, stock_id)! })),
    )

/** Returns the cost of an order line: what has left the warehouse counts with its cost at that time, the rest with today's average cost. */
const costOf = (shop: Shop, line: StoredLine, gone: ReturnType<typeof goneOf>): Money =>
  roundMoney(
    add(
      sum(gone, ({ unit_total, doc }) => multiply(doc.lines.find((row) => row.item_sku_id === line.item_sku_id)?.price, unit_total)),
      multiply(averageCost(shop, line.item_sku_id, line.warehouse_id), openTotal(line)),
    ),
  )

const averageCost = (shop: Shop, item_sku_id: number, warehouse_id?: number): Money =>
  money(
    (warehouse_id ? stockAt(shop, { warehouse_id, item_sku_id }) : stockOf(shop, item_sku_id)[0])?.price ??
      goodsOf(shop, item_sku_id)?.cost_price,
  )

export type RetailSalesLine = SalesLine<StoredRetailOrder, StoredRetailReturn> & { retail_store_id: number; sold: StoredRetailLine }

/** Like `salesLinesOf`, for the supplier's own retail stores. */
export function retailSalesLinesOf(shop: Shop): RetailSalesLine[] {
  const stores = new Map(shop.retailStores.map((row) => [row.retail_store_id, row]))
  const salesmen = new Map(shop.customers.map((row) => [row.wholesaler_id, Number(row.manage_id)]))
  const orders = new Map(shop.retailOrders.map((row) => [row.retail_order_id, row]))
  const linesOf = (row: StoredRetailOrder | StoredRetailReturn, of: Pick<RetailSalesLine, 'order' | 'returnOrder'>) =>
    row.lines.map((line): RetailSalesLine => {
      const { item_sku_id, unit_total: total, total_fee: fee, cost } = line
      const { created, accounting_date, wholesaler_id, retail_store_id } = row
      const warehouse_id = stores.get(retail_store_id)!.warehouse_id
      return {
        ...of,
        created,
        accounting_date,
        wholesaler_id,
        retail_store_id,
        warehouse_id,
        manage_id: salesmen.get(wholesaler_id) ?? 0,
        item_sku_id,
        total,
        fee,
        cost,
        sold: line,
      }
    })
  return [
    ...shop.retailOrders.flatMap((order) => linesOf(order, { order })),
    ...shop.retailReturns
      .filter((returnOrder) => returnOrder.status >= ReturnStatus.received)
      .flatMap((returnOrder) => linesOf(returnOrder, { returnOrder, order: orders.get(returnOrder.retail_order_id) })),
  ]
}

// ——— the sums of a group ———

type AnySalesLine = SalesLine<Pick<StoredOrder, 'total_payed' | 'paid_money' | 'unpaid_money' | 'wholesaler_id'>, object>
const ordered = (lines: AnySalesLine[]) => lines.filter((line) => !line.returnOrder)
const returned = (lines: AnySalesLine[]) => lines.filter((line) => line.returnOrder)

/** Sums up whole orders by their amount due, and returns by the price of their goods. */
export function sumOrders(lines: AnySalesLine[]) {
  const orders = [...new Set(ordered(lines).map((line) => line.order!))]
  const total_fee = sum(orders, (order) => order.total_payed)
  const return_total_fee = sum(returned(lines), (line) => line.fee)
  return {
    order_total: orders.length,
    total_fee,
    paid_money: sum(orders, (order) => order.paid_money),
    unpaid_money: sum(orders, (order) => order.unpaid_money),
    wholesaler_total: new Set(orders.map((order) => order.wholesaler_id)).size,
    return_order_total: new Set(returned(lines).map((line) => line.returnOrder)).size,
    return_total_fee,
    amount: subtract(total_fee, return_total_fee),
  }
}

export function sumGoods(lines: AnySalesLine[]): SoldFigures & { return_number_total: Quantity } {
  const { item_fee: total_fee, return_item_fee: return_total_fee, all_true_total: amount } = sumProfit(lines)
  const number_total = sum(ordered(lines), (line) => line.total)
  const return_number_total = sum(returned(lines), (line) => line.total)
  const practical_number_total = subtract(number_total, return_number_total)
  return {
    number_total,
    return_number_total,
    total_fee,
    return_total_fee,
    practical_number_total,
    practical_average_price: roundMoney(divide(amount, practical_number_total)),
    amount,
  }
}

export function sumProfit(lines: AnySalesLine[]): ProfitFigures {
  const [orderLines, returnLines] = [ordered(lines), returned(lines)]
  const [item_fee, return_item_fee] = [orderLines, returnLines].map((rows) => sum(rows, (line) => line.fee))
  const [item_price_fee, return_item_price_fee] = [orderLines, returnLines].map((rows) => sum(rows, (line) => line.cost))
  const all_true_total = subtract(item_fee, return_item_fee)
  const item_price = subtract(item_price_fee, return_item_price_fee)
  const profit = subtract(all_true_total, item_price)
  const profit_margin = compare(all_true_total, 0) > 0 ? toNumber(roundTo(multiply(divide(profit, quantity(all_true_total)), 100), 2)) : 0
  return { item_fee, return_item_fee, item_price_fee, return_item_price_fee, all_true_total, item_price, profit, profit_margin }
}
