import { lineArithmetic } from '@/common/lineArithmetic'
import { isZero, multiply, plain, roundMoney, type Money, type Quantity } from '@/common/money'
import {
  AUXILIARY_UNIT,
  UnitType,
  baseUnits,
  chosenUnitName,
  sizeOf,
  type Barcodes,
  type GoodsUnit,
  type InUnits,
  type UnitNames,
} from '@/common/units'
import { confirm } from '@/kit/dialog'

/** Goods with a shelf life come in batches. A new batch has no id yet. */
export interface BatchFields {
  inventory_batch_id?: number
  stock_batch_sn?: string
  production_time?: string
  maturity_time?: string
  /** days */
  shelf_life?: number
}

/** The fields that the goods lines of all documents share. */
export interface DocumentLine extends InUnits, UnitNames, Barcodes, BatchFields {
  /** '' for a line without a specification */
  item_sku_id?: number | ''
  item_id?: number
  item_title: string
  thumb?: string
  images?: string[]
  item_cover?: string | string[]
  sku_sn?: string
  /** "无" without specifications */
  sku_name?: string
  unit_id?: number | string
  /** 2 = counted in an auxiliary unit and priced by the base unit */
  unit_type?: number
  total: Quantity
  unit_total?: Quantity
  /** what the warehouse has, in base units */
  stock?: Quantity
  /** Stock counts only: the book quantity at the time of counting isn't known yet. */
  awaitsBooks?: boolean
  price?: Money
  /** The price is for the chosen unit, also for boxes of weighed goods. Customers pay by weight for these. */
  isPricedByUnit?: boolean
  total_fee?: Money
  remark?: string
  /** values of the shop's own fields */
  field_list?: object
  /** 2 = marked as out of stock in a split order */
  mark_status?: number
  return_total?: Quantity
  is_gift?: number
  is_bargain?: number
}

/** Printed before the names of gifts. */
export const GIFT = '赠 '

/** Returns the name of a goods' specification, or '' for "无", which the server sends for goods without specifications. */
export const specification = ({ sku_name }: Pick<DocumentLine, 'sku_name'>) => (sku_name === '无' ? '' : sku_name)

/** Whether a line counts boxes that are priced by weight. */
export const isWeighed = (line: Pick<DocumentLine, 'type_unit' | 'assist_unit_name' | 'isPricedByUnit'>) =>
  line.type_unit === AUXILIARY_UNIT && Boolean(line.assist_unit_name) && !line.isPricedByUnit

/** Whether the quantity in base units (the weight) is entered as well as the count. */
export const hasWeight = (line: DocumentLine) => (line.unit_type === UnitType.auxiliary && !line.isPricedByUnit) || isWeighed(line)

const baseTotal = (line: DocumentLine) =>
  isZero(line.unit_total) ? multiply(line.total, baseUnits({ ...line, type_unit: AUXILIARY_UNIT })) : line.unit_total

/** "10袋", or for goods in an auxiliary unit "24.6kg(2箱)" */
export const quantityText = (line: DocumentLine) =>
  hasWeight(line)
    ? `${plain(baseTotal(line))}${line.unit_name ?? ''}(${plain(line.total)}${line.assist_unit_name ?? ''})`
    : `${plain(isZero(line.total) ? line.unit_total : line.total)}${chosenUnitName(line)}`

/** Returns the line's own subtotal, or calculates it if there is none. Gifts cost nothing. */
export const subtotalOf = (line: DocumentLine) =>
  isZero(line.total_fee) && line.is_gift !== 1
    ? lineArithmetic<DocumentLine>().subtotal({ ...line, unit_total: line.isPricedByUnit ? line.total : baseTotal(line) })
    : line.total_fee

/** Adds the subtotal if the server didn't send one. */
export const withSubtotal = <L extends DocumentLine>(line: L): L =>
  (line.total_fee ?? '') === '' ? { ...line, total_fee: subtotalOf(line) } : line

export type LastPrices = Partial<Record<'last_purchase_price' | 'unit1_last_purchase_price' | 'unit2_last_purchase_price', Money>>

/** Returns what the shop last paid for a unit. For boxes of weighed goods the server only gives the price of a base unit. */
export function lastPriceOf(goods: LastPrices, unit?: Pick<GoodsUnit, 'type_unit' | 'bsoperation'>): Money | undefined {
  const { last_purchase_price: last, unit1_last_purchase_price: unit1, unit2_last_purchase_price: unit2 } = goods
  return unit?.type_unit === AUXILIARY_UNIT ? roundMoney(multiply(last, sizeOf(unit))) : [last, unit1, unit2][(unit?.type_unit ?? 1) - 1]
}

export const confirmDelete = () => confirm({ title: '提示', message: '确定删除该商品?' })

/** Asks whether to save lines whose subtotal isn't price × quantity. */
export const confirmSubtotals = (lines: DocumentLine[]) =>
  confirm({
    title: '提示',
    message: [
      '以下商品，商品数量*单价≠小计金额，是否仍需要提交？',
      ...lines.map((line) => `${line.item_title}\n规格：${line.sku_name ?? ''} 单位：${chosenUnitName(line)}`),
    ].join('\n\n'),
  })

/** The server gives pictures as a list, or as one text with commas. */
export const pictureOf = ({ item_cover, thumb, images }: Pick<DocumentLine, 'item_cover' | 'thumb' | 'images'>) =>
  [item_cover].flat()[0]?.split(',')[0] || thumb || images?.[0]

/** Returns everything that the user can change in the lines as text, to detect changes. */
export const contentOf = (lines: Iterable<DocumentLine>): string =>
  JSON.stringify(
    Array.from(lines, (line) => [
      line.item_sku_id,
      line.type_unit,
      line.is_bargain,
      ...[line.total, hasWeight(line) ? line.unit_total : undefined, line.price, line.total_fee].map(plain),
      ...[line.remark, line.inventory_batch_id, line.stock_batch_sn, line.production_time, line.maturity_time].map((value) => value || ''),
      Object.entries(line.field_list ?? {}),
    ]),
  )
