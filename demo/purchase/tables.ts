import type { Money, Quantity } from '@/common/money'
import type { Cost } from '@/features/purchase/costs'
import type { Purchase } from '@/features/purchase/purchase.api'
import type { PurchaseReturn } from '@/features/purchase/purchaseReturn.api'
import type { enteredLines } from '../ledger/stock'

export interface PurchaseTables {
  purchases: StoredPurchase[]
  purchaseReturns: StoredPurchaseReturn[]
}

/** Names and amounts are looked up when a purchase is sent. */
export interface StoredPurchase extends Pick<
  Purchase,
  'purchase_id' | 'purchase_sn' | 'status' | 'supplier_id' | 'buyer_id' | 'warehouse_id' | 'created' | 'accounting_date' | 'remark'
> {
  lines: (ReturnType<typeof enteredLines>[number] & {
    purchase_item_id: number
    is_gift: number
    /** base units that have come */ arrived: Quantity
    /** what the supplier asked for them, without costs */ invoiced: Money
    /** where the last of them came in */ lastArrival?: { warehouse_id: number; inventory_batch_id?: number }
  })[]
  /** deliveries, each with its goods-in document, what the supplier asks for it, and its additional costs */
  arrivals: { stock_id: number; invoiced: Money; costs: Cost[] }[]
}

export interface StoredPurchaseReturn extends Omit<PurchaseReturn, 'supplier_name' | 'warehouse_name' | 'total_fee' | 'pay_status'> {
  lines: (ReturnType<typeof enteredLines>[number] & {
    purchase_return_item_id: number
    /** the purchase line that it returns */ purchase_item_id?: number
    is_gift: number
  })[]
}
