import { blankLine } from '@/features/goods/blank.api'
import type { Money, Quantity } from '@/common/money'
import type { DocumentLine } from '@/features/document/lines/line'
import type { OrderShare } from '@/features/order/order.api'
import { get, post, type Paging, type Rows } from '@/kit/request'

/** Below 0 a return is deleted or void. `review`, `sending`, `underWay`: it waits for its review, for dispatch, for arrival. */
export const ReturnStatus = { deleted: -20, void: -10, review: 10, sending: 20, underWay: 30, received: 40, completed: 50 } as const
export type ReturnStatus = (typeof ReturnStatus)[keyof typeof ReturnStatus]

/** Whether the goods come back into stock, or only money goes back. */
export const ReturnOrderType = { withGoods: 1, moneyOnly: 2 } as const
export type ReturnOrderType = (typeof ReturnOrderType)[keyof typeof ReturnOrderType]

/** What the list shows of a return. */
export interface ReturnRow {
  return_order_id: number
  return_order_sn: string
  /** 1 = without an order, 2 = of goods from an order */
  type: 1 | 2
  return_order_type: ReturnOrderType
  status: ReturnStatus
  /** 1 = not refunded, 2 = refunded, 3 = partly refunded, 4 = nothing to refund */
  pay_status: 1 | 2 | 3 | 4
  /** 1 = goods not in stock yet, 2 = partly in stock, 3 = all in stock, 4 = no goods to put into stock */
  ruku_status: 1 | 2 | 3 | 4
  wholesaler_id: number
  /** the customer's name and mobile number */
  name: string
  mobile: string
  order_id: number | ''
  order_sn: string
  total_fee: Money
  return_item_count: number
  created: string
}

/** The full record of a stored return. */
export interface ReturnOrder extends ReturnRow {
  /** amount of the order that the goods come from */
  order_money: Money
  accounting_date: string
  create_manage_id: number
  create_manage_name: string
  /** the customer's salesman */
  manage_name: string
  remark: string
  remark_image: string[]
  return_order_remark_id: number | ''
  /** reason for the return, once it has been reviewed */
  deliver_remark: string
  /** "0000-00-00 00:00:00" until the goods are sent */
  shiped: string
  express_name: string
  express_sn: string
}

export interface ReturnLine extends DocumentLine {
  return_order_item_id?: number
  /** the order line whose goods are returned */
  order_item_id?: number
  item_id: number
  item_sku_id: number
  purchase_price?: Money
  /** what can still be returned, or put into stock */
  residue_total?: Quantity
  /** The line before the user changed it. As long as the price is the same, another quantity costs its share of this `total_fee`. */
  proposed?: Pick<ReturnLine, 'total' | 'unit_total' | 'price' | 'total_fee'>
}

export interface Reason {
  return_order_remark_id: number
  remark: string
}

/** An order whose goods can be returned. */
export interface ReturnableOrder {
  order_id: number
  order_sn: string
  all_total_fee: Money
  order_item: unknown[]
  created: string
  create_manage_id: number
  create_manage_name: string
  /** 1 = unpaid, 2 = partly paid, 3 = paid, 4 = nothing to pay */
  finance_status: 1 | 2 | 3 | 4
}

export interface ReturnQuery extends Paging {
  /** 1 = by order time, 2 = by accounting date */
  time_type?: 1 | 2
  start?: string
  end?: string
  time?: ''
  status?: number | ''
  pay_status?: number | ''
  ruku_status?: number | ''
  manage_id?: number | ''
  create_manage_id?: number | ''
  item_key_word?: string
  key_word?: string
}

interface ReturnId {
  return_order_id: number
}

export const returnOrderList = get('/returnOrder/index')<ReturnQuery, Rows<ReturnRow>>()
export const returnOrderInfo = get('/returnOrder/show')<ReturnId, ReturnOrder>({ order_money: '', remark_image: [], shiped: '' })
export const returnOrderItem = get('/returnOrder/returnItemShow')<ReturnId, Rows<ReturnLine>>({ list: [blankLine] })
export const returnOrderRemarkList = get('/returnOrder/returnOrderRemarkList')<{}, Reason[]>()
export const returnOrderShare = get('/returnOrder/returnOrderShare')<ReturnId & { system_type: 1 | 2 }, OrderShare>()

// ——— creating and changing a return ———

type SentLine = Pick<ReturnLine, 'order_item_id' | 'item_sku_id' | 'sku_sn' | 'type_unit' | 'total' | 'unit_total' | 'price' | 'total_fee'>

export interface NewReturn {
  accounting_date: string
  wholesaler_id: number
  order_id: number | ''
  type: 1 | 2
  item_info: (SentLine & Pick<ReturnLine, 'item_id' | 'unit_id'>)[]
  remark: string
  remark_image: string[]
  return_order_remark_id: number | ''
  create_manage_id: number
  create_manage_name: string
}

export const selectOrder = get('/returnOrder/selectOrder')<{ wholesaler_id: number }, { list: ReturnableOrder[] }>()
export const relevanceOrder = get('/returnOrder/relevanceOrder')<{ order_id: number }, { list: ReturnLine[] }>({ list: [blankLine] })
export const returnCreate = post('/returnOrder/returnCreate')<NewReturn, null>()
/** The lines replace the return's goods. */
export const returnEdit = post('/returnOrder/returnEdit')<
  ReturnId & { item_info: (SentLine & Pick<ReturnLine, 'return_order_item_id' | 'remark'>)[] },
  null
>()
export const editReturnOrderRemark = post('/returnOrder/editReturnOrderRemark')<ReturnId & { return_order_remark_id: number }, null>()
export const editReturnOrderAccountingDate = post('/returnOrder/editReturnOrderAccountingDate')<
  ReturnId & { accounting_date: string },
  null
>()
export const editReturnOrderManage = post('/returnOrder/editReturnOrderManage')<ReturnId & { create_manage_id: number }, null>()

// ——— from review to completion ———

export interface ReturnShipment {
  shiped: string
  express_name: string
  express_sn: string
  deliver_remark: string
}

export const returnCheck = post('/returnOrder/returnCheck')<ReturnId, null>()
export const returnRefuse = post('/returnOrder/returnRefuse')<ReturnId, null>()
export const returnBack = post('/returnOrder/returnBack')<ReturnId, null>()
export const returnShip = post('/returnOrder/returnShip')<ReturnId & ReturnShipment, null>()
export const returnConfirm = post('/returnOrder/returnConfirm')<ReturnId, null>()
export const returnComplete = post('/returnOrder/returnComplete')<ReturnId, null>()

// ——— goods into stock ———

export interface ReturnStockIn {
  /** number of the goods-in document */
  stock_sn: string
  /** name of the warehouse */
  name: string
  created: string
  list: ReturnLine[]
}

export interface WaitingReturnLine extends ReturnLine {
  residue_total: Quantity
  /** quantity that is already in stock */
  stock_total: Quantity
}

export const returnRukuItem = get('/returnOrder/returnRukuItem')<ReturnId & { warehouse_id: number | '' }, WaitingReturnLine[]>([blankLine])
export const returnRuku = post('/returnOrder/returnRuku')<
  ReturnId & {
    warehouse_id: number | ''
    item_info: Pick<ReturnLine, 'return_order_item_id' | 'item_sku_id' | 'item_id' | 'sku_sn' | 'type_unit' | 'total' | 'remark'>[]
  },
  null
>()
export const returnRukuLog = get('/returnOrder/returnRukuLog')<ReturnId, { list?: ReturnStockIn[] }>({ list: [{ list: [blankLine] }] })

// ——— refunds ———

export interface Refund {
  price: Money
  created: string
  /** 1 = deposit, 2 = WeChat, 3 = cash, 4 = bank transfer, 5 = JD, 6 = ICBC, 7 = Tencent */
  type: number
  payment_method_name: string
  account_bank: string
  account_name: string
  account_account_name: string
  remark: string
  /** 1 = to be refunded, 2 = refunded, 3 = voided */
  status: 1 | 2 | 3
  manage_name: string
}

export interface ReturnMoney extends ReturnId {
  pay_status: ReturnRow['pay_status']
  /** still to refund */
  un_refund_money: Money
  total_fee: Money
  /** refunded so far */
  refund_money: Money
  /** amount that was set off against the return's order instead of being refunded */
  return_money: Money
  list: Refund[]
}

export interface NewRefund extends ReturnId {
  online_money: string
  advance_money: string
  offline_money: string
  payment_method_id: number | ''
  account_id: number | ''
  /** "yyyy-mm-dd hh:MM:ss", or '' for now */
  refund_date: string
  img: string[]
  remark: string
}

export const returnMoneyLog = get('/returnOrder/returnMoneyLog')<ReturnId & { order_id: '' }, ReturnMoney>({ list: [] })
export const refundMoney = get('/returnOrder/refundMoney')<ReturnId, Record<'online_money' | 'advance_money' | 'offline_money', Money>>()
export const returnRefund = post('/returnOrder/returnRefund')<NewRefund, null>()

// ——— vouchers, notes, log ———

export const returnOrderProof = get('/returnOrder/returnOrderProof')<
  ReturnId,
  { created: string; wholesaler_name: string; img: string[]; content: string }[]
>([])
export const addReturnOrderProof = post('/returnOrder/addReturnOrderProof')<ReturnId & { img: string[]; content: string }, null>()
export const returnInternalLogList = get('/returnOrder/returnInternalLogList')<
  ReturnId,
  { created: string; true_name: string; remark: string }[]
>([])
export const returnInternalLog = post('/returnOrder/returnInternalLog')<ReturnId & { content: string }, null>()
export const returnOrderLogList = get('/returnOrder/returnOrderLogList')<
  ReturnId,
  { list: { created: string; true_name: string; content: string }[] }
>({ list: [] })
