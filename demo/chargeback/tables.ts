import type { Quantity } from '@/common/money'
import type { ReturnOrder } from '@/features/chargeback/chargeback.api'
import type { enteredLines } from '../ledger/stock'

export interface ReturnTables {
  returns: StoredReturn[]
}

/** What is stored of a return. Names, amounts and the status of payment and stock are computed when a return is sent. */
export interface StoredReturn extends Pick<
  ReturnOrder,
  | 'return_order_id'
  | 'return_order_sn'
  | 'type'
  | 'return_order_type'
  | 'status'
  | 'wholesaler_id'
  | 'order_id'
  | 'created'
  | 'accounting_date'
  | 'create_manage_id'
  | 'create_manage_name'
  | 'remark'
  | 'remark_image'
  | 'return_order_remark_id'
  | 'shiped'
  | 'express_name'
  | 'express_sn'
> {
  lines: StoredReturnLine[]
}

export interface StoredReturnLine extends Pick<ReturnType<typeof enteredLines>[number], 'item_sku_id' | 'total' | 'entered'> {
  return_order_item_id: number
  /** the order's line that it returns */
  order_item_id?: number
  remark?: string
  /** base units that are back in stock */
  stocked: Quantity
}
