import { expect, test } from 'vitest'
import { money, quantity } from '@/common/money'
import { audit } from '../audit'
import { seed } from '../seed'
import { balance, charge, pay, statement, unpaidOf, voidBill } from './money'
import { hold, move, moveNow, movesOf, plan, stockIn } from './stock'

const world = seed()
const shop = world.shops[0]
const entry = { world, shop, staff: shop.staff[0], now: '2026-12-31 10:00:00' }
const row = shop.stock.find((other) => Number(other.stock) > 50)!
const { warehouse_id, item_sku_id } = row
const other = shop.warehouses.find((place) => place.warehouse_id !== warehouse_id)!.warehouse_id

test('goods that come in wait, then change stock and cost; a transfer moves both', () => {
  Object.assign(row, { price: money(10) })
  const before = Number(row.stock)
  const doc = plan(entry, 'in', { why: 'purchase', warehouse_id, lines: [{ item_sku_id, total: quantity(before), price: money(20) }] })
  expect([Number(row.stock), audit(shop)]).toEqual([before, []])
  move(entry, doc)
  expect([Number(row.stock), row.price]).toEqual([before * 2, 15])
  const source = { kind: 'transfer', id: 1 } as const
  const there = Number(stockIn(entry, other, item_sku_id).stock)
  moveNow(entry, 'out', [{ warehouse_id, item_sku_id, total: quantity(5) }], { why: 'transfer', source })
  moveNow(entry, 'in', [{ warehouse_id: other, item_sku_id, total: quantity(4) }], { why: 'transfer', source })
  expect([Number(row.stock), Number(stockIn(entry, other, item_sku_id).stock) - there]).toEqual([before * 2 - 5, 4])
  expect(movesOf(shop, item_sku_id).slice(0, 2).map(({ way, intype, stock_sn }) => [way, intype, stock_sn.slice(0, 2)])).toEqual([['in', 4, 'RK'], ['out', 2, 'CK']])
  hold(entry, source, [{ warehouse_id, item_sku_id, total: quantity(3) }])
  hold(entry, source)
  expect(audit(shop)).toEqual([])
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
