import type { Money, Quantity } from '@/common/money'
import type { CustomField, FieldValues } from '@/features/fields/field'
import type { OrderConfig, ShipConfig } from '@/features/session/base.api'
import type { InvoiceConfig, OrderProcess } from '@/features/order/order.api'
import type { DeliveryStyle, Order, OrderInvoice } from '@/features/order/order'
import type { OrderSplitSetting } from '@/features/split/order_split_settings.api'

export interface OrderTables {
  orders: StoredOrder[]
  /** order numbers of deleted orders, by `order_id` */
  deletedOrders: Record<number, string>
  orderFields: CustomField[]
  orderItemFields: CustomField[]
  orderSettings: OrderSettings
}

/** `is_can_return_order` isn't stored: it is computed when an order is sent. */
export interface StoredOrder extends Omit<Order, 'is_can_return_order'> {
  lines: StoredLine[]
  invoice: Partial<OrderInvoice>
  /** the goods amount from which the granted reduction applies */
  reduction_from: Money
}

/** What is stored of an order line. The rest comes from the catalogue when the line is sent. */
export interface StoredLine {
  order_item_id: number
  item_id: number
  item_sku_id: number
  item_title: string
  sku_name: string
  sku_sn: string
  type_unit: number
  unit_name: string
  total: Quantity
  /** the same in base units */
  unit_total: Quantity
  price: Money
  total_fee: Money
  is_gift: 1 | -1
  is_bargain: 1 | -1
  bargain_item_id?: number
  remark?: string
  field_list?: FieldValues | []
  /** where its goods are set aside */
  warehouse_id: number
  /** base units that have gone out of stock, and base units that have been shipped */
  out_total: Quantity
  ship_total: Quantity
  /** everything is out of stock, or shipped, even if weighed goods came to less than ordered */
  is_out?: boolean
  is_shipped?: boolean
  /** 2 = short: there wasn't enough stock when a warehouse was chosen, or staff marked it */
  mark_status: 1 | 2
  split_type?: number
  split_value?: number
  split_value_name?: string
}

export interface OrderSettings {
  process: OrderProcess
  ship: ShipConfig
  /** 1 = the shop's default delivery style is preselected */
  ship_type: number
  styles: ShopStyle[]
  invoice: InvoiceConfig
  reductions: { reduction_order_money: Money; reduction_money: Money }[]
  gifts: GiftRule[]
  custom_value_list: NonNullable<OrderSplitSetting['custom_value_list']>
  config: OrderConfig
  channels: { is_wechat_status: 0 | 1; is_mini_status: 0 | 1 }
}

export interface ShopStyle extends DeliveryStyle {
  /** cities that it serves; empty for everywhere */
  cities: number[]
  freight: Money
  /** goods amount from which it is free; 0 for never */
  free_from: Money
}

/** For every `buy` base units of one specification, the customer gets a base unit of another as a gift. */
export interface GiftRule {
  item_sku_id: number
  buy: Quantity
  gift_sku_id: number
}
