import type { Money } from '@/common/money'
import { get, type Paging, type Rows } from '@/kit/request'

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
  /** 1 when it was ordered, 2 accounting date */
  time_type?: 1 | 2
  start?: string
  end?: string
  name?: string
  manage_id?: number | ''
  area_id?: number | ''
  department_id?: number | ''
  status?: number[] | ''
  /** 1 the smallest amount first, 2 the largest */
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
