import { compare, divide, isZero, quantity, roundTo, type Money, type Quantity } from './money'

/** How goods are counted: in one unit, in up to three, or in an auxiliary unit with the price per base unit. */
export const UnitType = { single: -1, several: 1, auxiliary: 2 } as const
export type UnitType = (typeof UnitType)[keyof typeof UnitType]

/** The `type_unit` of the auxiliary unit: boxes and the like, whose content may vary in weight. 1 = base unit, 2 and 3 = assist units. */
export const AUXILIARY_UNIT = 4

/** A unit that goods can be entered in. The auxiliary unit is among them on stock documents and purchases, but never on orders. */
export interface GoodsUnit {
  unit_id?: number | string
  /** 1 base unit, 2 first assist unit, 3 second assist unit, 4 auxiliary unit */
  type_unit: number
  name: string
  /** base units in one of this unit */
  bsoperation: Quantity
  price?: Money
}

/** What goods and document lines say about their units. `type_unit` is the one chosen, 4 being the auxiliary unit. */
export interface InUnits {
  type_unit?: number
  unit_info?: GoodsUnit[]
  assist1_bsoperation?: Quantity
  assist2_bsoperation?: Quantity
  assist_bsoperation?: Quantity
}

export interface UnitNames {
  type_unit?: number
  unit_name?: string
  base_unit_name?: string
  assist1_name?: string
  assist1_unit_name?: string
  assist2_name?: string
  assist2_unit_name?: string
  assist_unit_name?: string
}

export interface Barcodes {
  barcode?: string
  unit1_barcode?: string
  unit2_barcode?: string
}

export interface OrderMultiples {
  type_unit?: number
  total_multiple?: Quantity
  unit1_total_multiple?: Quantity
  unit2_total_multiple?: Quantity
}

/** Returns the unit with this `type_unit`. Some servers leave out `type_unit`, but send the units in its order, the base unit first. */
export const unitAt = ({ unit_info }: Pick<InUnits, 'unit_info'>, type: number) =>
  unit_info?.find((unit) => unit.type_unit === type) ?? (unit_info?.some((unit) => unit.type_unit) ? undefined : unit_info?.[type - 1])

/** Returns the number of base units in a unit, or 1 if the server doesn't say. */
export const sizeOf = (unit?: Pick<GoodsUnit, 'bsoperation'>) => quantity(isZero(unit?.bsoperation) ? 1 : unit?.bsoperation)

/** Returns the number of base units in the line's chosen unit. */
export function baseUnits(line: InUnits) {
  const type = line.type_unit || 1
  const own = [line.assist1_bsoperation, line.assist2_bsoperation, line.assist_bsoperation][type - 2]
  return isZero(own) ? sizeOf(unitAt(line, type)) : quantity(own)
}

/** Converts a quantity from base units to the chosen unit, with the decimals that the shop allows. Above 0, it never becomes 0. */
export function inChosenUnit(line: InUnits, unitTotal: Quantity, decimals: number): Quantity {
  const total = roundTo(divide(unitTotal, baseUnits(line)), decimals)
  return isZero(total) && compare(unitTotal, 0) > 0 ? divide(quantity(1), 10 ** decimals) : total
}

/** The chosen unit is ordered in multiples of this; 0 and 1 mean any quantity. */
export function orderMultiple(goods: OrderMultiples) {
  const { total_multiple, unit1_total_multiple, unit2_total_multiple } = goods
  return quantity([total_multiple, unit1_total_multiple, unit2_total_multiple, total_multiple][(goods.type_unit || 1) - 1])
}

/** The unit that a line is entered in. Some servers name the only unit of goods in `assist_unit_name`. */
export function chosenUnitName(line: UnitNames & Pick<InUnits, 'unit_info'>) {
  const type = line.type_unit || 1
  const own = [
    line.unit_name || line.base_unit_name,
    line.assist1_unit_name || line.assist1_name,
    line.assist2_unit_name || line.assist2_name,
    line.assist_unit_name,
  ][type - 1]
  return own || unitAt(line, type)?.name || line.unit_name || line.assist_unit_name || ''
}

/** The unit that a line is priced and printed in. Kinds: 1 order, 2 shipping bill, 3 purchase, 4 transfer. */
export function pricedUnitName(line: UnitNames & Pick<InUnits, 'unit_info'>, kind: number) {
  const assistNames = {
    1: [line.assist1_name, line.assist2_name],
    2: [line.assist1_name, line.assist2_name],
    3: [line.assist1_unit_name, line.assist2_unit_name],
    4: [line.assist1_unit_name, line.assist2_unit_name],
  }[kind]
  const type = line.type_unit ?? 1
  return assistNames?.[type - 2] || (type > 1 && unitAt(line, type)?.name) || line.unit_name || ''
}

/** Returns the barcodes of the units in the order of `type_unit`. The auxiliary unit has none. */
export const barcodesOf = ({ barcode, unit1_barcode, unit2_barcode }: Barcodes) => [barcode, unit1_barcode, unit2_barcode]

/** Returns the barcode of the line's unit, or that of the goods if the unit has none. */
export const lineBarcode = (line: Barcodes & { type_unit?: number }) => barcodesOf(line)[(line.type_unit || 1) - 1] || line.barcode

/** The quantity that a line's price applies to. */
export const pricedQuantity = (line: { type_unit?: number; total?: Quantity; unit_total?: Quantity }) =>
  line.type_unit === AUXILIARY_UNIT ? line.unit_total : line.total
