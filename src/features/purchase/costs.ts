import { add, compare, divide, isZero, money, multiply, roundMoney, subtract, sum, type Money, type Quantity } from '@/common/money'

/** What goods have cost besides, like their freight. */
export interface Cost {
  /** shared out by 1 amount, 2 quantity */
  allocation_type: 1 | 2
  /** as it was typed; a supplier may also let something off */
  allocation_fee: Money | string
  /** 1 settled within the shop, 2 with the supplier of the goods */
  settlement_type: 1 | 2
  remark: string
}

interface Costed {
  count: Quantity
  fee: Money
}

/**
 * What lines come to with further costs, to the cent. Each cost is shared out on top of those before it, among the lines
 * that have a quantity. The rest of rounding falls on the dearest line. None falls below 0: then others take more.
 */
export function withCosts(lines: Costed[], costs: Cost[]): Money[] {
  const fees = lines.map((line) => line.fee)
  const sharing = lines
    .flatMap((line, index) => (compare(line.count, 0) > 0 ? index : []))
    .sort((a, b) => compare(lines[a].fee, lines[b].fee))

  for (const { allocation_type, allocation_fee } of costs) {
    let left = money(allocation_fee)
    const take = (index: number, share: Money) => {
      const part = compare(add(fees[index], share), 0) < 0 ? multiply(fees[index], -1) : share
      fees[index] = add(fees[index], part)
      left = subtract(left, part)
    }
    // Where nothing costs anything yet, there are only quantities to go by.
    const isByAmount = allocation_type === 1 && !isZero(sum(sharing, (index) => fees[index]))
    const weights = lines.map((line, index) => Number(isByAmount ? fees[index] : line.count))
    const base = sum(sharing, (index) => money(weights[index]))
    const shares = weights.map((weight) => roundMoney(divide(multiply(money(allocation_fee), weight), Number(base))))
    for (const index of sharing) take(index, shares[index])
    for (const index of sharing.toReversed()) if (!isZero(left)) take(index, left)
  }
  return fees
}
