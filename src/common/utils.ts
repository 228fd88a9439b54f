import { compare, divide, isZero, multiply, quantity, toNumber, type Quantity } from './money'
import { baseUnits, orderMultiple, type InUnits, type OrderMultiples } from './units'

export interface QuantityRules extends InUnits, OrderMultiples {
  /** the quantity held before the change */
  total?: Quantity
  /** minimum order quantity, in base units */
  quantity?: Quantity
  /** number of specifications */
  sku_count?: number
  /** -1 single unit, 1 several units, 2 auxiliary unit */
  unit_type?: number
}

/** Fits a new quantity of an order line to the goods' minimum and multiple: up when it was raised, down when lowered. */
export function goodsInterceptors(value: Quantity, goods: QuantityRules): Quantity {
  if (isZero(value)) return value
  const raised = compare(value, goods.total) > 0
  let fitted = value

  if (Number(goods.unit_type) < 0 && Number(goods.sku_count ?? 1) <= 1) {
    const isBase = (goods.type_unit || 1) === 1
    const minimum = quantity(isBase ? goods.quantity : Math.ceil(toNumber(divide(goods.quantity, baseUnits(goods)))))
    if (compare(value, minimum) < 0) fitted = raised ? minimum : quantity(0)
  }

  const multiple = orderMultiple(goods)
  if (isZero(multiple) || compare(multiple, 1) === 0) return fitted
  const times = toNumber(divide(fitted, multiple))
  return multiply(multiple, raised ? Math.ceil(times) : Math.floor(times))
}

/** Rounds in binary, so that 1.005 gives 1. Money is rounded by `roundMoney`. */
export const MathRound = (value: unknown, factor = 100) => Math.round((Number(value) || 0) * factor) / factor

/** Renames keys in place: `{ 'name|supplier_name': 'label' }` turns either into `label`. */
export function finishingData<Renamed>(records: object, names: Record<string, string>) {
  for (const record of [records].flat() as Record<string, unknown>[]) {
    const renamed: Record<string, unknown> = {}
    for (const [key, value] of Object.entries(record)) {
      const target = Object.keys(names).find((sources) => sources.split('|').includes(key))
      if (!target) continue
      renamed[names[target]!] = value
      delete record[key]
    }
    Object.assign(record, renamed)
  }
  return records as Renamed
}

/** Just these keys; one that the source lacks is there without a value. */
export const getArrayToObjData = <T extends object, K extends keyof T>(keys: readonly K[], source: T) =>
  Object.fromEntries(keys.map((key) => [key, source[key]])) as Pick<T, K>

export const sleep = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))

/** Metres along the earth's surface, with one decimal. */
export function calculateDistance(latitude1: number, longitude1: number, latitude2: number, longitude2: number) {
  const radians = (degrees: number) => (degrees * Math.PI) / 180
  const haversine = (degrees: number) => Math.sin(radians(degrees) / 2) ** 2
  const a =
    haversine(latitude2 - latitude1) + Math.cos(radians(latitude1)) * Math.cos(radians(latitude2)) * haversine(longitude2 - longitude1)
  return (2 * 6371000 * Math.asin(Math.sqrt(Math.min(1, a)))).toFixed(1)
}
