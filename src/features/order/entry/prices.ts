import { compare } from '@/common/money'
import { layPrices, type OrderLine, type PricedLines, type Reduction } from '../order'

/** What to do with an order's prices once the current ones are known. Special prices are always updated. */
export type PriceRule =
  /** Update all prices: staff can't set them, or they are for another customer. */
  | 'follow'
  /** Keep the prices: the goods were picked just now. */
  | 'stand'
  /** Update all prices that aren't agreed. After that, all are agreed. */
  | 'renew'
  /** Keep the prices. After that, all are agreed. */
  | 'keep'
  /** Let the user choose between `renew` and `keep`. */
  | 'ask'

export function priceRule(order: {
  /** The shop lets staff set prices in the app. */
  canSetPrices: boolean
  hasNewCustomer: boolean
  isTakenUp: boolean
  /** what the user has chosen when repeating an order: 1 = keep its prices, 0 = don't */
  keepPrice?: number | string
}): PriceRule {
  if (!order.canSetPrices || order.hasNewCustomer) return 'follow'
  if (!order.isTakenUp) return 'stand'
  const said = String(order.keepPrice)
  return said === '1' ? 'keep' : said === '0' ? 'renew' : 'ask'
}

export const isSpecial = (line: OrderLine) => line.is_bargain === 1
/** The price is neither special nor agreed. */
export const hasOpenPrice = (line: OrderLine) => !isSpecial(line) && !line.isAgreed

/** Whether any price differs from the current one without being agreed. */
export function isOutdated(goods: OrderLine[], today: PricedLines): boolean {
  const { kept, priced } = layPrices(goods, today)
  return kept.some((line, index) => hasOpenPrice(line) && compare(line.price, priced[index].price) !== 0)
}

/** The lines' `isAgreed` after a rule has been applied. The other rules don't change it. */
const isAgreedBy: Partial<Record<PriceRule, boolean>> = { follow: false, renew: true, keep: true }

/** Applies the rule to the goods. `gone`: goods that the server no longer offers. */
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
