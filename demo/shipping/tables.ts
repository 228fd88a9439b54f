import type { Money, Quantity } from '@/common/money'
import type { Collection } from '@/features/shipping/collection.api'
import type { Carrier, DeliveryPlace, DeliveryTask, Logistics, Shipper, ShipType, WaybillTemplate } from '@/features/shipping/shipping.api'
import type { StoredLine } from '../order/tables'

export interface ShippingTables {
  shipments: StoredShipment[]
  shipBills: StoredShipBill[]
  /** lines that were given to another deliverer, with the bill that they were taken from */
  reassigned: { ship_bill_id: number; line: StoredLine }[]
  /** newest first; `manage_id` 0 = printed by the system */
  billPrints: { ship_bill_id: number; manage_id: number; manage_name: string; created: string; bill_type: number; type: number }[]
  shippers: Shipper[]
  carriers: Carrier[]
  waybills: WaybillTemplate[]
  deliveryTasks: (DeliveryTask & DeliveryPlace & { order_id: number; /** what it brings */ shipments: number[] })[]
}

/** Goods that left one warehouse together, for one order or one of its shipping bills. */
export interface StoredShipment {
  order_ship_id: number
  order_id: number
  /** the document that took the goods out of stock */
  stock_id: number
  is_cancel: 0 | 1
  is_ship: 1 | -1
  is_complete: 1 | -1
  ship_type: ShipType | ''
  /** amount to collect on delivery, and what the deliverer has handed over of it */
  cod_money: Money
  returned: Collection['list']
  /** the receiver's signature */
  image?: string
  lines: ShipmentLine[]
  /** The order's lines when the shipment was voided, because the order may have changed since. */
  former?: StoredLine[]
  logistics: Logistics[]
}

export interface ShipmentLine {
  order_item_id: number
  /** in the unit of the order's line */
  total: Quantity
  /** base units */
  unit_total: Quantity
  inventory_batch_id?: number
}

/** The part of a split order that is shipped together: its lines with the same split mark. */
export interface StoredShipBill {
  ship_bill_id: number
  ship_bill_sn: string
  order_id: number
  split_type: number
  split_value: number
  split_value_name: string
  created: string
}
