import type { Money, Quantity } from '@/common/money'
import type { DocumentLine } from '@/features/document/lines/line'

/** A document as the server returns it for printing. It can have any fields; templates name those that they show. */
export interface PrintRecord {
  /** decimals of its quantities */
  item_num_accuracy?: number
  item_info: PrintLine[]
  [field: string]: unknown
}

export interface PrintLine extends Omit<DocumentLine, 'field_list'> {
  /** quantity in base units */
  unit_total?: Quantity
  /** the same in stock documents, but for lines in the auxiliary unit the quantity in that unit */
  stock_total?: Quantity
  total_fee?: Money
  /** before discounts */
  original_price?: Money
  /** as first ordered */
  original_total?: Quantity
  original_unit_total?: Quantity
  original_type_unit?: number
  total_weight?: Quantity
  [field: string]: unknown
}
