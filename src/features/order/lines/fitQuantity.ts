import { compare, divide, isZero, multiply, quantity, toNumber, type Quantity } from '@/common/money'
import { baseUnits, orderMultiple, type InUnits, type OrderMultiples } from '@/common/units'

interface OrderRules extends InUnits, OrderMultiples {
  /** the quantity held before the change */
  total?: Quantity
  /** minimum order quantity, in base units */
  quantity?: Quantity
  /** number of specifications */
  sku_count?: number
  /** -1 = single unit, 1 = several units, 2 = auxiliary unit */
  unit_type?: number
}

/** Rounds a new quantity to the goods' minimum and order multiple: up if the user has raised it, down if they have lowered it. */
export function fitQuantity(value: Quantity, goods: OrderRules): Quantity {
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
