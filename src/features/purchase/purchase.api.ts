import { blankLine } from '@/features/goods/blank.api'
import type { Money, Quantity } from '@/common/money'
import type { SentLine, StockLine } from '@/features/stock/stockLine'
import { get, post, type Paging, type Rows } from '@/kit/request'
import type { Cost } from './costs'

/** A purchase waits for its approval, then for its goods. */
export const PurchaseStatus = { cancelled: -1, review: 1, approved: 2, partlyIn: 3, allIn: 4 } as const
export type PurchaseStatus = (typeof PurchaseStatus)[keyof typeof PurchaseStatus]

interface Ordered {
  purchase_sn: string
  status: PurchaseStatus
  supplier_id: number
  supplier_name: string
}

/** Goods ordered from a supplier. */
export interface Purchase extends Ordered {
  purchase_id: number
  /** -1 cancelled, 1 nothing paid, 2 a part, 3 all */
  pay_status: -1 | 1 | 2 | 3
  buyer_id: number
  /** its buyer */
  true_name: string
  warehouse_id: number | ''
  warehouse_name: string
  created: string
  /** when it is to be delivered */
  accounting_date: string
  total_fee: Money
  remark: string
}

/** What has come of it, and what it costs. */
export interface PurchaseAccount extends Ordered, Pick<Purchase, 'warehouse_id' | 'warehouse_name'> {
  /** It is owed from its approval: what came at its price of that day, the rest as ordered. */
  payable_price: Money
  paid_price: Money
  unpaid_price: Money
  /** what its goods have cost besides: settled within the shop, and with the supplier */
  inner_allocation_fee: Money
  supplier_allocation_fee: Money
  /** its last return, if any */
  purchase_return_sn: string
}

export interface PurchaseRow
  extends
    Ordered,
    Pick<Purchase, 'purchase_id' | 'pay_status' | 'warehouse_name' | 'created' | 'total_fee'>,
    Pick<PurchaseAccount, 'payable_price' | 'unpaid_price'> {
  buyer_name: string
  /** of its last return, if any */
  purchase_return_id: number
}

export interface PurchaseLine extends StockLine {
  /** missing on a new line */
  purchase_item_id?: number
}

/** A line with what has come of it. Its subtotal is that of what has yet to come. */
export interface ArrivingLine extends PurchaseLine {
  ruku_total: Quantity
  wait_total: Quantity
  price: Money
  total_fee: Money
}

/** Goods that came in together. */
export interface Arrival {
  purchase_stock_id: number
  stock_sn: string
  created: string
  warehouse_name: string
  buyer_name: string
  /** at what they cost in stock; `stock_total` counts the line's unit */
  stock_item: Omit<StockLine, 'total'>[]
  total_allocation_fee: Money
  supplier_allocation_fee: Money
}

export interface PurchaseVoucher {
  created: string
  image: string[]
  content: string
}

export interface PurchasePayment {
  price: Money
  payment_date: string
  payment_method_name: string
  account_account_name: string
  payment_sn: string
  manage_name: string
  content: string
}

/** Money for one purchase. Amounts are as they were typed. */
export interface PaymentForm {
  purchase_sn: string
  type?: 1
  /** from the supplier's prepaid account */
  advance_money?: Money | string
  /** A supplier has no rebate account. */
  cash_back_money?: Money | string
  offline_money?: Money | string
  discount_money?: Money | string
  payment_method_id: number | ''
  account_id: number | ''
  account_name?: string
  payment_date: string
  image?: string[]
  examine_remark?: string
}

export interface PurchaseHead {
  buyer_id: number | ''
  supplier_id: number | ''
  warehouse_id: number | ''
  accounting_date: string
  remark: string
}

/** Lines go back as they came, with what was edited. */
export type SentPurchaseLine = SentLine & Partial<PurchaseLine>

export const purchaseList = get('/purchase/index')<
  Paging & {
    /** number or goods */
    order_sn?: string
    /** 1 when it was made, 2 when it is to be delivered */
    time_type?: 1 | 2
    start_time?: string
    end_time?: string
    status?: string
    supplier_id?: number | ''
    warehouse_id?: number | ''
    manage_id?: number | ''
    /** 1 = only those still to be paid, the oldest first */
    can_payment?: 1
  },
  Rows<PurchaseRow>
>()
export const purchaseInfo = get('/purchase/purchaseShow')<
  { purchase_sn: string },
  {
    purchase: Purchase
    purchase_item: PurchaseLine[]
    purchase_voucher: PurchaseVoucher[]
    purchase_log: { created: string; true_name: string; content: string }[]
  }
>({ purchase: {}, purchase_item: [blankLine] })
export const purchaseStockInfo = get('/purchase/purchaseInfo')<
  { purchase_sn: string },
  { purchase: PurchaseAccount; purchase_item: ArrivingLine[]; stock_info: Arrival[] }
>({ purchase: {}, purchase_item: [blankLine], stock_info: [{ stock_item: [blankLine] }] })
export const purchaseCreate = post('/purchase/purchaseCreate')<
  { basic: PurchaseHead & { total_money: Money }; image: string[]; item_info: SentPurchaseLine[] },
  null
>()
/** Replaces the lines of one that waits for approval. Its head goes along as it is; there the day of delivery has another name. */
export const purchaseEdit = post('/purchase/purchaseEdit')<
  {
    purchase_sn: string
    basic: Omit<PurchaseHead, 'accounting_date'> & { delivery_time: string; total_money: Money }
    item_info: SentPurchaseLine[]
  },
  null
>()
export const purchaseWarehouse = post('/purchase/purchaseWarehouse')<{ purchase_sn: string; warehouse_id: number }, null>()
export const editPurchaseAccountingDate = post('/purchase/editPurchaseAccountingDate')<
  { purchase_id: number; accounting_date: string },
  null
>()
export const purchaseEditRemark = post('/purchase/purchaseEditRemark')<{ purchase_sn: string; remark: string }, null>()
/** `status` "2" approves, "1" takes that back. A remark takes the place of the stored one. */
export const purchaseExamine = post('/purchase/purchaseExamine')<{ purchase_sn: string; remark?: string; status: '1' | '2' }, null>()
export const purchaseCancel = post('/purchase/purchaseCancel')<{ purchase_sn: string; remark?: string }, null>()
export const purchaseDelete = post('/purchase/purchaseDelete')<{ purchase_sn: string; remark?: string }, null>()
export const addPurchaseVoucher = post('/purchase/addPurchaseVoucher')<{ purchase_sn: string; image: string[]; content: string }, null>()
/** `status` 3: more is to come; 4: that was all. */
export const purchaseStockItem = post('/purchase/stockItem')<
  {
    purchase_sn: string
    warehouse_id: number | ''
    status: 3 | 4
    /** price and subtotal with all costs, and as the supplier asks them */
    item_info: (Pick<
      ArrivingLine,
      | 'purchase_item_id'
      | 'price'
      | 'wait_total'
      | 'total_fee'
      | 'stock_batch_sn'
      | 'inventory_batch_id'
      | 'production_time'
      | 'maturity_time'
      | 'shelf_life'
    > & {
      original_price: Money
      original_total_fee: Money
    })[]
    fee_allocation: Cost[]
  },
  null
>()
/** All that is still to come of it. */
export const purchaseBatchStock = post('/purchase/batchStock')<{ purchase_id: number[] }, null>()
export const purchaseStockFeeList = get('/purchase/stockFeeList')<{ purchase_stock_id: number }, Cost[]>()

export const purchasePayLogInfo = get('/purchase/purchasePayLogInfo')<{ purchase_sn: string }, { list: PurchasePayment[] }>()
export const purchaseReceivablesAdd = post('/finance/addPayment')<PaymentForm, null>()
