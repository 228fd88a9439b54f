import { add, compare } from '@/common/money'
import * as statisticsApi from '@/features/statistics/statistics.api'
import type { WarehouseTotals, WorkerAttract } from '@/features/statistics/statistics.api'
import { sumGoods, sumOrders, sumProfit, type SalesLine } from '../salesLines'
import { goodsOf, skuName } from '../goods/records'
import { groupBy } from '../ledger/documents'
import { attractOf, attractOrders } from '../market/commissions'
import { staffName, warehouseName } from '../names'
import { search } from '../filters'
import { withBelow } from '../trees'
import { createRoutes, page, withRight, type Call, type Handlers, type ServerRoute } from '../handlers'
import { canHandleWarehouse } from '../staff/scopes'
import { fixedFor, performanceOf, performanceSums, periodOf, periodsOf, salesIn } from './performance'
import { categoryPath, filterSalesLines, groupRows, sortDirection, type ReportFilters } from './reportRows'

// ——— the staff ———

const salesmen: Pick<Handlers<typeof statisticsApi>, 'manageSearch'> = {
  manageSearch({ order_by, ...query }, { shop }) {
    const lines = filterSalesLines(shop, query, { name: (line, text) => staffName(shop, line.manage_id).includes(text.trim()) })
    const rows = groupRows(
      lines,
      (line) => line.manage_id,
      (group, manage_id) => ({ manage_id, true_name: staffName(shop, manage_id) || '未分配', ...sumOrders(group) }),
      Number(order_by) ? [(row) => row.amount, sortDirection(order_by)] : undefined,
    )
    const all = sumOrders(lines)
    return {
      ...page(rows, query),
      count_wholesaler_total: all.wholesaler_total,
      count_order_total: all.order_total,
      count_total_payed: all.total_fee,
      count_return_total: all.return_order_total,
      count_return_total_fee: all.return_total_fee,
      count_fee: all.amount,
    }
  },
}

const performance: Pick<Handlers<typeof statisticsApi>, 'performanceStatisticsList'> = {
  performanceStatisticsList({ performance_period_id, manage_id, ...paging }, call) {
    const { shop } = call
    const period = periodOf(call, performance_period_id)
    if (!period) return { list: [], count: 0 }
    const sales = groupBy(salesIn(shop, period), (line) => line.manage_id)
    const paid = shop.staff.filter(
      (row) => (row.is_salesman === 1 || sales.has(row.manage_id)) && (!Number(manage_id) || row.manage_id === Number(manage_id)),
    )
    const rows = paid.map(({ manage_id: id, true_name: manage_name }) => {
      const fixed_amount = fixedFor(period, id)
      const { total_fee, performance_total_fee } = performanceSums(performanceOf(shop, period, sales.get(id) ?? []))
      return { manage_id: id, manage_name, total_fee, performance_total_fee: add(performance_total_fee, fixed_amount), fixed_amount }
    })
    return page(
      rows.sort((a, b) => compare(b.performance_total_fee, a.performance_total_fee)),
      paging,
    )
  },
}

const attract: Pick<Handlers<typeof statisticsApi>, 'workerAttractList' | 'workerAttractInfoList'> = {
  workerAttractList({ name = '', department_id, start, end, ...paging }, { shop }) {
    const departments = Number(department_id) ? withBelow(shop.departments, 'department_id', [Number(department_id)]) : undefined
    const staff = shop.staff.filter(
      (row) => search('true_name', 'username')(row, name) && (!departments || departments.includes(row.department_id)),
    )
    const rowOf = (ids: number[], head: Pick<WorkerAttract, 'manage_id' | 'name'>) => {
      const { done_money: _done, ...figures } = attractOf(shop, ids, { start, end })
      return { ...head, ...figures }
    }
    const rows = staff
      .map(({ manage_id, true_name }) => rowOf([manage_id], { manage_id, name: true_name }))
      .sort((a, b) => compare(b.money, a.money))
    return page(
      rows.length
        ? [
            rowOf(
              staff.map((row) => row.manage_id),
              { manage_id: 0, name: '' },
            ),
            ...rows,
          ]
        : [],
      paging,
    )
  },
  workerAttractInfoList: ({ manage_id, name: _name, start, end, ...paging }, { shop }) =>
    page(attractOrders(shop, Number(manage_id), { start, end }), paging),
}

// ——— warehouses ———

function warehouseTotals(lines: SalesLine[]): WarehouseTotals {
  const {
    item_fee: order_profit,
    return_item_fee: refund_profit,
    item_price_fee,
    return_item_price_fee,
    profit: earned,
    profit_margin,
  } = sumProfit(lines)
  return { order_profit, refund_profit, item_price_fee, return_item_price_fee, profit: earned, profit_margin }
}

/** Returns the lines of the warehouses that the user may handle. */
const linesOfOwnWarehouses = (call: Call, query: ReportFilters) =>
  filterSalesLines(call.shop, query, {}).filter((line) => canHandleWarehouse(call, line.warehouse_id))

const warehouses: Pick<Handlers<typeof statisticsApi>, 'profitWarehouse' | 'profitWarehouseDetails'> = {
  profitWarehouse(query, call) {
    const { shop } = call
    const lines = linesOfOwnWarehouses(call, query)
    const rows = groupRows(
      lines,
      (line) => line.warehouse_id,
      (group, warehouse_id) => ({ warehouse_id, warehouse_name: warehouseName(shop, warehouse_id), ...sumProfit(group) }),
      [(row) => row.profit, -1],
    )
    return { ...page(rows, query), info: warehouseTotals(lines) }
  },
  profitWarehouseDetails({ warehouse_name: _name, ...query }, call) {
    const { shop } = call
    const lines = linesOfOwnWarehouses(call, query)
    const rows = groupRows(
      lines,
      (line) => line.item_sku_id,
      (group, item_sku_id) => {
        const found = goodsOf(shop, item_sku_id)
        const sku = found?.sku.find((row) => row.item_sku_id === item_sku_id)
        const { number_total: item_total, return_number_total: return_item_total, practical_number_total: all_total } = sumGoods(group)
        return {
          ...sumProfit(group),
          item_sku_id,
          item_total,
          return_item_total,
          all_total,
          item_title: found?.title ?? '',
          sku_name: sku && found?.sku_attr.length ? skuName(sku) : '',
          unit_name: found?.unit_name ?? '',
          sku_sn: sku?.sku_sn ?? '',
          barcode: sku?.barcode || found?.barcode || '',
          category_name: categoryPath(shop, found?.category_id).join('/'),
          alias: found?.alias ?? '',
          remark_sn: found?.remark_sn ?? '',
        }
      },
      [(row) => row.profit, -1],
    )
    return { ...page(rows, query), info: warehouseTotals(lines) }
  },
}

export const reportRoutes: ServerRoute[] = createRoutes(statisticsApi, {
  ...withRight('business_statistics', salesmen),
  ...withRight('business_performance_statistics', performance),
  ...withRight('pull_market_static', attract),
  ...withRight('warehouse_statistics', warehouses),
  performancePeriodList: (_, call: Call) => periodsOf(call).map(({ schemes: _schemes, fixed: _fixed, ...period }) => period),
})
