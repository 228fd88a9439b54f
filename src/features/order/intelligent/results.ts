import { multiply, roundMoney } from '@/common/money'
import { AUXILIARY_UNIT } from '@/common/units'
import { orderLines, type OrderLine } from '../order'
import type { Recognised } from '../recognition.api'

/** A recognised line, with the goods that are chosen for it. */
export interface Result extends Recognised {
  chosen: OrderLine
}

/** Fills in price, unit and subtotal of recognised goods. */
function withPrice(line: OrderLine): OrderLine {
  const priced = { ...line, is_bargain: line.is_bargain || (-1 as const) }
  if (priced.type_unit === AUXILIARY_UNIT)
    return {
      ...priced,
      price: priced.purchase_price!,
      unit_id: priced.assist_unit_id,
      total_fee: roundMoney(multiply(priced.purchase_price, priced.unit_total)),
    }
  const unit = priced.unit_info?.find(({ type_unit }) => type_unit === priced.type_unit)
  if (unit) Object.assign(priced, { price: unit.price, unit_id: unit.unit_id, unit_name: unit.name })
  return { ...priced, total_fee: orderLines.subtotal(priced) }
}

export function resultsOf(rows: Recognised[]): Result[] {
  return rows.flatMap(({ text, list }) => {
    const goods = list.map(withPrice)
    return goods.length ? [{ text, list: goods, chosen: goods[0] }] : []
  })
}

const keyOf = ({ item_sku_id, type_unit }: OrderLine) => `${item_sku_id}-${type_unit}`
export const isRepeated = (line: OrderLine, lines: OrderLine[]) => lines.filter((other) => keyOf(other) === keyOf(line)).length > 1
