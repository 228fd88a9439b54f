import { expect, test } from 'vitest'
import { money, quantity } from '@/common/money'
import type { OrderLine, PricedLines } from '../order'
import { applyPriceRule, isOutdated, priceRule } from './prices'

const own = { canSetPrices: true, hasNewCustomer: false, isTakenUp: true }

test.each([
  ['where the shop sets them', { ...own, canSetPrices: false, keepPrice: 1 }, 'updateAll'],
  ['for a new customer', { ...own, hasNewCustomer: true, keepPrice: '1' }, 'updateAll'],
  ['of goods that were picked just now', { ...own, isTakenUp: false, keepPrice: '0' }, 'keep'],
  ['of an order that is repeated with them', { ...own, keepPrice: '1' }, 'keepAndAgree'],
  ['of an order that is repeated without them', { ...own, keepPrice: 0 }, 'updateAndAgree'],
  ['of a draft, or an order repeated without a word', { ...own, keepPrice: '' }, 'ask'],
] as const)('the rule for updating prices %s', (_, order, rule) => expect(priceRule(order)).toBe(rule))

const line = (item_sku_id: number, price: number, more: Partial<OrderLine> = {}): OrderLine => ({
  item_sku_id,
  type_unit: 1,
  item_title: '',
  total: quantity(1),
  price: money(price),
  total_fee: money(price),
  ...more,
})
const [old, agreed, special, unavailable] = [line(1, 5), line(2, 5, { isAgreed: true }), line(3, 5, { is_bargain: 1 }), line(4, 5)]
const currentPrices = { list: [line(1, 7), line(2, 7), line(3, 7)], reduction_info: {} } as PricedLines

test.each([
  ['updateAll', [7, 7, 7], [false, false]],
  ['keep', [5, 5, 7], [false, true]],
  ['updateAndAgree', [7, 5, 7], [true, true]],
  ['keepAndAgree', [5, 5, 7], [true, true]],
  ['ask', [5, 5, 7], [false, true]],
] as const)('current prices are applied to the lines by the rule "%s"', (rule, prices, areAgreed) => {
  const result = applyPriceRule([old, agreed, special, unavailable], currentPrices, rule)
  expect(result.arr.map(({ price }) => price)).toEqual(prices)
  expect(result.arr.slice(0, 2).map(({ isAgreed }) => isAgreed === true)).toEqual(areAgreed)
  expect(result.unavailable).toEqual([unavailable])
  // The server's reduction only applies to the server's prices.
  expect(Boolean(result.reduction)).toBe(rule === 'updateAll')
})

test('special prices and prices that the user has confirmed never count as outdated', () => {
  expect(isOutdated([agreed, special, unavailable], currentPrices)).toBe(false)
  expect(isOutdated([agreed, old], currentPrices)).toBe(true)
})
