import type { Quantity } from '@/common/money'
import { get, type Paging, type Rows } from '@/kit/request'

interface PeriodQuery extends Paging {
  /** date that the period applies to: 1 = order time, 2 = accounting date */
  time_type?: 1 | 2
  start_time?: string
  end_time?: string
  /** a name, code, barcode or specification */
  keyword?: string
}

export interface SummaryQuery extends PeriodQuery {
  category_id?: number
  brand_id?: number
}

interface Outgoing {
  /** in base units: ordered (`total`), already out of the warehouse (`stocked_total`), still to leave it (`unstocked_total`) */
  total: Quantity
  stocked_total: Quantity
  unstocked_total: Quantity
}

export interface SummedGoods extends Outgoing {
  item_sku_id: number
  title: string
  sku_sn: string
  barcode: string
  category_name: string
  brand_name: string
  sku_name: string
  unit_name: string
  /** what was ordered in each unit */
  unit_total: Quantity
  assist1_unit_total: Quantity
  assist1_unit_name: string
  assist2_unit_total: Quantity
  assist2_unit_name: string
  assist_unit_total: Quantity
  assist_unit_name: string
}

export interface SummedOrder extends Outgoing {
  wholesaler_name: string
  order_sn: string
  order_time: string
  /** the unit that `total` is in, usually the one that was ordered in; the other quantities are in base units */
  assist_name: string
  /** the same quantity in base units, and their name */
  unit_total: Quantity
  unit_name: string
}

export const orderSummaryList = get('/order/orderSummaryList')<SummaryQuery, Rows<SummedGoods> & { summary?: Outgoing }>({
  list: [{ unit_name: '', assist_unit_name: '', assist1_unit_name: '', assist2_unit_name: '' }],
})
export const orderSummaryDetail = get('/order/orderSummaryDetail')<PeriodQuery & { item_sku_id: number }, Rows<SummedOrder>>({
  list: [],
})
