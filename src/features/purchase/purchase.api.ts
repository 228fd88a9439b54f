import type { Money, Quantity } from '@/common/money'
import type { SentLine, StockLine } from '@/features/stock/stockLine'
import { get, post, type Paging, type Rows } from '@/kit/request'

/** Goods ordered from a supplier. */
export interface Purchase {
  purchase_id: number
  purchase_sn: string
  /** -1 cancelled, 1 waits for approval, 2 waits for its goods, 3 has some of them, 4 has all */
  status: -1 | 1 | 2 | 3 | 4
  /** -1 cancelled, 1 nothing paid, 2 a part, 3 all */
  pay_status: -1 | 1 | 2 | 3
  supplier_id: number
  supplier_name: string
  buyer_id: number
  buyer_name: string
  warehouse_id: number | ''
  warehouse_name: string
  created: string
  /** when it is to be delivered */
  accounting_date: string
  total_fee: Money
  payable_price: Money
  unpaid_price: Money
  remark: string
}

export interface PurchaseLine extends StockLine {
  /** missing on a new line */
  purchase_item_id?: number
  last_purchase_price?: Money
  unit1_last_purchase_price?: Money
  unit2_last_purchase_price?: Money
}

/** A line with what has come of it. */
export interface ArrivingLine extends PurchaseLine {
  ruku_total: Quantity
  wait_total: Quantity
}

export interface PurchaseHead {
  buyer_id: number | ''
  supplier_id: number | ''
  warehouse_id: number | ''
  accounting_date: string
  remark: string
}

export type SentPurchaseLine = SentLine & Pick<PurchaseLine, 'purchase_item_id' | 'is_gift'>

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
  },
  Rows<Purchase>
>()
export const purchaseInfo = get('/purchase/purchaseShow')<
  { purchase_sn: string },
  { purchase: Purchase; purchase_item: PurchaseLine[]; purchase_log: { created: string; true_name: string; content: string }[] }
>()
export const purchaseStockInfo = get('/purchase/purchaseInfo')<{ purchase_sn: string }, { purchase: Purchase; purchase_item: ArrivingLine[] }>()
export const purchaseCreate = post('/purchase/purchaseCreate')<{ basic: PurchaseHead & { total_money: Money }; image: string[]; item_info: SentPurchaseLine[] }, null>()
/** Replaces the lines of one that waits for approval. */
export const purchaseEdit = post('/purchase/purchaseEdit')<{ purchase_sn: string; item_info: SentPurchaseLine[] }, null>()
export const purchaseEditRemark = post('/purchase/purchaseEditRemark')<{ purchase_sn: string; remark: string }, null>()
/** `status` "2" approves, "1" takes that back. */
export const purchaseExamine = post('/purchase/purchaseExamine')<{ purchase_sn: string; status: '1' | '2' }, null>()
export const purchaseCancel = post('/purchase/purchaseCancel')<{ purchase_sn: string }, null>()
export const purchaseDelete = post('/purchase/purchaseDelete')<{ purchase_sn: string }, null>()
/** `status` 3: more is to come; 4: that was all. */
export const purchaseStockItem = post('/purchase/stockItem')<
  {
    purchase_sn: string
    warehouse_id: number | ''
    status: 3 | 4
    item_info: Pick<ArrivingLine, 'purchase_item_id' | 'price' | 'wait_total' | 'total_fee' | 'stock_batch_sn' | 'inventory_batch_id' | 'production_time' | 'maturity_time'>[]
  },
  null
>()
/** All that is still to come of it. */
export const purchaseBatchStock = post('/purchase/batchStock')<{ purchase_id: number[] }, null>()
