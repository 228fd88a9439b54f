import type { Money, Quantity } from '@/common/money'
import { blankProfit, type ProfitFigures, type ProfitOf } from '@/features/statistics/data.api'
import { get, type Paging, type Rows } from '@/kit/request'

/** Filters that all reports of the retail stores have. */
interface Period extends Paging {
  /** 1 = order time, 2 = accounting date */
  time_type?: 1 | 2
  start?: string
  end?: string
}

// ——— gross profit ———

export interface ProfitItemQuery extends Period {
  item_title?: string
  category_id?: number | ''
  /** 1 = one row for each goods, 2 = one for each specification */
  item_sku_type?: 1 | 2 | ''
  retail_store_id?: number | ''
}
export interface StoresQuery extends Period {
  /** name, contact or phone */
  search?: string
  district_id?: number | ''
}
/** `item_sku_id`: 0 = all specifications. */
export type GoodsProfit = ProfitFigures & { item_id: number; item_sku_id: number; item_title: string; sku_name: string }
export type StoreProfit = ProfitFigures & { retail_store_id: number; retail_store_name: string }

/** Query for the orders behind a row: the list's filters and the row that was tapped. */
export type GoodsProfitQuery = ProfitItemQuery & Pick<GoodsProfit, 'item_id' | 'item_sku_id' | 'sku_name'> & { tabsCurrent: 1 }
export type StoreProfitQuery = Period & Pick<StoreProfit, 'retail_store_id' | 'retail_store_name'> & { tabsCurrent: 2 }

/** An order that is part of a row's figures. */
export interface ProfitOrder extends ProfitFigures {
  retail_store_name: string
  wholesaler_name: string
  customer_name: string
  order_sn: string
  created: string
  item_total: Quantity
  unit_name: string
}

export const getProfitItem = get('/retailStatistics/profitItem')<ProfitItemQuery, ProfitOf<GoodsProfit>>(blankProfit)
export const getProfitStore = get('/retailStatistics/profitStore')<StoresQuery, ProfitOf<StoreProfit>>(blankProfit)
export const getProfitItemDetails = get('/retailStatistics/profitItemDetails')<GoodsProfitQuery, Rows<ProfitOrder>>(blankProfit)
export const getProfitStoreDetails = get('/retailStatistics/profitStoreDetails')<StoreProfitQuery, Rows<ProfitOrder>>(blankProfit)

// ——— orders ———

export interface OrderFigures {
  total: number
  return_order_total: number
  wholesaler_total: number
  return_wholesaler_total: number
  total_payed: Money
  return_total_fee: Money
  amount: Money
}
export interface OrderTotals {
  count_fee: Money
  count_order: number
  count_wholesaler_total: number
  count_total_payed: Money
  count_return_order_total: number
  count_return_wholesaler_total: number
  count_return_total_fee: Money
}

/** `type`: 1 = one row per day, 2 = one per month. */
export const getOrderSearch = get('/retailStatistics/orderSearch')<
  Period & { retail_store_id?: number | ''; type?: 1 | 2 },
  Rows<OrderFigures & { day: string }> & OrderTotals
>()
export const getStoreOrderSearch = get('/retailStatistics/storeOrderSearch')<
  StoresQuery,
  Rows<OrderFigures & { retail_store_id: number; retail_store_name: string }> & OrderTotals
>()

// ——— goods ———

export interface ItemSearchQuery extends Period {
  /** name, code or barcode */
  title?: string
  category_id?: number | ''
  brand_id?: number | ''
  /** one row per: 1 = specification, 2 = goods, 3 = specification and unit */
  sku_type?: 1 | 2 | 3 | ''
  retail_store_id?: number | ''
  /** sort by: 1 = goods, 2 = number of orders, 3 = amount, 4 = quantity */
  order_by?: 1 | 2 | 3 | 4
}

interface SoldFigures {
  number_total: Quantity
  return_number_total: Quantity
  practical_number_total: Quantity
  total_fee: Money
  return_total_fee: Money
}
export interface SoldItem extends SoldFigures {
  item_id: number
  item_sku_id: number
  type_unit: number
  item_name: string
  sku_name: string
  unit_name: string
  category_name: string
  order_total: number
  return_total: number
  gift_number_total: Quantity
}
export type SoldItemQuery = ItemSearchQuery &
  Pick<SoldItem, 'item_id' | 'item_sku_id' | 'item_name' | 'sku_name' | 'unit_name' | 'type_unit'>
export type SoldInStore = SoldFigures & {
  retail_store_id: number
  retail_store_name: string
  practical_average_price: Money
  amount: Money
}

export const getItemSearch = get('/retailStatistics/itemSearch')<
  ItemSearchQuery,
  Rows<SoldItem> & {
    count_fee: Money
    count_order_total: number
    count_total_payed: Money
    count_return_order_total: number
    count_return_total_fee: Money
  }
>()
export const getItemSearchList = get('/retailStatistics/itemInfoSearchList')<SoldItemQuery, Rows<SoldInStore>>()
