import type { Money, Quantity } from '@/common/money'
import type { Cost } from '@/features/purchase/costs'
import type { Purchase } from '@/features/purchase/purchase.api'
import type { enteredLines } from '../ledger/stock'

export interface PurchaseTables {
  purchases: StoredPurchase[]
}

/** Names and amounts are looked up when a purchase is sent. */
export interface StoredPurchase
  extends Pick<Purchase, 'purchase_id' | 'purchase_sn' | 'status' | 'supplier_id' | 'buyer_id' | 'warehouse_id' | 'created' | 'accounting_date' | 'remark'> {
  lines: (ReturnType<typeof enteredLines>[number] & { purchase_item_id: number; is_gift: number; /** base units that have come */ arrived: Quantity })[]
  /** what has come, each with its goods-in document, what the supplier asks for it, and what it has cost besides */
  arrivals: { stock_id: number; asked: Money; costs: Cost[] }[]
}
