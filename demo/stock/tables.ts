import type { Replenishment } from '@/features/stock/replenish.api'
import type { CountedLine, StockCount } from '@/features/stock/stock.api'
import type { Transfer } from '@/features/stock/transfer.api'
import type { enteredLines } from '../ledger/stock'

export interface StockTables {
  transfers: StoredTransfer[]
  replenishments: StoredReplenishment[]
  counts: StoredCount[]
}

type Line = ReturnType<typeof enteredLines>[number]
/** Names are looked up when a record is sent. */
type Named = `${string}_name`

export interface StoredTransfer extends Omit<Transfer, Named> {
  lines: (Line & { transfer_item_id: number; /** what arrived, as it was entered */ arrived?: Line['total'] })[]
}

export interface StoredCount extends Omit<StockCount, Named | 'num'> {
  buyer_id: number
  lines: Pick<CountedLine, 'check_inventory_item_id' | 'item_sku_id' | 'inventory_batch_id' | 'before_total' | 'total'>[]
}

export interface StoredReplenishment extends Omit<Replenishment, Named> {
  operator_id: number
  /** made from the safety levels */
  isAutomatic: boolean
  lines: Line[]
}
