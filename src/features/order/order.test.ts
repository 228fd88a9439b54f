import { expect, test } from 'vitest'
import { money, quantity } from '@/common/money'
import { lineKey, matchPrices, type OrderLine, type PricedLines } from './order'

const line = (item_sku_id: number | '', more: Partial<OrderLine> = {}): OrderLine => ({
  item_sku_id,
  type_unit: 1,
  item_title: `商品${item_sku_id}`,
  total: quantity(2),
  price: money(5),
  total_fee: money(10),
  ...more,
})
const [a, b] = [line(1), line(2)]
const bargain = line(1, { is_bargain: 1, price: money(3) })

test.each([
  ['itself, with ids as texts', { ...a, type_unit: '1' as never, item_sku_id: '1' as never }, true],
  ['an ordinary line says so or not', line(1, { is_bargain: -1 }), true],
  ['another unit', line(1, { type_unit: 2 }), false],
  ['a special price', bargain, false],
])('comparing an order line with another one: %s', (_, other, same) => expect(lineKey(a) === lineKey(other)).toBe(same))

test('new prices go to the lines that they belong to, and goods without one are returned separately', () => {
  const row = (price: number, is_bargain: 1 | -1, total = 2) => ({
    item_sku_id: 1,
    type_unit: 1,
    is_bargain,
    total: quantity(total),
    price: money(price),
    total_fee: money(price * total),
  })
  const reply = { list: [row(3, 1), row(6, -1), row(6, -1, 7)] } as PricedLines
  const [free, again] = [line(''), line(1, { total: quantity(7) })]

  const { priced, unavailable } = matchPrices([a, bargain, b, again, free], reply)
  expect(priced.map(({ total, price, total_fee }) => [total, price, total_fee])).toEqual([
    [2, 6, 12],
    [2, 3, 6],
    [7, 6, 42],
    [2, 5, 10],
  ])
  expect(unavailable).toEqual([b])
})

test("a special price goes to its line even if the server doesn't mark it as special", () => {
  const row = (price: number) => ({ item_sku_id: 1, type_unit: 1, price: money(price), total_fee: money(price * 2) })
  const { priced, unavailable } = matchPrices([a, bargain], { list: [row(6), row(2)] } as PricedLines)
  expect(priced).toMatchObject([{ price: 6 }, { price: 2, is_bargain: 1 }])
  expect(unavailable).toEqual([])
})

test("remarks and custom fields of a line are kept when the server's prices arrive", () => {
  const typed = { remark: '切片', field_list: { cut: '1' } }
  const row = { ...a, price: money(6), remark: '', field_list: [] }
  expect(matchPrices([{ ...a, ...typed }], { list: [row] } as unknown as PricedLines).priced).toMatchObject([{ price: 6, ...typed }])
})
