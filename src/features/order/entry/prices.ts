import { compare } from '@/common/money'
import { layPrices, type OrderLine, type PricedLines, type Reduction } from '../order'

/** What becomes of an order's prices once today's are known. Special prices always follow. */
export type PriceRule =
  /** All follow: the shop sets its prices itself, or they are for another customer. */
  | 'follow'
  /** They stand: the goods were picked just now. */
  | 'stand'
  /** Those that nobody has agreed on follow. All are agreed then. */
  | 'renew'
  /** They stand, and are agreed then. */
  | 'keep'
  /** The user chooses to renew or to keep them. */
  | 'ask'

export function priceRule(order: {
  /** The shop lets prices be set on the phone. */
  canSetPrices: boolean
  hasNewCustomer: boolean
  isTakenUp: boolean
  /** what whoever repeats an order has said of its prices: 1 keep them, 0 don't */
  keepPrice?: number | string
}): PriceRule {
  if (!order.canSetPrices || order.hasNewCustomer) return 'follow'
  if (!order.isTakenUp) return 'stand'
  const said = String(order.keepPrice)
  return said === '1' ? 'keep' : said === '0' ? 'renew' : 'ask'
}

export const isSpecial = (line: OrderLine) => line.is_bargain === 1
/** Nobody has agreed on its price. */
export const hasOpenPrice = (line: OrderLine) => !isSpecial(line) && !line.isAgreed

/** Whether somebody would sell at old prices unawares. */
export function isOutdated(goods: OrderLine[], today: PricedLines): boolean {
  const { kept, priced } = layPrices(goods, today)
  return kept.some((line, index) => hasOpenPrice(line) && compare(line.price, priced[index].price) !== 0)
}

/** Whether prices are agreed on once the rule has been applied; else that stays as it is. */
const isAgreedBy: Partial<Record<PriceRule, boolean>> = { follow: false, renew: true, keep: true }

/** The goods as the rule has them, and those that are no longer on offer. */
export function layToday(
  goods: OrderLine[],
  today: PricedLines,
  rule: PriceRule,
): { arr: OrderLine[]; reduction?: Reduction; gone: OrderLine[] } {
  const { kept, priced, gone } = layPrices(goods, today)
  const follows = (line: OrderLine) => rule === 'follow' || isSpecial(line) || (rule === 'renew' && hasOpenPrice(line))
  return {
    arr: kept.map((line, index) => ({ ...(follows(line) ? priced[index] : line), isAgreed: isAgreedBy[rule] ?? line.isAgreed })),
    reduction: kept.every(follows) ? today.reduction_info : undefined,
    gone,
  }
}
