import type { Money, Quantity } from '@/common/money'
import type { DocumentLine } from '@/features/document/lines/line'

/** A document as the server gives it for printing. What a template shows of it, it names itself. */
export interface PrintRecord {
  /** decimals of its quantities */
  item_num_accuracy?: number
  item_info: PrintLine[]
  [field: string]: unknown
}

export interface PrintLine extends Omit<DocumentLine, 'field_list'> {
  /** quantity in base units; documents of the warehouse call it by the second name */
  unit_total?: Quantity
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
