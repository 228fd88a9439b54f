import { expect, test } from 'vitest'
import { money, quantity } from '@/common/money'
import { audit } from '../audit'
import { seed } from '../seed'
import { balance, charge, pay, statement, unpaidOf, voidBill } from './money'
import { arriving, batchesAt, enteredLines, hold, move, moveNow, movesOf, plan, stockAt, undo } from './stock'

const world = seed()
const shop = world.shops[0]
const entry = { world, shop, staff: shop.staff[0], now: '2026-12-31 10:00:00' }
const [main, , east] = shop.warehouses.map((row) => row.warehouse_id)
/** Goods in boxes of `assist1_bsoperation`, with nothing in the main warehouse. */
const goods = shop.goods.find((row) => row.unit_type === 1 && row.sku.length === 1)!
const { item_sku_id } = goods.sku[0]
const at = (warehouse_id: number) => stockAt(shop, { warehouse_id, item_sku_id })
const ours = (warehouse_id: number) => batchesAt(shop, { warehouse_id, item_sku_id }).filter((row) => ['A', 'B'].includes(row.stock_batch_sn))
const batches = (warehouse_id: number) => ours(warehouse_id).map((row) => [row.stock_batch_sn, row.stock])
const receive = (lines: object[], warehouse_id = main) =>
  move(entry, plan(entry, 'in', { why: 'purchase', warehouse_id, lines: enteredLines(shop, lines.map((line) => ({ item_sku_id, ...line }))) }))
const empty = (warehouse_id: number) => {
  const total = at(warehouse_id)?.stock ?? quantity(0)
  if (Number(total)) moveNow(entry, 'out', [{ warehouse_id, item_sku_id, total }], { why: 'damage' })
}

test('a carton bought at its price enters by the piece, and a gift for nothing', () => {
  empty(main)
  goods.assist1_bsoperation = quantity(4)
  receive([{ type_unit: 2, total: 1, price: 108 }])
  expect(at(main)).toMatchObject({ stock: 4, price: 27 })
  receive([{ total: 4, price: 0 }])
  expect(at(main)).toMatchObject({ stock: 8, price: 13.5 })
  expect(movesOf(shop, item_sku_id)[0]).toMatchObject({ way: 'in', intype: 0, total: 4, price: 0 })
  for (const line of [{ total: 0 }, { total: -1 }, { total: 2, type_unit: 4 }, { total: 2, price: 5, total_fee: 11 }, { total: 2, price: -5 }]) {
    expect(() => enteredLines(shop, [{ item_sku_id, ...line } as never]), JSON.stringify(line)).toThrow()
  }
})

test('goods leave by the batch that expires first, arrive elsewhere as the same batches, and go back to them', () => {
  shop.info.exceed_inventory_stockout = 0
  empty(main)
  empty(east)
  receive([{ total: 10, stock_batch_sn: 'B', maturity_time: '2027-03-01' }, { total: 10, stock_batch_sn: 'A', maturity_time: '2027-02-01' }])
  receive([{ total: 5, stock_batch_sn: 'A', maturity_time: '2027-02-01' }])
  const held = [['A', 15], ['B', 10]]
  expect(batches(main)).toEqual(held)

  const [left] = moveNow(entry, 'out', [{ warehouse_id: main, item_sku_id, total: quantity(18) }], { why: 'transfer' })
  move(entry, plan(entry, 'in', { why: 'transfer', warehouse_id: east, lines: arriving(shop, left.lines[0], quantity(17)) }))
  expect([batches(main), batches(east)]).toEqual([[['A', 0], ['B', 7]], [['A', 15], ['B', 2]]])
  undo(entry, left)
  expect([batches(main), at(main)!.stock]).toEqual([held, 25])
  expect(() => undo(entry, left)).toThrow()

  const [, second] = ours(main)
  const take = (total: number, inventory_batch_id?: number) => moveNow(entry, 'out', [{ warehouse_id: main, item_sku_id, total: quantity(total), inventory_batch_id }], { why: 'other' })
  expect(() => take(26)).toThrow(expect.objectContaining({ msg: [expect.objectContaining({ item_title: goods.title, error_msg: `库存不足，仅剩25${goods.unit_name}` })] }))
  expect(() => take(11, second.inventory_batch_id)).toThrow()
  take(8, second.inventory_batch_id)
  expect(batches(main)).toEqual([['A', 15], ['B', 2]])
  expect(audit(shop)).toEqual([])
})

test('goods set aside count until they are freed', () => {
  const order = { kind: 'transfer', id: 1 } as const
  hold(entry, order, [{ warehouse_id: main, item_sku_id, total: quantity(3) }])
  const locked = Number(at(main)!.locked)
  hold(entry, order)
  expect([Number(at(main)!.locked), audit(shop)]).toEqual([locked - 3, []])
})

test('one payment with a discount settles two purchases, and is taken back', () => {
  const partner = { kind: 'supplier', id: shop.suppliers[0].supplier_id } as const
  const [first, second] = [1, 2].map((id) => ({ kind: 'purchase', id }) as const)
  charge(entry, partner, first, money(100))
  charge(entry, partner, second, money(50))
  const bill = pay(entry, partner, [first, second], { money: money(120), discount: money(10), payment_method_id: 4 })
  expect([unpaidOf(shop, first), unpaidOf(shop, second)]).toEqual([0, 20])
  expect(statement(shop, partner, '2026-12-01', '2026-12-31')).toMatchObject({ opening: 0, closing: 20 })
  voidBill(entry, bill)
  expect(balance(shop, { account: 'debt', partner })).toBe(150)
})

test('a return is refunded in part, and more than is due becomes a deposit', () => {
  const partner = { kind: 'customer', id: shop.customers[0].wholesaler_id } as const
  const [back, order] = [{ kind: 'return', id: 1 }, { kind: 'order', id: 1 }] as const
  const deposit = () => Number(balance(shop, { account: 'advance', partner }))
  const before = deposit()
  charge(entry, partner, back, money(-80))
  pay(entry, partner, [back], { money: money(-30), payment_method_id: 3 })
  expect(unpaidOf(shop, back)).toBe(-50)
  charge(entry, partner, order, money(40))
  pay(entry, partner, [order], { money: money(50), payment_method_id: 3 })
  expect([unpaidOf(shop, order), deposit() - before]).toEqual([0, 10])
  expect(audit(shop)).toEqual([])
})
