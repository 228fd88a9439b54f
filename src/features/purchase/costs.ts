import { add, compare, divide, isZero, money, multiply, roundMoney, subtract, sum, type Money, type Quantity } from '@/common/money'

/** An additional cost of a delivery, like freight. */
export interface Cost {
  /** how it is shared among the lines: 1 = by amount, 2 = by quantity */
  allocation_type: 1 | 2
  /** as the user typed it; negative for a discount */
  allocation_fee: Money | string
  /** 1 = settled within the shop, 2 = settled with the supplier of the goods */
  settlement_type: 1 | 2
  remark: string
}

interface Costed {
  count: Quantity
  fee: Money
}

/**
 * Returns the subtotals of the lines including additional costs, exact to the cent. The costs are added one after the other, each
 * on top of the subtotals before it, and shared among the lines that have a quantity. The most expensive line takes the rounding
 * difference. A discount never makes a subtotal negative: the other lines take the rest of it.
 */
export function withCosts(lines: Costed[], costs: Cost[]): Money[] {
  const fees = lines.map((line) => line.fee)
  const sharing = lines
    .flatMap((line, index) => (compare(line.count, 0) > 0 ? index : []))
    .sort((a, b) => compare(lines[a].fee, lines[b].fee))

  for (const { allocation_type, allocation_fee } of costs) {
    let remaining = money(allocation_fee)
    const addToLine = (index: number, share: Money) => {
      const part = compare(add(fees[index], share), 0) < 0 ? multiply(fees[index], -1) : share
      fees[index] = add(fees[index], part)
      remaining = subtract(remaining, part)
    }
    // If all subtotals are 0, the cost can only be shared by quantity.
    const isByAmount = allocation_type === 1 && !isZero(sum(sharing, (index) => fees[index]))
    const weights = lines.map((line, index) => Number(isByAmount ? fees[index] : line.count))
    const base = sum(sharing, (index) => money(weights[index]))
    const shares = weights.map((weight) => roundMoney(divide(multiply(money(allocation_fee), weight), Number(base))))
    for (const index of sharing) addToLine(index, shares[index])
    for (const index of sharing.toReversed()) if (!isZero(remaining)) addToLine(index, remaining)
  }
  return fees
}
