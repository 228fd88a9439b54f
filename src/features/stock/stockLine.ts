import { documentLines } from '@/common/lines'
import { isZero, multiply, quantity, type Money, type Quantity } from '@/common/money'
import { pick } from '@/common/pick'
import { AUXILIARY_UNIT, sizeOf, type GoodsUnit } from '@/common/units'
import type { BatchFields, DocumentLine } from '@/features/document/lines/line'

/** Goods on a document of the warehouse. */
export interface StockLine extends DocumentLine {
  item_id: number
  item_sku_id: number
  /** of a base unit */
  cost_price: Money
  /** key of a stored line, and its quantity in base units, or for goods in the auxiliary unit in that one */
  stock_item_id?: number
  stock_total?: Quantity
  stock_safe?: Quantity
  /** on its way to the warehouse */
  transit_number: Quantity
  /** what was paid for one unit last, in each of its units */
  last_purchase_price?: Money
  unit1_last_purchase_price?: Money
  unit2_last_purchase_price?: Money
}

/** A specification as a supplier or a warehouse offers it. */
export type StockGoods = Omit<StockLine, 'total' | 'price'> & { unit_info: GoodsUnit[]; stock: Quantity }

/** Found goods as a line to fill in, in their first unit. */
export function offerOf({ unit_info, ...goods }: StockGoods): StockLine {
  const [unit] = unit_info
  const { type_unit, unit_id, name } = unit
  return { ...goods, unit_info, type_unit, unit_id, unit_name: name, total: quantity(0), price: multiply(goods.cost_price, sizeOf(unit)) }
}

/** A unit costs what its base units do, also a box of goods that customers buy by weight. */
export const atCost = documentLines<StockLine>({}, (line, unit) => multiply(line.cost_price, sizeOf(unit)), {
  counted: (line) => line.total,
})

export const shownLine = <L extends StockLine>(line: L): L =>
  line.type_unit === AUXILIARY_UNIT && !isZero(line.stock_total) ? { ...line, total: line.stock_total } : line

const BATCH = [
  'inventory_batch_id',
  'stock_batch_sn',
  'production_time',
  'maturity_time',
  'shelf_life',
] as const satisfies (keyof BatchFields)[]
const SENT = ['stock_item_id', 'item_id', 'item_sku_id', 'type_unit', 'unit_id', 'total', 'price', 'total_fee', ...BATCH] as const

export type SentLine = Pick<StockLine, (typeof SENT)[number]>
export const sentLine = (line: StockLine): SentLine => pick(SENT, line)
