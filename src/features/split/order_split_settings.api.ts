import { get, post } from '@/kit/request'

/** How the shop cuts orders into shipping bills. */
export interface OrderSplitSetting {
  /** 1 = orders are split */
  order_split_status: number
  /** 1 = a new order may join an open one of the same customer */
  order_merge_status: number
  /** the split types in use, "1" to "5" */
  order_split_type: string[]
  /** the shop's name for type 5 */
  custom_split_name: string
  /** the values of type 5 */
  custom_value_list?: { split_type_id: number; type_value: string; is_default: 0 | 1 }[]
}

/** What the goods in one part of a split order have in common, such as their warehouse. */
export interface SplitMark {
  /** 1 = warehouse, 2 = supplier, 3 = brand, 4 = category, 5 = the shop's own type */
  split_type: number
  split_value: number
  split_value_name: string
}

export const editOrderReassign = post('/order/reassign')<
  SplitMark & { order_item_id: number; /** 2 = its supplier delivers it */ supply_type?: 1 | 2 },
  null
>()
export const orderSplitInfo = get('/shop/orderSplitInfo')<{}, OrderSplitSetting>({ custom_value_list: [] })
