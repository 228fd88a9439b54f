import { expect, test } from 'vitest'
import { money, quantity } from '@/common/money'
import { inTenThousands, levelOf, shortMoney, validity } from './levels'

test.each([
  [0, [100, 0, 5], '低于安全库存'],
  [0, [100, 0, 0], '缺货'],
  [5, [0, 0, 0], '高于上限'],
  [-2, [100, 0, 5], '缺货'],
  [3, [100, 5, 5], '低于下限'],
  [7, [100, 5, 10], '低于安全库存'],
  [20, [100, 5, 10], '正常'],
])('a stock of %i with the limits %j is %s', (figure, limits, text) => {
  const [stock_max, stock_min, stock_safe] = limits.map(quantity)
  expect(levelOf(quantity(figure), { stock_max, stock_min, stock_safe }).text).toBe(text)
})

test('large amounts are shortened, small ones are shown in full', () => {
  expect([999999.99, 1_000_000, 1234567.89].map((total) => inTenThousands(money(total), '元'))).toEqual([
    '999999.99元',
    '100.00万元',
    '123.46万元',
  ])
  expect(inTenThousands(quantity(1_500_000))).toBe('150.00万')
  expect([0, 12.5, 1_000_000, 1_000_000.01, 2_500_000].map((value) => shortMoney(money(value)))).toEqual([
    '0',
    '12.50',
    '1000000.00',
    '100万',
    '250万',
  ])
})

test.each([
  [15, '15天'],
  [0, '0天'],
  [-3, '已过期3天'],
  [undefined, '--'],
])('a batch with %s days left reads %s', (days, text) => expect(validity(days, '已过期').text).toBe(text))
