import type { Money, Quantity } from '@/common/money'
import { get, type Paging, type Rows } from '@/kit/request'
import { blankProfit, type ProfitFigures, type ReportQuery } from './data.api'

/** What a salesman's customers ordered, paid and sent back in a period. */
export interface SalesmanFigures {
  manage_id: number
  true_name: string
  order_total: number
  total_fee: Money
  paid_money: Money
  unpaid_money: Money
  return_order_total: number
  return_total_fee: Money
  wholesaler_total: number
  /** orders less returns */
  amount: Money
}

export interface ManageSearchQuery extends Paging {
  /** 1 = order time, 2 = accounting date */
  time_type?: 1 | 2
  start?: string
  end?: string
  name?: string
  manage_id?: number | ''
  area_id?: number | ''
  department_id?: number | ''
  /** codes, separated by commas */
  status?: string | number[]
  /** 1 = the smallest amount first, 2 = the largest */
  order_by?: number
}

export const manageSearch = get('/statistics/manageSearch')<
  ManageSearchQuery,
  Rows<SalesmanFigures> & {
    count_wholesaler_total: number
    count_order_total: number
    count_total_payed: Money
    count_return_total: number
    count_return_total_fee: Money
    count_fee: Money
  }
>()

export interface WarehouseQuery extends Omit<ReportQuery, 'order_type' | 'order_by'> {
  warehouse_id?: number | ''
  category_id?: number | ''
}

/** Sales, costs and profit of all rows of a warehouse report. */
export interface WarehouseTotals {
  order_profit: Money
  item_price_fee: Money
  refund_profit: Money
  return_item_price_fee: Money
  profit: Money
  profit_margin: number
}

export const profitWarehouse = get('/statistics/profitWarehouse')<
  WarehouseQuery,
  Rows<ProfitFigures & { warehouse_id: number; warehouse_name: string }> & { info: WarehouseTotals }
>(blankProfit)

export interface WarehouseGoods extends ProfitFigures {
  item_sku_id: number
  item_title: string
  sku_name: string
  unit_name: string
  sku_sn: string
  barcode: string
  category_name: string
  item_total: Quantity
  return_item_total: Quantity
  all_total: Quantity
  alias: string
  remark_sn: string
}
export const profitWarehouseDetails = get('/statistics/profitWarehouseDetails')<
  WarehouseQuery & { warehouse_name?: string },
  Rows<WarehouseGoods> & { info: WarehouseTotals }
>(blankProfit)

// ——— performance pay ———

export interface PerformancePeriod {
  performance_period_id: number
  month: string
  start_time: string
  end_time: string
}
export const performancePeriodList = get('/statistics/performancePeriodList')<{}, PerformancePeriod[]>([{ start_time: '', end_time: '' }])

export interface Performance {
  manage_id: number
  manage_name: string
  total_fee: Money
  /** including the fixed amount */
  performance_total_fee: Money
  fixed_amount: Money
}
export const performanceStatisticsList = get('/statistics/performanceStatisticsList')<
  Paging & { performance_period_id?: number; manage_id?: number | '' },
  Rows<Performance>
>({ list: [] })

// ——— customers won by staff, and their commissions ———

export interface WorkerAttract {
  manage_id: number
  name: string
  /** customers won in total; `count_attract`: in the period */
  all_count_attract: number
  count_attract: number
  order_money: Money
  money: Money
  /** of orders that aren't completed yet */
  undone_order_money: Money
  undone_money: Money
}
/** The first row sums up all others. */
export const workerAttractList = get('/statistics/workerAttract')<
  Paging & { name?: string; department_id?: number | ''; start?: string; end?: string },
  Rows<WorkerAttract>
>()

export interface AttractOrder {
  order_id: number
  wholesaler_name: string
  order_sn: string
  created: string
  order_money: Money
  manage_total_money: Money
  /** 2 = goods were returned, so their commission is taken back */
  attract_type?: 1 | 2
  /** 0 = waiting until the order is completed, 1 = paid out, -1 = the order was cancelled */
  status: 0 | 1 | -1
}
export const workerAttractInfoList = get('/statistics/workerAttractInfoList')<
  Paging & { manage_id?: number; name?: string; start?: string; end?: string },
  Rows<AttractOrder>
>()
