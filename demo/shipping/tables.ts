import type { Money, Quantity } from '@/common/money'
import type { Collection } from '@/features/shipping/collection.api'
import type { Carrier, DeliveryPlace, DeliveryTask, Logistics, Shipper, ShipType, WaybillTemplate } from '@/features/shipping/shipping.api'
import type { StoredLine } from '../order/tables'

export interface ShippingTables {
  shipments: StoredShipment[]
  shipBills: StoredShipBill[]
  /** lines that somebody else delivers than the bill they stood in */
  reassigned: { ship_bill_id: number; line: StoredLine }[]
  /** the newest first; 0 = printed by the system */
  billPrints: { ship_bill_id: number; manage_id: number; manage_name: string; created: string; bill_type: number; type: number }[]
  shippers: Shipper[]
  carriers: Carrier[]
  waybills: WaybillTemplate[]
  deliveryTasks: (DeliveryTask & DeliveryPlace & { order_id: number; /** what it brings */ shipments: number[] })[]
}

/** What left one warehouse at once, for one order or one of its bills. */
export interface StoredShipment {
  order_ship_id: number
  order_id: number
  /** the document that took the goods out of stock */
  stock_id: number
  is_cancel: 0 | 1
  is_ship: 1 | -1
  is_complete: 1 | -1
  ship_type: ShipType | ''
  /** to be collected on delivery, and what has been handed back of it */
  cod_money: Money
  returned: Collection['list']
  /** the receiver's signature */
  image?: string
  lines: ShipmentLine[]
  /** The goods of a voided one: the order may have changed since. */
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
