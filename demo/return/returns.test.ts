import { beforeEach, expect, test } from 'vitest'
import { money, multiply, quantity, roundMoney, yuan } from '@/common/money'
import type { NewReturn } from '@/features/chargeback/chargeback.api'
import { audit } from '../audit'
import { voidOrder } from '../books'
import { balance, pay, unpaidOf } from '../ledger/money'
import { customerRef, orderRef } from '../order/refs'
import type { StoredLine, StoredOrder } from '../order/tables'
import { seed } from '../seed'
import { supplier } from '../server'
import { localTime, type World } from '../world'
import { createReturn, editLines, leftToRefund, putIn, receive, refuse, returnable, returnRef, review, send, sendBack, stockState } from './returns'

const fresh = seed()
let world: World
let order: StoredOrder
let line: StoredLine
const entry = () => ({ world, shop: world.shops[0], staff: world.shops[0].staff[0], now: localTime() })

beforeEach(() => {
  world = structuredClone(fresh)
  const { shop } = entry()
  const find = (row: StoredOrder) => row.lines.find((each) => each.is_gift !== 1 && each.type_unit === 1 && Number(returnable(shop, each)) >= 4)
  order = shop.orders.findLast((row) => row.status === 50 && !row.return_order_sn.length && find(row))!
  line = find(order)!
})

const item = (total: number) => ({ ...line, total: quantity(total), unit_total: quantity(total), total_fee: roundMoney(multiply(line.price, total)), unit_id: undefined })
const form = (total: number, more: Partial<NewReturn> = {}): NewReturn => ({
  accounting_date: '2026-12-31', wholesaler_id: order.wholesaler_id, order_id: order.order_id, type: 2, item_info: [item(total)],
  remark: '', remark_image: [], return_order_remark_id: '', create_manage_id: 1, create_manage_name: '', ...more,
})
const shipment = { shiped: '', express_name: '', express_sn: '', deliver_remark: '' }

test('goods of an order come back once, however many returns are open', () => {
  const left = Number(returnable(entry().shop, line))
  const first = createReturn(entry(), form(left - 1))
  expect(() => createReturn(entry(), form(2))).toThrow('最多还可退1')
  // Unlinked lines are still the order's.
  expect(() => createReturn(entry(), form(2, { order_id: '', type: 1 }))).toThrow('最多还可退1')
  expect(() => editLines(entry(), first, [item(left + 1)])).toThrow(`最多还可退${left}`)
  editLines(entry(), first, [item(left)])
  expect(order.return_order_sn).toEqual([first.return_order_sn])
  expect(() => voidOrder(entry(), order)).toThrow('该订单有退货单')
  refuse(entry(), first)
  expect([Number(returnable(entry().shop, line)), order.return_order_sn]).toEqual([left, []])
})

test('an order brings back no more money than it has cost', () => {
  order.total_payed = roundMoney(multiply(line.price, 3))
  createReturn(entry(), form(2))
  expect(() => createReturn(entry(), form(2))).toThrow(`剩余可退金额${yuan(line.price)}元`)
  createReturn(entry(), form(1))
})

test('a return goes its way, one step back at a time', () => {
  const row = createReturn(entry(), form(1))
  expect(() => receive(entry(), row)).toThrow('状态已变更')
  review(entry(), row)
  send(entry(), row, shipment)
  sendBack(entry(), row)
  expect(row.status).toBe(20)
  sendBack(entry(), row)
  expect(row.status).toBe(10)
})

function received(total: number) {
  const row = createReturn(entry(), form(total))
  review(entry(), row)
  send(entry(), row, shipment)
  receive(entry(), row)
  return row
}

test('it first pays for what its order leaves open, and only the rest is refunded', () => {
  const { shop } = entry()
  const partner = customerRef(order)
  const open = unpaidOf(shop, orderRef(order))
  if (Number(open) > 0) pay(entry(), partner, [orderRef(order)], { parts: [{ payment_method_id: 3, money: open }] })
  const row = received(2)
  expect(Number(leftToRefund(shop, row))).toBe(Number(roundMoney(multiply(line.price, 2))))
  const before = Number(balance(shop, { account: 'advance', partner }))
  expect(() => pay(entry(), partner, [returnRef(row)], { parts: [{ payment_method_id: 1, money: money(-5) }, { payment_method_id: 3, money: money(6) }] })).toThrow('金额不正确')
  pay(entry(), partner, [returnRef(row)], { parts: [{ payment_method_id: 1, money: leftToRefund(shop, row) }] })
  expect([Number(leftToRefund(shop, row)), Number(balance(shop, { account: 'advance', partner })) - before]).toEqual([0, expect.closeTo(Number(line.price) * 2, 2)])
  expect(audit(shop)).toEqual([])
})

test('its goods come into stock in parts, and no more than came back', () => {
  const { shop } = entry()
  const row = received(3)
  const part = (total: number) => [{ return_order_item_id: row.lines[0].return_order_item_id, item_sku_id: line.item_sku_id, type_unit: 1, total: quantity(total) }]
  putIn(entry(), row, shop.warehouses[0].warehouse_id, part(2))
  expect(stockState(row)).toBe(2)
  expect(() => putIn(entry(), row, shop.warehouses[0].warehouse_id, part(2))).toThrow('最多还可入库1')
  putIn(entry(), row, shop.warehouses[0].warehouse_id, part(1))
  expect(stockState(row)).toBe(3)
  expect(audit(shop)).toEqual([])
})

test('a gift that comes back brings no money', async () => {
  const { shop, staff } = entry()
  world.sessions = { mine: staff.manage_id }
  const { order_id } = shop.orders.findLast((row) => row.status >= 40 && row.lines.some((each) => each.is_gift === 1 && Number(returnable(shop, each)) > 0))!
  const reply = await supplier(() => world).request(`/v3/manageApp/returnOrder/relevanceOrder?order_id=${order_id}`, { headers: { Authorization: 'mine' } })
  const { data } = (await reply.json()) as { data: { list: { is_gift: number; total_fee: number }[] } }
  expect(data.list.filter((each) => each.is_gift === 1).map((each) => Number(each.total_fee))).toContain(0)
  expect(data.list.filter((each) => Number(each.total_fee) === 0).every((each) => each.is_gift === 1)).toBe(true)
})
