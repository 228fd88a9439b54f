import { blankLine } from '@/features/goods/blank.api'
import type { Money, Quantity } from '@/common/money'
import type { UnitNames } from '@/common/units'
import type { SplitMark } from '@/features/split/order_split_settings.api'
import type { Receiver } from '@/features/order/order'
import type { BatchFields, DocumentLine } from '@/features/document/lines/line'
import { get, post, readByPost, type Defaults, type Paging, type Rows } from '@/kit/request'

/** A line of an order or a shipping bill that still has to leave the warehouse, with the stock of one warehouse. */
export interface WaitingLine extends DocumentLine, Partial<SplitMark> {
  order_item_id: number
  /** only on lines of a shipping bill */
  ship_bill_item_id?: number
  item_id: number
  item_sku_id: number
  item_cover: string[]
  /** quantity that has already left the warehouse */
  sum_total: Quantity
  /** quantity that can leave the warehouse now */
  max_total?: Quantity
  /** the warehouse where the goods are reserved */
  warehouse_sale: number | ''
}

/** Goods that left a warehouse together, and their status since then. */
export interface Shipment {
  order_ship_id: number
  order_id: number
  stock_sn: string
  warehouse_name: string
  /** when the goods left the warehouse, and who took them out */
  stock_created: string
  stock_name: string
  is_cancel: 0 | 1
  is_ship: 1 | -1
  /** 1 = the customer has received the goods */
  is_complete: 1 | -1
  /** 1 = cash on delivery */
  is_collection: 1 | 0
  ship_type: ShipType | ''
  order_ship_list: ShippedLine[]
  order_ship_logistics: Logistics[]
}

/**
 * A line of a shipment. `unit_number` and `unit_total` have left the warehouse: `ship_…` is the part that waits to be shipped,
 * `stock_…` the part that is shipped. `unit_number` and `stock_total` are in the line's unit or its auxiliary unit.
 */
export interface ShippedLine extends Omit<DocumentLine, 'total'> {
  order_item_id: number
  item_cover: string[]
  unit_number: Quantity
  unit_total: Quantity
  /** in base units, and the same in the auxiliary unit */
  ship_total: Quantity
  ship_unit_total: Quantity
  stock_total: Quantity
  /** in base units */
  stock_unit_total: Quantity
}

/** 1 = waybill made from a template, 2 = carrier booked by the shop itself, 3 = the shop's own drivers */
export type ShipType = 1 | 2 | 3

/** One parcel of a shipment, or its delivery by the shop's own driver. */
export interface Logistics extends Pick<Receiver, 'receiver_province' | 'receiver_city' | 'receiver_district' | 'receiver_address'> {
  order_ship_logistics_id: number
  stock_sn: string
  /** 1 = the only parcel, 2 = the first of several parcels, 3 = one of the others */
  logistics_type: 1 | 2 | 3
  ship_time: string
  express_name: string
  company_sn: string
  express_sn: string
  /** 1 = it can be traced */
  is_subscribe: 0 | 1
  shipper_id: number | ''
  deliver_name: string
  deliver_mobile: string
  deliver_remark: string
  deliver_img: string[]
}

/** The fields for correcting a manual shipment (`ship_type` 2): those that can be changed, and its address. */
export const CORRECTED = [
  'ship_time',
  'is_subscribe',
  'express_name',
  'express_sn',
  'shipper_id',
  'deliver_name',
  'deliver_mobile',
  'deliver_remark',
  'deliver_img',
  'receiver_province',
  'receiver_city',
  'receiver_district',
  'receiver_address',
] as const

/** How goods are shipped. All filled fields are sent, also those of a `ship_type` that is no longer chosen. */
export interface ShipForm extends Partial<Omit<Logistics, 'order_ship_logistics_id' | 'stock_sn' | 'logistics_type'>> {
  order_id: number
  ship_bill_id?: number
  /** `undefined`: everything that is left leaves the warehouse and is shipped */
  order_ship_id?: number
  ship_type: ShipType
  express_sheet_id?: number
  express_sheet_name?: string
  /** number of parcels, insured value and cash on delivery, as typed */
  quantity?: number | string
  insure_money?: string
  cod_money?: string
}

/** The shipping details for many documents at once. */
export interface BatchShipForm {
  ship_time: string
  ship_type: '1' | '2' | '3'
  express_sheet_id: number | ''
  express_sheet_title: string
  express_name: string
  company_sn: string
  express_sn: string
  is_subscribe: 0 | 1 | '0' | '1'
  shipper_id: number | ''
  shipper_name: string
  deliver_remark: string
  deliver_img: string[]
}

/** A line of goods that leave the warehouse. The lines are sent as JSON text in `item_info`. */
export interface SentOut extends BatchFields {
  order_item_id: number
  /** in base units; '' instead of 0 */
  unit_total: Quantity | ''
  /** in the line's unit */
  total: Quantity
}

/** Defaults for fields that servers may leave out of a shipment, whether of an order or of a shipping bill. */
export const blankShipment = {
  order_ship_list: [{ ...blankLine, item_cover: [] }],
  order_ship_logistics: [{ deliver_img: [] }],
} satisfies Defaults<Shipment>

interface OrderId {
  order_id: number
}

/** Without `warehouse_id`, it returns the remaining lines of all warehouses. */
export const noStockList = get('/order/noStockList')<OrderId & { warehouse_id?: number | '' }, WaitingLine[]>([blankLine])
export const output = post('/order/stock')<OrderId & { warehouse_id: number | ''; item_info: string }, null>()
export const shipList = get('/order/shipList')<OrderId, Shipment[]>([blankShipment])
export const deliverShip = post('/order/ship')<ShipForm, null>()
export const orderComplete = post('/order/complete')<OrderId & { order_ship_id: number; ship_bill_id?: number; image?: string }, null>()
export const invalidOrderShip = post('/order/invalidOrderShip')<Shipment, null>()
export const getOrderShipLogistics = get('/order/getOrderShipLogistics')<
  { order_ship_logistics_id: number },
  Pick<Logistics, (typeof CORRECTED)[number]>
>({
  deliver_img: [],
})
export const editOrderShipLogistics = post('/order/editOrderShipLogistics')<Partial<Logistics> & { ship_type: ShipType }, null>()

/** Changes the remark of an order. The app does this on the pages of its shipping bills, which show it, too. */
export const editOrderRemark = post('/order/editRemark')<OrderId & { receiver_remark: string }, null>()

// ——— many orders at once ———

export const batchStock = post('/order/batchStock')<{ warehouse_id: number; order_id: number[] }, null>()
export const batchShip = post('/order/batchShip')<BatchShipForm & { order_id: number[] }, null>()
export const orderCompletes = post('/order/orderCompletes')<{ order_ids: number[] }, null>()

// ——— who delivers ———

export interface Shipper {
  shipper_id: number
  name: string
  mobile: string
  is_default: 0 | 1
}

export interface Carrier {
  express_title: string
  company_sn: string
}

/** A template for waybills of one carrier. */
export interface WaybillTemplate {
  express_sheet_id: number
  title: string
  company: string
  company_sn: string
  /** 1 = allows cash on delivery (`is_cod`) or insurance (`is_insure`) */
  is_cod: 0 | 1
  is_insure: 0 | 1
}

export const shipperList = get('/shipper/index')<{}, Shipper[]>([{ shipper_id: 0 }])
export const expressList = get('/express/index')<{}, Carrier[]>()
export const expressSheetList = get('/expressSheet/list')<Paging, WaybillTemplate[]>()

// ——— tracking ———

export interface Parcel extends Pick<Logistics, 'stock_sn' | 'company_sn' | 'express_sn' | 'express_name' | 'is_subscribe'> {
  order_ship_logistics_id: number
  created: string
}

/** A delivery trip of the shop's own staff. */
export interface DeliveryTask {
  delivery_task_id: number
  created: string
  manage_name: string
  manage_mobile: string
  /** 1 and 2 = under way */
  delivery_status: number
  /** 1 = its position is known */
  track_status: number
}

export interface DeliveryPlace {
  latitude: number | string
  longitude: number | string
  car_number: string
  manage_name: string
  manage_mobile: string
}

export interface ParcelTrace extends Pick<Receiver, 'receiver_province' | 'receiver_city' | 'receiver_district' | 'receiver_address'> {
  logo: string
  express_company: string
  express_sn: string
  /** the newest first */
  traces: { Remark: string; AcceptStation: string; AcceptTime: string }[]
}

type ParcelKey = Pick<Logistics, 'stock_sn' | 'company_sn' | 'express_sn'>

export const logisticsList = get('/order/logisticsList')<
  { order_sn: string },
  { order_info: { order_sn: string }; order_ship_list: Parcel[]; delivery_task_list: DeliveryTask[] }
>({ order_ship_list: [], delivery_task_list: [] })
export const logisticsInfo = readByPost('/express/trace')<ParcelKey, ParcelTrace>({ traces: [] })
export const deliveryTaskInfo = get('/order/deliveryTask')<{ delivery_task_id: number }, DeliveryPlace>()

// ——— pick-up points ———

/** An order that its customer hasn't picked up yet. */
export interface PickupOrder {
  order_id: number
  order_sn: string
  created: string
  total_payed: Money
  consignee_name: string
  consignee_mobile: string
  carry_name: string
}

export interface PickupShipment {
  order_ship_id: number
  stock_sn: string
  created: string
  /** -1 = not picked up yet */
  is_complete: 1 | -1
  order_ship_list: (UnitNames & {
    order_item_id: number
    item_cover: string[]
    item_title: string
    sku_sn: string
    sku_name: string
    unit_name: string
    /** in the line's unit or its auxiliary unit */
    unit_number: Quantity
  })[]
}

export const verificationCenter = get('/order/verificationCenter')<
  Paging & { carry_code?: string; search?: string; start_time?: string; end_time?: string },
  PickupOrder[]
>()
export const batchVerification = post('/order/batchVerification')<{ order_ids: number[] }, null>()
export const getOrderVerificationList = get('/order/getOrderVerificationList')<
  OrderId,
  { consignee_name: string; consignee_mobile: string; organiser_name: string; order_ship_list: PickupShipment[] }
>({ order_ship_list: [{ order_ship_list: [{ item_cover: [] }] }] })
/** A single shipment is sent as its id, all shipments of an order as records with their ids. */
export const batchVerificationByOrderShipId = post('/order/batchVerificationByOrderShipId')<
  { order_ship_ids: (number | { order_ship_id: number })[] },
  null
>()

// ——— statistics ———

export interface ShipStatsQuery extends Paging {
  search?: string
  start?: string
  end?: string
  split_type?: number | ''
  split_value?: number | ''
  time?: ''
}

export interface ShipFigures {
  unit_total: Quantity
  return_total: Quantity
  ship_total: Quantity
  un_ship_total: Quantity
}

export interface ShippedGoods extends ShipFigures {
  item_sku_id: number
  item_title: string
  item_sn: string
  sku_name: string
  unit_name: string
  total_fee: Money
}

export interface ShippedLineStats extends ShipFigures {
  wholesaler_name: string
  ship_bill_sn: string
  order_sn: string
  created: string
  ship_date: string
}

export const statsSummary = get('/shipBill/statsSummary')<ShipStatsQuery, ShipFigures & { total_fee: Money }>()
export const statsList = get('/shipBill/statsList')<ShipStatsQuery, Rows<ShippedGoods>>()
export const statsDetail = get('/shipBill/statsDetail')<ShipStatsQuery & { item_sku_id: number }, Rows<ShippedLineStats>>()
