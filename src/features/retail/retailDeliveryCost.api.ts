import type { Money } from '@/common/money'
import { get, type Paging, type Rows } from '@/kit/request'

export interface DeliveryCostQuery extends Paging {
  retail_store_id?: number | ''
  /** the courier's code */
  intra_code?: string
  /** whether `start` and `end` refer to the change in the account or to the order */
  time_type?: 'change' | 'order'
  start?: string
  end?: string
}

/** The cost of an order's delivery, or a refund of it. */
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

/** `retail_delivery_cost` is the balance of the account that couriers are paid from. */
export const getDeliveryCostList = get('/retailDeliveryCost/deliveryCostList')<
  DeliveryCostQuery,
  Rows<DeliveryCost> & { summary: { total_amount: Money; retail_delivery_cost: Money; order_count: number } }
>()
export const getDeliveryCostChangeList = get('/retailDeliveryCost/deliveryCostChangeList')<
  DeliveryCostQuery,
  Rows<Pick<DeliveryCost, 'retail_delivery_cost_id' | 'created' | 'change_amount'>> & { summary: { retail_delivery_cost: Money } }
>()
