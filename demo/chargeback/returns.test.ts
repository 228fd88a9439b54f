import { beforeEach, expect, test } from 'vitest'
import { money, multiply, quantity, roundMoney, subtract, yuan, type Money } from '@/common/money'
import type { NewReturn } from '@/features/chargeback/chargeback.api'
import { audit } from '../audit'
import { voidOrder } from '../order/steps'
import { isSameRef } from '../ledger/documents'
import { balance, pay, setCharge, unpaidOf, voidBill } from '../ledger/money'
import { customerRef, orderRef } from '../order/refs'
import type { StoredLine, StoredOrder } from '../order/tables'
import { seed } from '../seed'
import { supplier } from '../server'
import { localTime, type World } from '../world'
import type { StoredReturn } from './tables'
import {
  createReturn,
  editLines,
  leftToRefund,
  proposeReturn,
  putReturnIn,
  receive,
  refuse,
  returnable,
  returnedMoney,
  returnRef,
  review,
  send,
  sendBack,
  stockState,
} from './returns'

const fresh = seed()
let world: World
let order: StoredOrder
let line: StoredLine
const context = () => ({ world, shop: world.shops[0], staff: world.shops[0].staff[0], now: localTime() })

beforeEach(() => {
  world = structuredClone(fresh)
  const { shop } = context()
  const find = (row: StoredOrder) =>
    row.lines.find((each) => each.is_gift !== 1 && each.type_unit === 1 && Number(returnable(shop, each)) >= 4)
  order = shop.orders.findLast((row) => row.status === 50 && !row.return_order_sn.length && find(row))!
  line = find(order)!
})

const item = (total: number) => ({
  ...line,
  total: quantity(total),
  unit_total: quantity(total),
  total_fee: roundMoney(multiply(line.price, total)),
  unit_id: undefined,
})
const form = (total: number, more: Partial<NewReturn> = {}): NewReturn => ({
  accounting_date: '2026-12-31',
  wholesaler_id: order.wholesaler_id,
  order_id: order.order_id,
  type: 2,
  item_info: [item(total)],
  remark: '',
  remark_image: [],
  return_order_remark_id: '',
  create_manage_id: 1,
  create_manage_name: '',
  ...more,
})
/** Voids all payments of the order. */
function takeBackPayments(): void {
  const bills = context().shop.bills.filter(({ docs, status }) => status === 1 && docs.some((doc) => isSameRef(doc, orderRef(order))))
  for (const bill of bills) voidBill(context(), bill)
}
const shipment = { shiped: '', express_name: '', express_sn: '', deliver_remark: '' }

test('all returns of an order together take back no more goods than were delivered', () => {
  const left = Number(returnable(context().shop, line))
  const first = createReturn(context(), form(left - 1))
  expect(() => createReturn(context(), form(2))).toThrow('最多还可退1')
  // A return that doesn't name the order counts, too, because its lines refer to those of the order.
  expect(() => createReturn(context(), form(2, { order_id: '', type: 1 }))).toThrow('最多还可退1')
  expect(() => editLines(context(), first, [item(left + 1)])).toThrow(`最多还可退${left}`)
  editLines(context(), first, [item(left)])
  expect(order.return_order_sn).toEqual([first.return_order_sn])
  expect(() => voidOrder(context(), order)).toThrow('该订单有退货单')
  refuse(context(), first)
  expect([Number(returnable(context().shop, line)), order.return_order_sn]).toEqual([left, []])
})

test("the returns of an order never refund more than it cost, even if they don't name it", () => {
  order.total_payed = roundMoney(multiply(line.price, 3))
  createReturn(context(), form(2))
  for (const unlinked of [{}, { order_id: '', type: 1 } as const])
    expect(() => createReturn(context(), form(2, unlinked))).toThrow(`剩余可退金额${yuan(line.price)}元`)
  createReturn(context(), form(1))
})

test('returned goods are refunded at their share of what was paid, without freight and discounts', async () => {
  const { shop } = context()
  const other = {
    ...line,
    order_item_id: -1,
    total: quantity(22),
    unit_total: quantity(22),
    out_total: quantity(22),
    total_fee: money(2200),
  }
  Object.assign(line, { total: quantity(3), unit_total: quantity(3), out_total: quantity(3), total_fee: money(1000) })
  Object.assign(order, {
    lines: [line, other],
    total_payed: money(3286),
    ship_money: money(20),
    order_reduction_money: money(30),
    tax_fee: money(96),
  })
  const partner = customerRef(order)
  takeBackPayments()
  setCharge(context(), partner, orderRef(order), order.total_payed)
  pay(context(), partner, [orderRef(order)], {
    discount: money(6),
    parts: [
      { payment_method_id: 5, money: money(2000) },
      { payment_method_id: 3, money: money(1280) },
    ],
  })
  const proposed = () => proposeReturn(shop, order).map(({ fee }) => Number(fee))
  expect(proposed()).toEqual([1018.75, 2241.25])
  const giveBack = (total: number, fee: number) =>
    createReturn(
      context(),
      form(0, { order_id: '', type: 1, item_info: [{ ...item(total), price: money(339.58), total_fee: money(fee) }] }),
    )
  // A third of 1018.75 is rounded down. The rest makes up for the missing fraction of a cent.
  const first = giveBack(1, 339.58)
  expect(proposed()).toEqual([679.17, 2241.25])
  const second = giveBack(2, 679.17)
  expect(proposed()).toEqual([2241.25])

  // What was paid online is refunded online only once, over all returns.
  const third = createReturn(
    context(),
    form(0, { item_info: [{ ...item(22), order_item_id: -1, price: money(101.88), total_fee: money(2241.25) }] }),
  )
  const online = []
  for (const row of [first, second, third]) {
    arrive(row)
    const { online_money, advance_money } = await ask<Record<string, Money>>(
      `/returnOrder/refundMoney?return_order_id=${row.return_order_id}`,
    )
    pay(context(), partner, [returnRef(row)], {
      parts: [
        { payment_method_id: 5, money: online_money },
        { payment_method_id: 1, money: advance_money },
      ],
    })
    online.push(Number(online_money))
  }
  expect(online).toEqual([339.58, 679.17, 981.25])
})

test('an unpaid order has nothing left to collect once all its goods were returned', () => {
  const { shop } = context()
  takeBackPayments()
  Object.assign(order, { lines: [line], total_payed: line.total_fee, ship_money: money(0) })
  setCharge(context(), customerRef(order), orderRef(order), order.total_payed)
  const [{ left, fee }] = proposeReturn(shop, order)
  const states = [1, Number(left) - 1].map((total) => {
    const row = createReturn(
      context(),
      form(total, { item_info: [{ ...item(total), total_fee: total === 1 ? line.price : subtract(fee, line.price) }] }),
    )
    arrive(row)
    return order.finance_status
  })
  expect([states, Number(returnedMoney(shop, order))]).toEqual([[1, 4], Number(order.total_payed)])
})

test("a return can't skip a status, and goes back one status at a time", () => {
  const row = createReturn(context(), form(1))
  expect(() => receive(context(), row)).toThrow('状态已变更')
  review(context(), row)
  send(context(), row, shipment)
  sendBack(context(), row)
  expect(row.status).toBe(20)
  sendBack(context(), row)
  expect(row.status).toBe(10)
})

function arrive(row: StoredReturn) {
  review(context(), row)
  send(context(), row, shipment)
  receive(context(), row)
  return row
}
const received = (total: number) => arrive(createReturn(context(), form(total)))

async function ask<D>(path: string): Promise<D> {
  world.sessions = { mine: context().staff.manage_id }
  const reply = await supplier(() => world).request(`/v3/manageApp${path}`, { headers: { Authorization: 'mine' } })
  return ((await reply.json()) as { data: D }).data
}

test("the refund for a return of a paid order can go to the customer's deposit", () => {
  const { shop } = context()
  const partner = customerRef(order)
  const open = unpaidOf(shop, orderRef(order))
  if (Number(open) > 0) pay(context(), partner, [orderRef(order)], { parts: [{ payment_method_id: 3, money: open }] })
  const row = received(2)
  expect(Number(leftToRefund(shop, row))).toBe(Number(roundMoney(multiply(line.price, 2))))
  const before = Number(balance(shop, { account: 'advance', partner }))
  expect(() =>
    pay(context(), partner, [returnRef(row)], {
      parts: [
        { payment_method_id: 1, money: money(-5) },
        { payment_method_id: 3, money: money(6) },
      ],
    }),
  ).toThrow('金额不正确')
  pay(context(), partner, [returnRef(row)], { parts: [{ payment_method_id: 1, money: leftToRefund(shop, row) }] })
  expect([Number(leftToRefund(shop, row)), Number(balance(shop, { account: 'advance', partner })) - before]).toEqual([
    0,
    expect.closeTo(Number(line.price) * 2, 2),
  ])
  expect(audit(shop)).toEqual([])
})

test('returned goods can be put into stock in parts, but no more than were returned', () => {
  const { shop } = context()
  const row = received(3)
  const part = (total: number) => [
    { return_order_item_id: row.lines[0].return_order_item_id, item_sku_id: line.item_sku_id, type_unit: 1, total: quantity(total) },
  ]
  putReturnIn(context(), row, shop.warehouses[0].warehouse_id, part(2))
  expect(stockState(row)).toBe(2)
  expect(() => putReturnIn(context(), row, shop.warehouses[0].warehouse_id, part(2))).toThrow('最多还可入库1')
  putReturnIn(context(), row, shop.warehouses[0].warehouse_id, part(1))
  expect(stockState(row)).toBe(3)
  expect(audit(shop)).toEqual([])
})

test("a returned gift isn't refunded", async () => {
  const { order_id } = context().shop.orders.findLast(
    (row) => row.status >= 40 && row.lines.some((each) => each.is_gift === 1 && Number(returnable(context().shop, each)) > 0),
  )!
  const { list } = await ask<{ list: { is_gift: number; total_fee: number }[] }>(`/returnOrder/relevanceOrder?order_id=${order_id}`)
  expect(list.filter((each) => each.is_gift === 1).map((each) => Number(each.total_fee))).toContain(0)
  expect(list.filter((each) => Number(each.total_fee) === 0).every((each) => each.is_gift === 1)).toBe(true)
})
