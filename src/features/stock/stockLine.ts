import { lineArithmetic } from '@/common/lineArithmetic'
import { isZero, multiply, quantity, type Money, type Quantity } from '@/common/money'
import { pick } from '@/common/pick'
import { AUXILIARY_UNIT, sizeOf, type GoodsUnit } from '@/common/units'
import type { BatchFields, DocumentLine } from '@/features/document/lines/line'

/** A line of a stock document. */
export interface StockLine extends DocumentLine {
  item_id: number
  item_sku_id: number
  /** of a base unit */
  cost_price: Money
  /** only in saved lines: their key, and their quantity in base units (for lines in the auxiliary unit: in that unit) */
  stock_item_id?: number
  stock_total?: Quantity
  stock_safe?: Quantity
  /** `stock` without what is reserved for orders */
  stock_sale?: Quantity
  /** on its way to the warehouse */
  transit_number: Quantity
  /** last purchase price of each unit */
  last_purchase_price?: Money
  unit1_last_purchase_price?: Money
  unit2_last_purchase_price?: Money
}

/** A specification in the goods list of a supplier or a warehouse. */
export type StockGoods = Omit<StockLine, 'total' | 'price'> & { unit_info: GoodsUnit[]; stock: Quantity }

/** Creates a line for chosen goods, in their first unit and still without a quantity. */
export function offerOf({ unit_info, ...goods }: StockGoods): StockLine {
  const [unit] = unit_info
  const { type_unit, unit_id, name } = unit
  return { ...goods, unit_info, type_unit, unit_id, unit_name: name, total: quantity(0), price: multiply(goods.cost_price, sizeOf(unit)) }
}

/** Computes lines at cost price. A unit costs as much as the base units in it, even a box of goods that customers buy by weight. */
export const atCost = lineArithmetic<StockLine>({}, (line, unit) => multiply(line.cost_price, sizeOf(unit)), {
  counted: (line) => line.total,
})

export const shownLine = <L extends StockLine>(line: L): L =>
  line.type_unit === AUXILIARY_UNIT && !isZero(line.stock_total) ? { ...line, total: line.stock_total } : line

const BATCH_FIELDS = [
  'inventory_batch_id',
  'stock_batch_sn',
  'production_time',
  'maturity_time',
  'shelf_life',
] as const satisfies (keyof BatchFields)[]
const SENT_FIELDS = [
  'stock_item_id',
  'item_id',
  'item_sku_id',
  'type_unit',
  'unit_id',
  'total',
  'price',
  'total_fee',
  ...BATCH_FIELDS,
] as const

export type SentLine = Pick<StockLine, (typeof SENT_FIELDS)[number]>
export const sentLine = (line: StockLine): SentLine => pick(SENT_FIELDS, line)
