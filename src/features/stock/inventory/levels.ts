import { compare, divide, plain, quantity, roundTo, toNumber, yuan, type Money, type Quantity } from '@/common/money'
import { roundNumber } from '@/common/numbers'
import type { SkuStock } from '../stock.api'

/** Compares a stock quantity with the limits of its goods. `isFine`: it is within them. */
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

/** Formats the total of a list. From a million on it is given in units of ten thousand: 1234567.89 is "123.46万". */
export function inTenThousands(total: Money | Quantity, unit = ''): string {
  const text = plain(total)
  const [whole] = text.split('.')
  return whole.length < 7 ? text + unit : `${toNumber(divide(quantity(whole), 10_000)).toFixed(2)}万${unit}`
}

/** Formats the value of a row: "37.50", above a million "250万". */
export function shortMoney(value: Money): string {
  if (!toNumber(value)) return '0'
  return compare(value, 1_000_000) > 0 ? `${roundNumber(toNumber(divide(value, 10_000)))}万` : yuan(roundTo(value, 2))
}

/** Formats the days until a batch expires: "15天". After that `expired` is put in front: "已过期3天". */
export function validity(days: number | null | undefined, expired: string): { text: string; isExpired: boolean } {
  if (days == null) return { text: '--', isExpired: false }
  return days < 0 ? { text: `${expired}${-days}天`, isExpired: true } : { text: `${days}天`, isExpired: false }
}
