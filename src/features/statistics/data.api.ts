import type { Money, Quantity } from '@/common/money'
import { get, type Defaults, type Paging, type Rows } from '@/kit/request'

/** Filters that most reports have. */
export interface ReportQuery extends Paging {
  /** 1 = order time, 2 = accounting date */
  time_type?: 1 | 2
  start?: string
  end?: string
  manage_id?: number | ''
  department_id?: number | ''
  business_area_id?: number | ''
  /** always equal to `business_area_id` */
  area_id?: number | ''
  /** where the orders come from */
  order_type?: number[] | ''
  order_by?: number
}

export interface OrdersOfDay {
  /** "yyyy-mm-dd", or "yyyy-mm" */
  day: string
  total: number
  wholesaler_total: number
  total_payed: Money
}

/** `type`: 1 = one row per day, 2 = one per month. `name`: the customer's name or number. */
export const orderSearch = get('/statistics/orderSearch')<
  Omit<ReportQuery, 'order_by'> & { type?: 1 | 2; name?: string; status?: number | '' },
  Rows<OrdersOfDay> & { count_order: number; count_wholesaler_total: number; count_total_payed: Money }
>()

/** Sales amounts and costs of goods, those of returned goods, and the resulting profit. */
export interface ProfitFigures {
  item_fee: Money
  return_item_fee: Money
  item_price_fee: Money
  return_item_price_fee: Money
  all_true_total: Money
  item_price: Money
  profit: Money
  /** in per cent */
  profit_margin: number
}

/** `name` searches the rows. `order_by`: 1 = by amount, 2 = by amount, descending, 3 = by profit, 4 = by profit, descending. */
export type ProfitQuery = Pick<ReportQuery, 'page' | 'limit' | 'time_type' | 'start' | 'end' | 'order_type' | 'order_by'> & {
  name?: string
}
export type ProfitOf<Row> = Rows<ProfitFigures & Row> & { info: { income: Money; cost_price: Money; profit: Money; profit_margin: number } }
/** The profit margin can be missing, as for goods that were only given away. */
export const blankProfit = { info: { profit_margin: 0 }, list: [{ profit_margin: 0 }] } satisfies Defaults<ProfitOf<{}>>

export const profitItem = get('/statistics/profitItem')<
  ProfitQuery,
  ProfitOf<{ item_id: number; item_title: string; item_sn: string; sku_sn: string; barcode: string }>
>(blankProfit)
export const profitWholesaler = get('/statistics/profitWholesaler')<
  ProfitQuery,
  ProfitOf<{ wholesaler_id: number; wholesaler_name: string }>
>(blankProfit)
export const profitManage = get('/statistics/profitManage')<ProfitQuery, ProfitOf<{ manage_id: number; manage_name: string }>>(blankProfit)
export const profitOrder = get('/statistics/profitOrder')<
  ProfitQuery,
  ProfitOf<{ order_id: number; order_sn: string; wholesaler_name: string; created: string }>
>(blankProfit)

/** Quantities and amounts of sold and returned goods. */
export interface SoldFigures {
  number_total: Quantity
  total_fee: Money
  return_total_fee: Money
  practical_number_total: Quantity
  practical_average_price: Money
  amount: Money
}

export interface SoldGoods extends SoldFigures {
  item_id: number
  item_sku_id: number
  item_title: string
  /** name of the goods' specification */
  name: string
  /** all levels of the category, separated by "/" */
  category_name: string
  unit_name: string
  order_total: number
  return_total: number
  return_number_total: Quantity
}

export interface GoodsSalesQuery extends ReportQuery {
  /** 1 = one row for each specification, 2 = one for each goods */
  sku_type?: '2' | number[] | ''
  category_id?: number | ''
  brand_id?: number | ''
  item_title?: string
  status?: number[] | ''
}

/** `order_by`: 1 = by the goods' serial numbers, 3 = the largest amount first, 4 = the largest quantity first. */
export const itemSearch = get('/statistics/itemSearch')<
  GoodsSalesQuery,
  Rows<SoldGoods> & {
    count_number_total: Quantity
    count_return_total: Quantity
    count_total_payed: Money
    count_return_total_fee: Money
    count_fee: Money
  }
>()

export interface GoodsBuyersQuery extends GoodsSalesQuery {
  item_id?: number
  item_sku_id?: number
  name?: string
  sortStatus?: number
  sort_field?: 'practical_number_total' | 'amount'
  /** 1 = ascending, -1 = descending */
  sort_direction?: 1 | -1
}

export type GoodsBuyer = SoldFigures & { wholesaler_id: number; wholesaler_name: string; return_total: Quantity }
export const itemInfoSearch = get('/statistics/itemInfoSearchList')<GoodsBuyersQuery, Rows<GoodsBuyer>>()

export interface CustomerSales {
  wholesaler_id: number
  wholesaler_name: string
  wholesaler_sn: string
  order_total: number
  return_total: number
  total_fee: Money
  return_total_fee: Money
  amount: Money
}

export interface CustomerSalesQuery extends ReportQuery {
  time?: ''
  /** name, contact or phone */
  wholesaler_name?: string
  level_id?: number | ''
  status?: number | ''
}

/** `order_by`: 1 = the smallest amount first, 2 = the largest. */
export const wholesalerSearch = get('/statistics/wholesalerSearch')<
  CustomerSalesQuery,
  Rows<CustomerSales> & {
    count_order_total: number
    count_return_order_total: number
    count_total_payed: Money
    count_return_total_fee: Money
    count_fee: Money
  }
>()

export type BoughtGoods = Omit<SoldFigures, 'number_total'> & {
  item_sku_id: number
  item_title: string
  category1_name: string
  category2_name: string
  category3_name: string
  unit_name: string
  total: Quantity
  return_total: Quantity
}
export const wholesalerInfoSearch = get('/statistics/wholesalerInfoSearch')<
  CustomerSalesQuery & { wholesaler_id?: number },
  Rows<BoughtGoods>
>()
