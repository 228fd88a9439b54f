import { blankLine } from '@/features/goods/blank.api'
import type { Money } from '@/common/money'
import type { DocumentLine } from '@/features/document/lines/line'
import type { OrderStatus, paidTexts, Progress } from '@/features/order/status'
import type { Receiver } from '@/features/order/order'
import type { SplitMark } from '@/features/split/order_split_settings.api'
import type { PrintRecord } from '@/features/print/record'
import { get, post, type Paging, type Rows } from '@/kit/request'
import { blankShipment, type BatchShipForm, type Shipment, type WaitingLine } from './shipping.api'

/** The part of a split order that is delivered together. */
export interface ShipBill
  extends
    SplitMark,
    Pick<Receiver, 'receiver_name' | 'receiver_mobile' | 'receiver_province' | 'receiver_city' | 'receiver_district' | 'receiver_address'> {
  ship_bill_id: number
  ship_bill_sn: string
  order_id: number
  order_sn: string
  wholesaler_name: string
  /** when the order was placed */
  created: string
  /** like the status of orders; -30 = closed, too */
  status: OrderStatus | -30
  stock_status: Progress
  ship_status: Progress
  /** -1 = void, 1 = normal, 2 = has goods marked as out of stock */
  mark_status: -1 | 1 | 2
  /** -1 = receipt of the goods isn't confirmed yet */
  is_complete: 1 | -1
  finance_status: keyof typeof paidTexts
  /** the customer pays: 1 = at once, 2 = in advance, 3 = later */
  pay_status: number
  /** 1 = the customer has asked to return goods */
  return_status: number
  /** 1 = its goods are supplied directly by a supplier with its own login */
  joint_status: number
  manage_name: string
  salesman_name: string
  receiver_remark: string
  unpaid_money: Money
}

export interface ShipBillLine extends Omit<DocumentLine, 'item_cover'> {
  ship_bill_item_id: number
  order_item_id: number
  item_sku_id: number
  item_cover: string[]
}

export interface ShipBillQuery extends Paging {
  /** name of the customer, contact or receiver, or number of the bill or its order */
  key_word?: string
  ship_status?: number | ''
  start?: string
  end?: string
  department_id?: number | number[] | ''
  manage_id?: number | ''
  business_area_id?: number | ''
  area_id?: number | ''
  finance_status?: number | ''
  mark_status?: number | ''
  stock_status?: number | ''
  split_type?: number | ''
  split_value?: number | ''
  order_type?: []
  time?: ''
}

interface BillId {
  ship_bill_id: number
}

export const shipBillList = get('/shipBill/list')<ShipBillQuery, Rows<ShipBill>>({
  list: [{ receiver_name: '', receiver_mobile: '', receiver_city: '', receiver_district: '', receiver_address: '' }],
})
export const shipBillDelete = post('/shipBill/delete')<{ ship_bill_id: number[] }, null>()
export const shipBillInfo = get('/shipBill/info')<BillId, ShipBill>()
export const shipItemList = get('/shipBill/shipItemList')<BillId, ShipBillLine[]>([blankLine])
export const billNoStockList = get('/shipBill/noStockList')<BillId & { warehouse_id?: number | '' }, WaitingLine[]>([blankLine])
export const billStockList = get('/shipBill/stockList')<BillId, Shipment[]>([blankShipment])
export const stockOperation = post('/shipBill/stock')<BillId & { warehouse_id: number | ''; item_info: string }, null>()
/** `status`: 1 = marks a line as out of stock, -1 = removes the mark. */
export const setMarkStatus = post('/shipBill/setMarkStatus')<{ ship_bill_item_id: number; status: 1 | -1 }, null>()
export const reassignList = get('/shipBill/reassignList')<BillId, ShipBillLine[]>([blankLine])
export const shipBillActionLog = get('/shipBill/actionLog')<
  BillId & { type: 1 },
  { true_name: string; created: string; remark: string }[]
>()
export const getShipBillPrintLog = get('/shipBill/printLog')<
  BillId,
  { manage_id: number; manage_name: string; created: string; bill_type: number; type: number }[]
>()

export const shipBillBatchComplete = post('/shipBill/batchComplete')<BillId, null>()
export const shipBillBatchStock = post('/shipBill/batchStock')<{ warehouse_id: number; ship_bill_ids: number[] }, null>()
export const shipBillBatchShip = post('/shipBill/batchShip')<BatchShipForm & BillId, null>()
export const shipBillCloudPrint = get('/shipBill/cloudPrint')<BillId & { printer_id: number[] }, null>()

/** A shipping bill with everything else that is printed. */
export type PrintedBill = PrintRecord & ShipBill & { company_name: string }

export const batchPrintInfo = get('/shipBill/batchPrintInfo')<{ ship_bill_id: number[] }, PrintedBill[]>([{ item_info: [blankLine] }])
export const getPrintInfo = get('/shipBill/printInfo')<BillId, PrintedBill>({ item_info: [blankLine] })
export const shipBillAddPrintLog = post('/shipBill/addPrintLog')<BillId & { type: 2 }, null>()
