import Big from 'big.js'
import { expect, it, test } from 'vitest'
import { add, compare, divide, isZero, money, multiply, plain, quantity, roundMoney, roundTo, subtract, sum, yuan } from './money'

test.each([
  ['0.1 × 3', multiply(money(0.1), 3), 0.3],
  ['0.1 + 0.2', add(money(0.1), money('0.2')), 0.3],
  ['texts are added, not joined', add(money('9'), money('10')), 19],
  ['0.3 - 0.1', subtract(money(0.3), money(0.1)), 0.2],
  ['1.005 rounds up', roundMoney(money(1.005)), 1.01],
  ['-1.005 rounds away from zero', roundMoney(money(-1.005)), -1.01],
  ['nothing is left of -0.001', roundMoney(money(-0.001)), 0],
  ['2.6 boxes', roundTo(quantity('2.6'), 0), 3],
  ['big amounts', add(money('9007199254740.99'), money(0.01)), 9007199254741],
  ['a third', roundMoney(divide(money(10), quantity(3))), 3.33],
  ['divided by nothing', divide(money(10), undefined), 0],
  ['a long list', sum(Array<string>(1000).fill('0.07'), money), 70],
  ['an empty list', sum([], money), 0],
])('decimal arithmetic: %s', (_, actual, expected) => expect(actual).toBe(expected))

test.each([undefined, null, '', '  ', 'abc', '1,000', '1.2.3', NaN, Infinity, {}, true])("%s isn't a number and counts as 0", (value) => {
  expect(money(value)).toBe(0)
})

test.each([
  ['138', '138.00', '138'],
  ['138.50', '138.50', '138.5'],
  [' 12. ', '12.00', '12'],
  [1.005, '1.01', '1.005'],
  [-0.001, '0.00', '-0.001'],
  ['1234567.895', '1234567.90', '1234567.895'],
  [1e-7, '0.00', '0.0000001'],
  ['', '0.00', '0'],
])('%j is shown as %s, or as %s without fixed decimals', (value, asYuan, asPlain) => {
  expect([yuan(money(value)), plain(money(value))]).toEqual([asYuan, asPlain])
})

test.each(['1,234.50', '1.2万', '无'])('%s from the server is shown unchanged', (text) => {
  const sent = text as unknown as ReturnType<typeof money>
  expect([yuan(sent), plain(sent)]).toEqual([text, text])
})

it('calculates the same with fast integers as with exact decimals', () => {
  const amounts = [
    0,
    -0,
    0.1,
    0.2,
    0.29,
    1.1,
    1.15,
    4.35,
    8.2,
    -19.99,
    33.33,
    1005.05,
    99999.99,
    1234567.89,
    0.125,
    1 / 3,
    1e-7,
    45_035_996_273_704.97,
    9e15,
  ]
  for (const a of amounts.map(money)) {
    for (const b of amounts.map(quantity)) {
      const [x, y] = [String(a), String(b)].map((text) => new Big(text))
      const [first, second] = [a, b as unknown as typeof a]
      expect(
        [add(first, second), subtract(first, second), multiply(a, b), compare(first, second)],
        `${String(a)} and ${String(b)}`,
      ).toEqual([x.plus(y), x.minus(y), x.times(y), x.cmp(y)].map((value) => Number(value) + 0))
    }
  }
})

it('compares texts from the server by value', () => {
  const prices = ['100.00', '9.90', '20'] as unknown as ReturnType<typeof money>[]
  expect(prices.toSorted(compare)).toEqual(['9.90', '20', '100.00'])
  expect(isZero(money('0.00'))).toBe(true)
})

it("doesn't compile if money and quantities are mixed or used with plain operators", () => {
  const price = money(2)
  const other = money(3)
  const total = quantity(3)
  // @ts-expect-error
  add(price, total)
  // @ts-expect-error
  multiply(price, other)
  // @ts-expect-error
  void (price + other)
  // @ts-expect-error
  void (price * 2)
  // @ts-expect-error
  void (price < other)
  // @ts-expect-error
  void `¥${price}`
  // @ts-expect-error
  Math.round(price)
})
