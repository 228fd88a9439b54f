import { add, compare, divide, isZero, multiply, plain, quantity, roundTo, subtract, type Quantity } from '@/common/money'
import { AUXILIARY_UNIT } from '@/common/units'

/** A line of an order whose goods are weighed or counted out. */
export interface SortingLine {
  order_item_id: number
  order_id: number
  order_sn: string
  created: string
  item_id: number
  item_sku_id: number
  item_title: string
  /** "无" = none */
  item_sku_name: string
  wholesaler_name: string
  wholesaler_sn: string
  wholesaler_remark_sn: string
  carry_name: string
  /** 1 = base unit, 2 and 3 = assist units, 4 = auxiliary unit */
  type_unit: number
  /** 2 = the goods also have an auxiliary unit */
  unit_type: number
  unit_name: string
  assist1_unit_name?: string
  assist2_unit_name?: string
  assist_unit_name?: string
  /** number of base units in one auxiliary unit */
  assist_bsoperation?: Quantity
  /** ordered quantity, in base units and in the line's unit */
  sort_total: Quantity
  original_total: Quantity
  /** current quantity, in the line's unit and in base units */
  total: Quantity
  unit_total: Quantity
  /** base units in a kilogram */
  kg_convert?: Quantity
  /** 1 = sorted */
  is_sort: number
  /** 1 = its label is printed */
  sort_print_status: number
  sorter_name: string
  barcode: string
  remark: string
  item_type1?: string
  item_type2?: string
  item_type3?: string
  item_type4?: string
  item_type5?: string
  item_type6?: string
}

/** How far a sorted quantity may differ from the ordered one. */
export interface Threshold {
  /** in percent; 0 = no limit */
  fresh_sorting_threshold?: number | string
  /** 1 = quantities beyond the threshold are refused; otherwise the user is asked */
  fresh_sorting_threshold_status?: number
  /** 1 = lines may be sorted in several portions */
  fresh_many_sorting?: number
}

/** What is sorted of a line at once: a number of packages, each with its quantity in base units (`each`) and in the line's unit (`own`). */
export interface Portion {
  each: Quantity
  own: Quantity
  packages: number
}

export const isSorted = ({ is_sort }: Pick<SortingLine, 'is_sort'>) => is_sort === 1

/** Returns whether the goods are weighed. Others are counted, and the scale is ignored. */
export const goesOnScale = ({ unit_name, kg_convert }: Pick<SortingLine, 'unit_name' | 'kg_convert'>) =>
  /[斤克两吨]|kg|^g$/i.test(unit_name) || !(isZero(kg_convert) || compare(kg_convert, 1) === 0)

/** Converts a reading of the scale from kilograms into the line's base unit. */
export const weighed = (weight: Quantity, { kg_convert }: Pick<SortingLine, 'kg_convert'>): Quantity =>
  roundTo(multiply(weight, isZero(kg_convert) ? 1 : kg_convert), 2)

const perAssist = ({ assist_bsoperation }: Pick<SortingLine, 'assist_bsoperation'>) =>
  quantity(isZero(assist_bsoperation) ? 1 : assist_bsoperation)
/** Converts base units into the auxiliary unit, and back. */
export const inAssist = (total: Quantity, line: Pick<SortingLine, 'assist_bsoperation'>) => roundTo(divide(total, perAssist(line)), 2)
export const fromAssist = (total: Quantity, line: Pick<SortingLine, 'assist_bsoperation'>) => roundTo(multiply(total, perAssist(line)), 2)

/** Converts base units into the unit that the line was ordered in. */
export function inOrderedUnit(total: Quantity, line: SortingLine): Quantity {
  if (line.type_unit === AUXILIARY_UNIT) return inAssist(total, line)
  return line.type_unit === 1 || isZero(line.sort_total) ? total : roundTo(divide(multiply(total, line.original_total), line.sort_total), 2)
}

/** Returns the smallest and the largest quantity within the threshold. `undefined`: the shop has set no threshold. */
export function boundsOf(
  { sort_total }: Pick<SortingLine, 'sort_total'>,
  { fresh_sorting_threshold }: Threshold,
): [least: Quantity, most: Quantity] | undefined {
  const share = divide(quantity(fresh_sorting_threshold), 100)
  if (isZero(share)) return
  const tolerance = multiply(sort_total, share)
  return [subtract(sort_total, tolerance), add(quantity(sort_total), tolerance)]
}

/** Returns 1 above the bounds, -1 below them and 0 within them. */
export function compareWithBounds(total: Quantity, bounds: ReturnType<typeof boundsOf>): -1 | 0 | 1 {
  if (!bounds) return 0
  return compare(total, bounds[1]) > 0 ? 1 : compare(total, bounds[0]) < 0 ? -1 : 0
}

/** "10斤(1箱=20斤)" */
export function orderedText(line: SortingLine, equals = '='): string {
  const { type_unit, sort_total, unit_name, original_total } = line
  const ordered = `${plain(sort_total)}${unit_name}`
  if (type_unit === AUXILIARY_UNIT) return `${ordered}(1${line.assist_unit_name}${equals}${plain(perAssist(line))}${unit_name})`
  const own = [line.assist1_unit_name, line.assist2_unit_name][type_unit - 2]
  return own ? `${ordered}(${plain(original_total)}${own})` : ordered
}
