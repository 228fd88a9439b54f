import { beforeEach, expect, test } from 'vitest'
import { money, quantity } from '@/common/money'
import { notice } from '@/kit/toast'
import type { OrderLine } from '@/features/order/order'
import { usePicking } from './picking'

const line = (item_sku_id: number, total = 1, more: Partial<OrderLine> = {}): OrderLine => ({
  item_sku_id,
  type_unit: 1,
  item_title: `商品${item_sku_id}`,
  price: money(5),
  total: quantity(total),
  ...more,
})
const held = (count: number) => Array.from({ length: count }, (_, index) => line(index + 1))

const kind = { edits: {}, keyOf: (row: OrderLine) => `${row.item_sku_id}/${row.type_unit}/${row.is_bargain}` }

beforeEach(() => void (notice.text = ''))

test('a document takes at most 200 lines, and these can still be changed and removed', () => {
  const picking = usePicking(held(199), kind)
  picking.setLine(line(200))
  picking.setLine(line(200, 12))
  expect(picking.isFull.value).toBe(true)
  expect(picking.lineOf(line(200)).total).toBe(12)
  expect(notice.text).toBe('')

  picking.setLine(line(201))
  expect(notice.text).toBe('单次最多选择200个商品!')
  picking.setLine(line(1, 0))
  picking.setLine(line(201))
  expect([picking.has(line(1)), picking.has(line(201))]).toEqual([false, true])
})

test('units and special prices get their own lines, and duplicate lines of a stored order are kept', () => {
  const picking = usePicking([line(1, 2, { order_item_id: 1 }), line(1, 3, { order_item_id: 2 })], kind)
  picking.setLine(line(1, 4, { type_unit: 2 }))
  picking.setLine(line(1, 5, { is_bargain: 1 }))
  picking.setLine(line(1, 0, { is_bargain: 1 }))
  expect([...picking.lines.values()].map(({ total }) => total)).toEqual([2, 3, 4])
})

test('a count made offline keeps its quantity until the book quantity is known, and then follows it', async () => {
  const listed = (stock: number, total = 0) => Object.assign(line(1, total), { stock: quantity(stock) })
  const figures = [async () => Promise.reject(new Error('offline')), async () => quantity(7)]
  const picking = usePicking<OrderLine>([], { edits: { allowsZero: true }, loadBookQuantity: () => figures.shift()!() })
  picking.setLine(listed(10, 9))
  await picking.whenLoaded()
  picking.updateStock([listed(8)])
  expect(picking.lineOf(listed(8))).toMatchObject({ stock: 10, total: 9, awaitsBooks: true })

  picking.setLine(listed(8, 6))
  await picking.whenLoaded()
  expect(picking.lineOf(listed(8))).toMatchObject({ stock: 7, total: 6, awaitsBooks: undefined })
  picking.updateStock([listed(5)])
  expect(picking.lineOf(listed(5))).toMatchObject({ stock: 5, total: 4 })
})
