import { blankLine } from '@/features/goods/blank.api'
import type { Money, Quantity } from '@/common/money'
import type { DocumentLine } from '@/features/document/lines/line'
import type { OrderMoney } from '@/features/order/order'
import type { editLogList, orderReceipt, receiptVoucher } from '@/features/order/order.api'
import type { collectHistory } from '@/features/order/receipt.api'
import { get, type DataOf, type Paging, type Rows } from '@/kit/request'

/**
 * `waiting`: the store has to confirm the order, `stockOut`: its goods have to leave the warehouse, `shipping`: they have to be
 * shipped, `underWay`: the buyer has to receive them.
 */
export const RetailOrderStatus = { cancelled: -10, waiting: 10, stockOut: 30, shipping: 35, underWay: 40, completed: 50 } as const
export type RetailOrderStatus = (typeof RetailOrderStatus)[keyof typeof RetailOrderStatus]

/** How the buyer gets the goods. */
export const RetailShipType = { pickUp: 1, courier: 2, ownRiders: 3 } as const
export type RetailShipType = (typeof RetailShipType)[keyof typeof RetailShipType]

/** What the list shows of a retail order. */
export interface RetailOrderRow {
  retail_order_id: number
  order_sn: string
  created: string
  /** the buyer's; may be empty */
  name: string
  mobile: string
  retail_store_name: string
  status: RetailOrderStatus
  /** 1 = no goods have left the warehouse yet */
  stock_status: 1 | 2 | 3
  /** 1 = the buyer has asked to cancel the order */
  cancel_status: 1 | -1
  is_abnormal: 1 | -1
  retail_ship_type: RetailShipType
  total_fee: Money
  item_count: number
}

export interface RetailReceiver {
  receiver_name: string
  receiver_mobile: string
  receiver_province: string
  receiver_city: string
  receiver_district: string
  receiver_address: string
}

/** The time window in which the buyer wants to get the goods. Times are "yyyy-mm-dd hh:MM:ss". */
export interface DeliveryWindow {
  /** 1 = booked */
  ship_time_type: 1 | 0
  ship_time_range_start: string
  ship_time_range_end: string
}

export interface RetailOrder extends RetailOrderRow, OrderMoney, RetailReceiver, DeliveryWindow {
  wholesaler_id: number
  accounting_date: string
  store_province_name: string
  store_city_name: string
  store_district_name: string
  store_detail_address: string
  /** 1 = not printed, 2 = printed */
  print_status: 1 | 2
  /** 1 = unpaid, 2 = partly paid, 3 = paid, 4 = nothing to pay */
  finance_status: 1 | 2 | 3 | 4
  /** who collects the goods */
  consignee_name: string
  consignee_mobile: string
  receiver_remark: string
  is_invoice: 1 | 0
  /** -1 = not issued yet */
  invoice_status: -1 | 1
  return_order_sn: string | string[]
  return_order: { return_order_sn: string; retail_return_order_id: number }[]
  return_money: Money
}

export interface RetailLine extends DocumentLine {
  retail_order_item_id: number
}

export interface DeliveryLog {
  content: string
  created: string
  desc?: string
  btn?: { text: string }
}

export interface DeliveryInfo {
  order_info?: RetailReceiver &
    DeliveryWindow & {
      retail_ship_type: RetailShipType
      /**
       * -2 = cancelled, -1 = no delivery could be ordered, 0 = the store has to confirm, 1 = waiting for a courier, 2 = accepted
       * by a courier, 3 = courier at the store, 4 = being delivered, 5 = signed for, 6 = returned to the store
       */
      retail_ship_status: number
      ship_manage_name: string
      ship_manage_mobile: string
    }
  /** the newest first */
  delivery_logs?: DeliveryLog[]
  /** the courier service, its courier, and what the delivery costs the shop */
  call_log?: Partial<{ intra_name: string; total_amount: Money; courier_name: string; courier_mobile: string }>
}

/** Goods that have to leave the warehouse, or have left it with a shipment. */
export interface ShipLine extends DocumentLine {
  retail_order_ship_list_id: number
  unit_number: Quantity
  ship_total: Quantity
  ship_unit_total: Quantity
  stock_total: Quantity
  stock_unit_total: Quantity
}

export interface RetailShipment {
  retail_order_ship_id: number
  stock_sn: string
  warehouse_name: string
  stock_created: string
  /** staff member who took the goods out of stock */
  stock_name: string
  ship_time: string
  order_ship_list: ShipLine[]
}

export interface RetailOrderQuery extends Paging {
  search?: string
  start?: string
  end?: string
  retail_store_id?: number | ''
  status?: number | string
  finance_status?: number | ''
  print_status?: number | ''
  return_order_status?: number | ''
  retail_ship_type?: number | ''
  retail_ship_status?: number | ''
  item_search?: string
}

interface RetailOrderId {
  retail_order_id: number
}

export const retailOrderList = get('/retailOrder/orderList')<RetailOrderQuery, Rows<RetailOrderRow>>()
export const retailOrderShow = get('/retailOrder/orderShow')<RetailOrderId, RetailOrder>({
  return_order_sn: [],
  return_order: [],
  ship_time_range_start: '',
  ship_time_range_end: '',
})
export const retailOrderItems = get('/retailOrder/orderItemShow')<RetailOrderId, RetailLine[]>([blankLine])
export const retailOrderInvoice = get('/retailOrder/invoice')<RetailOrderId, { finances_name?: string } | null>()
export const deliveryInfo = get('/retailOrder/deliveryInfo')<RetailOrderId, DeliveryInfo>({
  order_info: { ship_time_range_start: '', ship_time_range_end: '' },
  delivery_logs: [],
})
export const retailShipList = get('/retailOrder/shipList')<RetailOrderId, RetailShipment[]>([{ order_ship_list: [blankLine] }])
export const retailNoStockList = get('/retailOrder/noStockList')<RetailOrderId, ShipLine[]>([blankLine])
export const getDeliveryRouteMap = get('/retailOrder/getDeliveryRouteMap')<RetailOrderId, { map_url?: string } | null>()

// The logs of retail orders have the same format as those of wholesale orders.
export const retailCollectHistory = get('/retailOrder/payLog')<RetailOrderId, DataOf<typeof collectHistory>>()
export const retailEditLogList = get('/retailOrder/orderEditLog')<RetailOrderId, DataOf<typeof editLogList>>([])
export const retailOrderReceipt = get('/retailOrder/payVoucherLog')<RetailOrderId, DataOf<typeof orderReceipt>>([{ image: [] }])
export const retailReceiptVoucher = get('/retailOrder/receiptVoucher')<RetailOrderId, DataOf<typeof receiptVoucher>>([])
