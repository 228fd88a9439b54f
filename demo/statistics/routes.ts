import { add, compare, subtract, sum, type Money } from '@/common/money'
import type { ManageSearchQuery, SalesmanFigures } from '@/features/statistics/statistics.api'
import * as statisticsApi from '@/features/statistics/statistics.api'
import { factsOf } from '../facts'
import { groupBy } from '../ledger/entry'
import { filterRows, is, withBelow } from '../rest'
import { amountOf } from '../return/returns'
import { page, serve, withRight, type Route } from '../serve'
import type { Shop } from '../world'

type Query = Omit<ManageSearchQuery, 'page' | 'limit' | 'order_by'>

/** The orders of a period, each once, with the salesman who looks after its customer. */
function ordersIn(shop: Shop, { time_type = 1, start, end, ...query }: Query) {
  const day = Number(time_type) === 2 ? 'accounting_date' : 'created'
  const orders = [...groupBy(factsOf(shop), ({ order }) => order)].map(([order, [{ customer }]]) => ({
    ...order,
    manage_id: customer?.manage_id ?? 0,
    department_id: customer?.department_id ?? 0,
    area_id: customer?.business_area_id ?? 0,
    name: shop.staff.find((row) => row.manage_id === customer?.manage_id)?.true_name ?? '',
  }))
  return filterRows(orders.filter((order) => (!start || order[day] >= start) && (!end || order[day].slice(0, end.length) <= end)), query as Omit<Query, 'time_type' | 'start' | 'end'>, {
    name: (row, text) => row.name.includes(text.trim()),
    manage_id: (row, id) => !Number(id) || row.manage_id === Number(id),
    department_id: (row, id) => !Number(id) || withBelow(shop.departments, 'department_id', [Number(id)]).includes(row.department_id),
    area_id: (row, id) => !Number(id) || withBelow(shop.businessAreas, 'business_area_id', [Number(id)]).includes(row.area_id),
    status: is('status'),
  })
}
type Ordered = ReturnType<typeof ordersIn>[number]

function figures(shop: Shop, orders: Ordered[]): Omit<SalesmanFigures, 'manage_id' | 'true_name'> {
  const ids = new Set<unknown>(orders.map((order) => order.order_id))
  const returns = shop.returns.filter((row) => row.status >= 40 && ids.has(row.order_id))
  const total_fee = sum(orders, (order) => order.total_payed)
  const return_total_fee: Money = add(...returns.map(amountOf))
  return {
    order_total: orders.length,
    total_fee,
    paid_money: sum(orders, (order) => order.paid_money),
    unpaid_money: sum(orders, (order) => order.unpaid_money),
    return_order_total: returns.length,
    return_total_fee,
    wholesaler_total: new Set(orders.map((order) => order.wholesaler_id)).size,
    amount: subtract(total_fee, return_total_fee),
  }
}

export const statisticsRoutes: Route[] = serve(
  statisticsApi,
  withRight('business_statistics', {
    manageSearch({ page: number, limit, order_by, ...query }: ManageSearchQuery, { shop }: { shop: Shop }) {
      const orders = ordersIn(shop, query)
      const rows = [...groupBy(orders, (order) => order.manage_id)].map(([manage_id, own]) => ({ manage_id, true_name: own[0].name || '未分配', ...figures(shop, own) }))
      const by = Number(order_by)
      if (by) rows.sort((a, b) => compare(a.amount, b.amount) * (by === 1 ? 1 : -1))
      const all = figures(shop, orders)
      return {
        ...page(rows, { page: number, limit }),
        count_wholesaler_total: all.wholesaler_total,
        count_order_total: all.order_total,
        count_total_payed: all.total_fee,
        count_return_total: all.return_order_total,
        count_return_total_fee: all.return_total_fee,
        count_fee: all.amount,
      }
    },
  }),
)
