import { compare } from '@/common/money'
import { matchPrices, type OrderLine, type PricedLines, type Reduction } from '../order'

/** What to do with an order's prices once the current ones are known. Special prices are always updated. */
export type PriceRule =
  /** Update all prices: staff can't set them, or they are for another customer. */
  | 'updateAll'
  /** Keep the prices: the goods were picked just now. */
  | 'keep'
  /** Update all prices that aren't agreed. After that, all are agreed. */
  | 'updateAndAgree'
  /** Keep the prices. After that, all are agreed. */
  | 'keepAndAgree'
  /** Let the user choose between `updateAndAgree` and `keepAndAgree`. */
  | 'ask'

export function priceRule(order: {
  /** The shop lets staff set prices in the app. */
  canSetPrices: boolean
  hasNewCustomer: boolean
  isTakenUp: boolean
  /** what the user has chosen when repeating an order: 1 = keep its prices, 0 = don't */
  keepPrice?: number | string
}): PriceRule {
  if (!order.canSetPrices || order.hasNewCustomer) return 'updateAll'
  if (!order.isTakenUp) return 'keep'
  const choice = String(order.keepPrice)
  return choice === '1' ? 'keepAndAgree' : choice === '0' ? 'updateAndAgree' : 'ask'
}

export const isSpecial = (line: OrderLine) => line.is_bargain === 1
/** The price is neither special nor agreed. */
export const hasOpenPrice = (line: OrderLine) => !isSpecial(line) && !line.isAgreed

/** Whether any price differs from the current one without being agreed. */
export function isOutdated(goods: OrderLine[], currentPrices: PricedLines): boolean {
  const { kept, priced } = matchPrices(goods, currentPrices)
  return kept.some((line, index) => hasOpenPrice(line) && compare(line.price, priced[index].price) !== 0)
}

/** The lines' `isAgreed` after a rule has been applied. The other rules don't change it. */
const isAgreedBy: Partial<Record<PriceRule, boolean>> = { updateAll: false, updateAndAgree: true, keepAndAgree: true }

/** Applies the rule to the goods. `unavailable`: goods that the server no longer offers. */
export function applyPriceRule(
  goods: OrderLine[],
  currentPrices: PricedLines,
  rule: PriceRule,
): { arr: OrderLine[]; reduction?: Reduction; unavailable: OrderLine[] } {
  const { kept, priced, unavailable } = matchPrices(goods, currentPrices)
  const takesCurrentPrice = (line: OrderLine) =>
    rule === 'updateAll' || isSpecial(line) || (rule === 'updateAndAgree' && hasOpenPrice(line))
  return {
    arr: kept.map((line, index) => ({ ...(takesCurrentPrice(line) ? priced[index] : line), isAgreed: isAgreedBy[rule] ?? line.isAgreed })),
    reduction: kept.every(takesCurrentPrice) ? currentPrices.reduction_info : undefined,
    unavailable,
  }
}
