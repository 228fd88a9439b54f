import { compare, divide, plain, quantity, roundTo, toNumber, yuan, type Money, type Quantity } from '@/common/money'
import { roundNumber } from '@/common/numbers'
import type { SkuStock } from '../stock.api'

/** How a figure stands against the limits of its goods, and whether it is well. */
export function levelOf(
  figure: Quantity,
  { stock_max, stock_min, stock_safe }: Pick<SkuStock, 'stock_max' | 'stock_min' | 'stock_safe'>,
): { text: string; isFine?: boolean } {
  if (compare(figure, stock_max) > 0) return { text: '高于上限' }
  if (compare(figure, 0) > 0 && compare(figure, stock_min) < 0) return { text: '低于下限' }
  if (compare(figure, stock_safe) < 0 && compare(figure, stock_min) >= 0) return { text: '低于安全库存' }
  if (compare(figure, 0) <= 0) return { text: '缺货' }
  return { text: '正常', isFine: true }
}

/** "1234567.89" is 123.46万: from a million on, sums of a whole list count in ten thousands. */
export function inTenThousands(total: Money | Quantity, unit = ''): string {
  const text = plain(total)
  const [whole] = text.split('.')
  return whole.length < 7 ? text + unit : `${toNumber(divide(quantity(whole), 10_000)).toFixed(2)}万${unit}`
}

/** What a row is worth: "37.50", from a million on "250万". */
export function shortMoney(value: Money): string {
  if (!toNumber(value)) return '0'
  return compare(value, 1_000_000) > 0 ? `${roundNumber(toNumber(divide(value, 10_000)))}万` : yuan(roundTo(value, 2))
}

/** How long a batch keeps, with the word for one that doesn't any more. */
export function validity(days: number | null | undefined, expired: string): { text: string; isExpired: boolean } {
  if (days == null) return { text: '--', isExpired: false }
  return days < 0 ? { text: `${expired}${-days}天`, isExpired: true } : { text: `${days}天`, isExpired: false }
}
