import type { Money } from '@/common/money'
import { get, type Paging, type Rows } from '@/kit/request'

export interface DeliveryCostQuery extends Paging {
  retail_store_id?: number | ''
  /** the courier's code */
  intra_code?: string
  /** by when the account changed, or when the goods were ordered */
  time_type?: 'change' | 'order'
  start?: string
  end?: string
}

/** What the delivery of an order has cost, or what came back of it. */
export interface DeliveryCost {
  retail_delivery_cost_id: number
  retail_store_name: string
  order_sn: string
  kdn_order_sn: string
  intra_name: string
  order_created: string
  created: string
  change_type_text: string
  change_amount: Money
  change_remark: string
}

/** `retail_delivery_cost` is what is left in the account that couriers are paid from. */
export const getDeliveryCostList = get('/retailDeliveryCost/deliveryCostList')<
  DeliveryCostQuery,
  Rows<DeliveryCost> & { summary: { total_amount: Money; retail_delivery_cost: Money; order_count: number } }
>()
export const getDeliveryCostChangeList = get('/retailDeliveryCost/deliveryCostChangeList')<
  DeliveryCostQuery,
  Rows<Pick<DeliveryCost, 'retail_delivery_cost_id' | 'created' | 'change_amount'>> & { summary: { retail_delivery_cost: Money } }
>()
