import type { Money } from '@/common/money'
import { get } from '@/kit/request'

/** Money that whoever delivers a shipment collects, and what he has handed back of it. */
export interface Collection {
  info: { collection_money: Money; show_name: string }
  list: { return_money: Money; surplus_money: Money; check_time: string }[]
}

export const orderReturnCollection = get('/collection/orderReturnCollection')<{ order_ship_id: number }, Collection>()
