import { blankStockLine } from '@/features/goods/blank.api'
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
  /** -1 = cancelled, 1 = unpaid, 2 = partly paid, 3 = paid */
  pay_status: -1 | 1 | 2 | 3
  buyer_id: number
  /** name of the buyer */
  true_name: string
  warehouse_id: number | ''
  warehouse_name: string
  created: string
  /** delivery date */
  accounting_date: string
  /** Some servers store the delivery date separately from the accounting date. */
  delivery_time?: string
  total_fee: Money
  remark: string
}

/** The amounts of a purchase: payable, paid, unpaid, and additional costs. */
export interface PurchaseAccount extends Ordered, Pick<Purchase, 'warehouse_id' | 'warehouse_name'> {
  /** Due from the approval on. Goods that have come in count at the price of their delivery, the others at the ordered price. */
  payable_price: Money
  paid_price: Money
  unpaid_price: Money
  /** additional costs of its goods: settled within the shop, and with the supplier */
  inner_allocation_fee: Money
  supplier_allocation_fee: Money
  /** number of its last return, if any */
  purchase_return_sn: string
}

export interface PurchaseRow
  extends
    Ordered,
    Pick<Purchase, 'purchase_id' | 'pay_status' | 'warehouse_name' | 'created' | 'total_fee'>,
    Pick<PurchaseAccount, 'payable_price' | 'unpaid_price'> {
  buyer_name: string
  /** id of its last return, if any */
  purchase_return_id: number
}

export interface PurchaseLine extends StockLine {
  /** missing on a new line */
  purchase_item_id?: number
}

/** A line with how much has come in (`ruku_total`) and is still to come (`wait_total`). `total_fee` is only for the latter. */
export interface ArrivingLine extends PurchaseLine {
  ruku_total: Quantity
  wait_total: Quantity
  price: Money
  total_fee: Money
}

/** A delivery: goods that came in together. */
export interface Arrival {
  purchase_stock_id: number
  stock_sn: string
  created: string
  warehouse_name: string
  buyer_name: string
  /** priced at their cost in stock; `stock_total` is in the line's unit */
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

/** A payment for one purchase. Amounts are sent as the user typed them. */
export interface PaymentForm {
  purchase_sn: string
  type?: 1
  /** from the supplier's prepaid account */
  advance_money?: Money | string
  /** unused, because suppliers have no rebate account */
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

/** Lines are sent with all fields that the server gave, plus the user's changes. */
export type SentPurchaseLine = SentLine & Partial<PurchaseLine>

export const purchaseList = get('/purchase/index')<
  Paging & {
    /** number of the purchase, or name of goods in it */
    order_sn?: string
    /** `start_time` and `end_time` filter by: 1 = time of creation, 2 = delivery date */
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
>({ purchase: {}, purchase_item: [blankStockLine] })
export const purchaseStockInfo = get('/purchase/purchaseInfo')<
  { purchase_sn: string },
  { purchase: PurchaseAccount; purchase_item: ArrivingLine[]; stock_info: Arrival[] }
>({ purchase: {}, purchase_item: [blankStockLine], stock_info: [{ stock_item: [blankStockLine] }] })
export const purchaseCreate = post('/purchase/purchaseCreate')<
  { basic: PurchaseHead & { total_money: Money }; image: string[]; item_info: SentPurchaseLine[] },
  null
>()
/** Replaces the lines of a purchase that waits for approval. Its head is sent unchanged, with the delivery date as `delivery_time`. */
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
/** `status`: "2" = approve, "1" = withdraw the approval. `remark` replaces the stored one. */
export const purchaseExamine = post('/purchase/purchaseExamine')<{ purchase_sn: string; remark?: string; status: '1' | '2' }, null>()
export const purchaseCancel = post('/purchase/purchaseCancel')<{ purchase_sn: string; remark?: string }, null>()
export const purchaseDelete = post('/purchase/purchaseDelete')<{ purchase_sn: string; remark?: string }, null>()
export const addPurchaseVoucher = post('/purchase/addPurchaseVoucher')<{ purchase_sn: string; image: string[]; content: string }, null>()
/** Puts goods into a warehouse. `status`: 3 = more goods will come, 4 = nothing more will come. */
export const purchaseStockItem = post('/purchase/stockItem')<
  {
    purchase_sn: string
    warehouse_id: number | ''
    status: 3 | 4
    /** `price` and `total_fee` include additional costs, `original_…` don't. */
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
/** Puts in everything that is still to come of these purchases. */
export const purchaseBatchStock = post('/purchase/batchStock')<{ purchase_id: number[] }, null>()
export const purchaseStockFeeList = get('/purchase/stockFeeList')<{ purchase_stock_id: number }, Cost[]>()

export const purchasePayLogInfo = get('/purchase/purchasePayLogInfo')<{ purchase_sn: string }, { list: PurchasePayment[] }>()
export const purchaseReceivablesAdd = post('/finance/addPayment')<PaymentForm, null>()
