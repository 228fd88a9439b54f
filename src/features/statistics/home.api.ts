import type { Money, Quantity } from '@/common/money'
import { get, type Paging, type Rows } from '@/kit/request'
import type { AttractOrder } from './statistics.api'

// ——— the home page: the replies to three requests are merged into one record ———

/** `ratio`: the change from the previous period in per cent. It is missing if the previous value was 0. */
export interface Compared<T> {
  info: T
  ratio?: number
}
export type DayFigure =
  | 'order_count'
  | 'order_total_fee'
  | 'return_order_count'
  | 'return_order_total_fee'
  | 'wholesaler_new_count'
  | 'order_paid_money'
export type MonthFigure = 'order_count' | 'order_total_fee' | 'order_unpaid_money' | 'order_paid_money' | 'manage_money' | 'attract_money'

export interface DebtFigures {
  unpaid_money: Money
  paid_money: Money
}
export interface RankedGoods {
  item_title: string
  total_fee: Money
}
export interface RankedCustomer {
  name: string
  wholesaler_name: string
  total_fee: Money
}

/** Each part is only sent to users whose role shows its card. Any of the three replies may contain it. */
export interface Dashboard {
  current_day?: Record<DayFigure, Compared<Money | number>>
  current_month?: Record<MonthFigure, Money | number> & Partial<Record<`${MonthFigure}_ratio`, number>> & { performance_money: Money }
  seven_day?: { order_count_list: { day_type: string; total_count: number; total_fee: Money }[] }
  finance_month?: { order_receivables?: DebtFigures; purchase_receivables?: DebtFigures }
  item_sales?: { item_sales: RankedGoods[]; item_return_sales: RankedGoods[] }
  wholesaler_sales?: { wholesaler_sales: RankedCustomer[]; wholesaler_return_sales: RankedCustomer[] }
}
export const indexBusiness = get('/home/indexBusiness')<{}, Dashboard>()
export const indexOverview = get('/home/indexOverview')<{}, Dashboard>()
export const indexAppData = get('/home/indexAppData')<{}, Dashboard>()

// ——— the signed-in user's own figures ———

export interface OwnFigures {
  order_total: number
  total_fee: Money
  paid_money: Money
  unpaid_money: Money
  return_total_fee: Money
  amount: Money
}
export const manageInfoSearch = get('/home/manageInfoSearch')<
  Paging & { time_type?: 1 | 2; keywords?: string; start_time?: string; end_time?: string },
  Rows<OwnFigures & { wholesaler_id: number; wholesaler_name: string }> & { info: OwnFigures }
>()

export interface OwnPerformance {
  wholesaler_id: number
  wholesaler_name: string
  item_sku_id: number
  item_title: string
  sku_name: string
  unit_name: string
  total: Quantity
  total_fee: Money
  performance_scheme_name: string
  /** 1 = by amount, 2 = by amount in tiers, 3 = by quantity */
  performance_scheme_method: 1 | 2 | 3
  performance_ratio: number
  performance_total_fee: Money
}
export const performanceStatisticsInfo = get('/home/performanceStatisticsInfo')<
  Paging & { wholesaler_search?: string; performance_period_id?: number | '' },
  Rows<OwnPerformance> & { info: { total_fee: Money; performance_total_fee: Money } }
>()

export interface AttractSummary {
  wholesaler_count: number
  order_money: Money
  manage_total_money: Money
  done_manage_total_money: Money
  undone_order_money: Money
  undone_manage_total_money: Money
}
export const attractMoneyInfo = get('/home/attractMoneyInfo')<
  Paging & { keywords?: string; start_time?: string; end_time?: string },
  Rows<AttractOrder> & { summary: AttractSummary }
>()

export interface AttractRule {
  /** 2 = some goods, else all */
  item_type?: number
  /** 2 = only the first order, else every order */
  commission_rule?: number
  worker?: number | string
}
export const attractRule = get('/home/attractRule')<
  Paging,
  Rows<AttractRule & { item_id: number; item_sku_id: number; title: string; mulspec_sku_value: string }> & { all_rule: AttractRule | null }
>()
