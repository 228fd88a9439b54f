import { compare, divide, isZero, multiply, quantity, roundTo, subtract, sum, type Quantity } from '@/common/money'
import { AUXILIARY_UNIT } from '@/common/units'
import type { Shipment, WaitingLine } from './shipping.api'

/**
 * Returns the weight of the rest of a partly delivered line: the line's weight minus what has already been sent.
 * Some servers don't say which lines the shipments contain, or their weights: then it is the rest's share of the line's weight.
 * `undefined`: the weight isn't known, or less than the rest is sent now.
 */
export function remainingWeight(line: WaitingLine, count: Quantity, shipments: Shipment[]): Quantity | undefined {
  const { type_unit, total, unit_total, sum_total, order_item_id } = line
  if (
    type_unit !== AUXILIARY_UNIT ||
    isZero(unit_total) ||
    isZero(sum_total) ||
    isZero(count) ||
    compare(count, subtract(total, sum_total))
  )
    return
  const sent = shipments.filter((row) => !row.is_cancel).flatMap((row) => row.order_ship_list)
  const sentOfLine = sent.filter((row) => row.order_item_id === order_item_id)
  const isKnown = sentOfLine.length > 0 && sent.every((row) => row.order_item_id) && !sentOfLine.some((row) => isZero(row.unit_total))
  if (!isKnown) return roundTo(divide(multiply(quantity(unit_total), count), total), 2)
  const rest = subtract(
    quantity(unit_total),
    sum(sentOfLine, (row) => row.unit_total),
  )
  return compare(rest, 0) > 0 ? rest : undefined
}
