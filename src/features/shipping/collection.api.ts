import type { Money } from '@/common/money'
import { get } from '@/kit/request'

/** Cash on delivery of a shipment: the amount to collect, and what the driver or carrier has handed over so far. */
export interface Collection {
  info: { collection_money: Money; show_name: string }
  list: { return_money: Money; surplus_money: Money; check_time: string }[]
}

export const orderReturnCollection = get('/collection/orderReturnCollection')<{ order_ship_id: number }, Collection>()
