import { beforeEach, expect, test } from 'vitest'
import { add, compare, money, multiply, quantity, roundMoney, subtract, sum } from '@/common/money'
import { audit } from '../audit'
import { createReturn, receive, returnable, returnRef, review, send } from '../chargeback/returns'
import { changeOrder, createOrder, deleteOrders, voidOrder } from '../order/steps'
import { adjustAccount, pay, post, statement, unpaidOf, voidBill } from '../ledger/money'
import { customerRef, orderRef } from '../order/refs'
import type { StoredOrder } from '../order/tables'
import { seed } from '../seed'
import { supplier } from '../server'
import { localTime, type Shop, type World } from '../world'

const fresh = seed()
let world: World
let shop: Shop
const context = () => ({ world, shop, staff: shop.staff[0], now: localTime() })

beforeEach(() => {
  world = structuredClone(fresh)
  shop = world.shops[0]
  for (const { username, manage_id } of shop.staff) world.sessions[username] = manage_id
})

async function ask(path: string, form: object, token = 'demo') {
  const isRead = !/create|cancel|Income|Cost|Integral$|send/.test(path) || path === '/integral/wholesalerIntegral'
  const query = new URLSearchParams(Object.entries(form).map(([key, value]) => [key, String(value)]))
  const answer = await supplier(() => world).request(`/v3/manageApp${path}${isRead ? `?${query}` : ''}`, {
    method: isRead ? 'GET' : 'POST',
    headers: { authorization: token, 'content-type': 'application/json' },
    body: isRead ? undefined : JSON.stringify(form),
  })
  expect(audit(shop)).toEqual([])
  return (await answer.json()) as { code: number; msg: string; data: any }
}

const bill = (wholesaler_id: number, orders: StoredOrder[], offline_money: unknown, discount_money: unknown = '') =>
  ask('/receipt/createReceiptBill', {
    wholesaler_id,
    payment_method_id: 3,
    account_id: 1,
    offline_money: String(offline_money),
    discount_money: String(discount_money),
    receipts_date: '',
    image: [],
    examine_remark: '',
    order_id: orders.map((order) => order.order_id),
  })
const lastBill = () => shop.bills.at(-1)!
const cancel = () => ask('/receipt/cancelReceiptBill', { receipt_bill_id: lastBill().bill_id, cancel_remark: '重复' })

const openOf = (id: number) =>
  shop.orders.filter((order) => order.wholesaler_id === id && order.status > 0 && compare(order.unpaid_money, 0) > 0)
const customerWith = (orders: number) => shop.customers.find((row) => openOf(row.wholesaler_id).length >= orders)!

test("a customer's debt is the same everywhere, also after a payment, a return and a voided receipt", async () => {
  const backOf = (order: StoredOrder) =>
    order.lines.find((row) => row.is_gift !== 1 && row.type_unit === 1 && Number(returnable(shop, row)) > 1)
  const first = shop.orders.find((row) => row.status >= 40 && compare(row.unpaid_money, 0) > 0 && backOf(row))!
  const { wholesaler_id } = first
  const second = createOrder(
    context(),
    first,
    first.lines.map((line) => ({ ...line, order_item_id: undefined })),
  )
  const period = { start: '2020-01-01', end: '2099-12-31' }
  async function expectOneTruth() {
    const { data: customer } = await ask('/wholesaler/info', { wholesaler_id })
    const { data: statement } = await ask('/receipt/wholesalerBill', { wholesaler_id, ...period })
    expect([customer.closing_balance, customer.use_credit_money]).toEqual([statement.closing_balance, statement.closing_balance])
    expect(add(...[statement.opening_balance, statement.receivable_money_sum].map(money))).toBe(
      add(...[statement.receipt_money_sum, statement.closing_balance].map(money)),
    )

    const times = { time_type: 1, start: '2020-01-01 00:00:00', end: '2099-12-31 23:59:59' }
    const { data: orders } = await ask('/order/index', { ...times, finance_status: 4 })
    const { data: receivables } = await ask('/finance/wholesalerReceivables', { ...times, unpaid: 1 })
    expect(receivables.count_unpaid_money).toBe(sum(orders.list, (row: any) => row.unpaid_money))
    const own = receivables.list.find((row: any) => row.wholesaler_id === wholesaler_id)
    expect(own.total_payed).toBe(add(own.paid_money, own.discount_money, own.return_money, own.unpaid_money))
  }
  await expectOneTruth()
  await bill(wholesaler_id, [second, first], add(first.unpaid_money, money(1)), 2)
  expect([first, second].map((order) => unpaidOf(shop, orderRef(order)))).toEqual([0, subtract(second.total_payed, money(3))])
  await expectOneTruth()

  const line = backOf(first)!
  const item = { ...line, total: quantity(1), unit_total: quantity(1), total_fee: line.price, unit_id: undefined }
  const back = createReturn(context(), {
    accounting_date: '2026-12-31',
    wholesaler_id,
    order_id: first.order_id,
    type: 2,
    item_info: [item],
    remark: '',
    remark_image: [],
    return_order_remark_id: '',
    create_manage_id: 1,
    create_manage_name: '',
  })
  review(context(), back)
  send(context(), back, { shiped: '', express_name: '', express_sn: '', deliver_remark: '' })
  receive(context(), back)
  expect(compare(unpaidOf(shop, returnRef(back)), 0)).toBe(-1)
  await expectOneTruth()
  expect((await cancel()).code).toBe(0)
  expect((await cancel()).msg).toBe('单据已作废')
  await expectOneTruth()
})

test("later changes don't alter the statement of a past month, unless an accounting date is changed", async () => {
  shop.info.exceed_inventory_stockout = 1
  const on = (now: string) => ({ ...context(), now })
  const customer = shop.customers.find((row) => !row.owed_since)!
  const { wholesaler_id } = customer
  const partner = { kind: 'customer', id: wholesaler_id } as const
  const template = shop.orders.find((row) => row.status === 10 && row.lines[0].is_gift !== 1)!
  const place = (accounting_date: string) =>
    createOrder(on('2097-12-20 10:00:00'), { ...template, wholesaler_id, accounting_date }, template.lines)
  const [voided, weighed, unpaid] = [1, 2, 3].map(() => place('2097-12-20'))
  const paid = [voided, weighed, unpaid].map((order) =>
    pay(on('2097-12-20 11:00:00'), partner, [orderRef(order)], { parts: [{ payment_method_id: 3, money: order.total_payed }] }),
  )
  const month = (name: string) => statement(shop, partner, `${name}-01`, `${name}-31`)
  const december = month('2097-12')
  expect([december.list.length, Number(december.closing)]).toEqual([6, 0])

  voidOrder(on('2098-01-02 10:00:00'), voided)
  const weigh = (now: string, share: number) => {
    const [line, ...others] = weighed.lines
    changeOrder(on(now), weighed, { lines: [{ ...line, total_fee: roundMoney(multiply(line.total_fee, share)) }, ...others] }, '分拣')
  }
  weigh('2098-01-02 22:00:00', 0.4)
  weigh('2098-01-03 01:00:00', 2)
  voidBill(on('2098-01-04 10:00:00'), paid[2])
  expect(month('2097-12')).toEqual(december)
  expect(weighed.unpaid_money).toBe(0)
  const { data } = await ask('/finance/wholesalerFinanceInfo', { wholesaler_id })
  expect(data.list.map((row: any) => row.deposit_name)).toEqual(['订单付款', '订单退回', '订单退回'])
  // The order that was weighed twice has only one row for goods and one for money.
  expect(month('2098-01').list.map(({ doc, cause }) => [doc!.id, cause])).toEqual([
    [voided.order_id, 'goods'],
    [voided.order_id, 'money'],
    [weighed.order_id, 'goods'],
    [weighed.order_id, 'money'],
    [unpaid.order_id, 'money'],
  ])
  const { list } = (await ask('/receipt/wholesalerBill', { wholesaler_id, start: '2098-01-01', end: '2098-01-31' })).data
  expect(list.map((row: any) => row.receipt_type_name ?? row.payment_type_name)).toEqual([
    '销售订单',
    '转入预存款',
    '销售订单',
    '转入预存款',
    '单据作废',
  ])
  deleteOrders(context(), [voided])
  const { data: later } = await ask('/receipt/wholesalerBill', { wholesaler_id, start: '2098-01-01', end: '2098-01-31' })
  expect(later.list[0].relation_sn).toBe(voided.order_sn)

  expect(customer.owed_since).toBe('2097-12-20')
  changeOrder(on('2098-01-05 10:00:00'), unpaid, { accounting_date: '2098-01-03' }, '修改记账日期')
  expect([customer.owed_since, Number(month('2097-12').closing)]).toEqual(['2098-01-03', -Number(unpaid.total_payed)])
})

test('a payment without chosen orders settles the oldest debts first, and the rest becomes a deposit', async () => {
  const { wholesaler_id: id } = customerWith(2)
  const customer = () => shop.customers.find((row) => row.wholesaler_id === id)!
  const old = money(100)
  post(context(), [{ partner: { kind: 'customer', id }, account: 'debt', cause: 'opening', amount: old }])
  const orders = openOf(id).sort((a, b) => a.created.localeCompare(b.created))
  const open = () => orders.map((order) => order.unpaid_money)
  const [before, owed, held] = [open(), customer().use_credit_money, customer().advance]
  const remarks = async () => {
    const period = { start: localTime().slice(0, 10), end: localTime().slice(0, 10) }
    const { list } = (await ask('/receipt/wholesalerBill', { wholesaler_id: id, ...period })).data
    return list.filter((row: any) => row.relation_sn === lastBill().bill_sn).map((row: any) => [row.receipt_money, row.remark])
  }

  await bill(id, [], add(old, money(5)), 1)
  expect([open(), subtract(owed, customer().use_credit_money)]).toEqual([
    [subtract(before[0], money(6)), ...before.slice(1)],
    add(old, money(6)),
  ])
  const { data } = await ask('/receipt/receiptBillOrder', { receipt_bill_id: lastBill().bill_id })
  expect(data.list.map((row: any) => [row.order_sn, row.paid_price])).toEqual([
    ['期初欠款', old],
    [orders[0].order_sn, 6],
  ])
  await cancel()
  expect([open(), customer().use_credit_money]).toEqual([before, owed])

  expect((await bill(id, [], 10, add(owed, money(1)))).msg).toBe('现金折扣不能大于欠款')
  await bill(id, [], add(owed, money(120.5)))
  expect([customer().use_credit_money, subtract(customer().advance, held)]).toEqual([0, 120.5])
  expect(await remarks()).toEqual([[owed, '转入预存款120.50元']])
  await bill(id, [], 80)
  expect(await remarks()).toEqual([[0, '转入预存款80.00元']])
  await cancel()
  expect([await remarks(), subtract(customer().advance, held)]).toEqual([[], 120.5])
})

test("a receipt can't exceed what its orders owe, and voiding it also takes back the deposit that it left", async () => {
  const { wholesaler_id: id } = customerWith(1)
  const customer = () => shop.customers.find((row) => row.wholesaler_id === id)!
  const order = createOrder(context(), { ...openOf(id)[0], discount_money: money(0) } as never, openOf(id)[0].lines)
  const { total_payed } = order
  const other = shop.orders.find((row) => row.wholesaler_id !== id)!
  expect((await bill(id, [other], 1)).msg).toBe('只能关联该客户的订单')
  expect((await bill(id, [order, order], add(total_payed, money(0.01)))).msg).toBe('收款金额不能大于待收金额')
  const held = customer().advance
  await bill(id, [order], subtract(total_payed, money(1)), 1)
  voidOrder(context(), order)
  expect(subtract(customer().advance, held)).toBe(subtract(total_payed, money(1)))
  await cancel()
  expect([unpaidOf(shop, orderRef(order)), customer().advance]).toEqual([0, held])
})

test('the receipt totals for one payment method count only what was paid that way', async () => {
  const [order] = shop.orders.filter((row) => row.status > 0 && compare(row.unpaid_money, 60) > 0)
  const sums = async (payment_method_id: number) => {
    const { info } = (await ask('/receipt/receiptBillList', { payment_method_id })).data
    return [info.count_number, info.total_money, info.total_discount_money, info.total_receipt_money]
  }
  const before = await sums(4)
  const parts = [3, 4].map((payment_method_id) => ({ payment_method_id, money: money(payment_method_id * 10) }))
  const made = pay(context(), customerRef(order), [orderRef(order)], { parts, discount: money(5) })
  expect((await sums(4)).map((value, index) => subtract(value, before[index]))).toEqual([1, 40, 5, 45])
  voidBill(context(), made)
  expect(await sums(4)).toEqual(before)
})

test('a prepayment counts as received money once, and not again when it pays an order', async () => {
  const order = shop.orders.find((row) => row.status > 0 && compare(row.unpaid_money, 60) > 0)!
  const sums = async () => (await ask('/receipt/receiptBillList', {})).data.info
  const received = async () => (await ask('/home/indexOverview', {})).data.current_day.order_paid_money.info
  const [before, today] = [await sums(), await received()]
  adjustAccount(context(), customerRef(order), 'advance', money(50), {
    payment_method_id: 3,
    account_id: 1,
    entered: { deposit_id: 1, add_time: localTime(), remark: '', image: [] },
  })
  pay(context(), customerRef(order), [orderRef(order)], { parts: [{ payment_method_id: 1, money: money(50) }] })
  const { total_money, total_receipt_money } = await sums()
  expect([subtract(total_money, before.total_money), subtract(total_receipt_money, before.total_receipt_money)]).toEqual([0, 50])
  expect(subtract(await received(), today)).toBe(50)
})

test("the shop's total points are the points of all listed customers, without deleted ones", async () => {
  Object.assign(shop.customers[0], { is_deleted: true })
  const { list, info } = (await ask('/integral/wholesalerIntegralList', {})).data
  expect(list.map((row: any) => row.wholesaler_id)).not.toContain(shop.customers[0].wholesaler_id)
  expect(sum(list as any[], (row) => row.integral_num)).toBe(info.wholesaler_integral)
})

test("a deduction needs the code sent to this staff member, and can't exceed the balance", async () => {
  const { wholesaler_id, name } = shop.customers.find((row) => compare(row.advance, 100) > 0)!
  const customer = () => shop.customers.find((row) => row.wholesaler_id === wholesaler_id)!
  const held = customer().advance
  const take = (cost_price: unknown, code: string, token = 'demo') =>
    ask(
      '/finance/wholesalerCost',
      {
        wholesaler_id,
        wholesaler_name: name,
        deposit_id: 4,
        finance_type: 1,
        cost_price: String(cost_price),
        cover: [],
        add_time: '2026-12-31 09:05:07',
        remark: '',
        code,
      },
      token,
    )
  expect((await take(1, '')).msg).toBe('短信验证码错误')
  expect((await ask('/common/sendExcelCode', { mobile: '13912345678' })).code).not.toBe(0)
  await ask('/common/sendExcelCode', { mobile: shop.staff[0].mobile })
  const code = world.sms[`check/${shop.staff[0].manage_id}`]
  expect(code).toMatch(/^\d{4}$/)
  expect((await take(1, code, 'multi')).msg).toBe('短信验证码错误')
  expect((await take(add(held, money(0.01)), code)).msg).toBe('扣款金额不能大于账户余额')
  expect((await take(held, code)).code).toBe(0)
  expect((await take(0.01, code)).msg).toBe('短信验证码错误')
  const { data } = await ask('/finance/wholesalerFinanceInfo', { wholesaler_id })
  expect(data.list[0]).toMatchObject({ deposit_name: '后台扣款（客户）', type: 2, cost_price: held, advance_balance: 0 })
})

test('who owes how much is shown only to staff with the right', async () => {
  for (const path of ['/finance/wholesalerReceivables', '/finance/supplierReceivables']) {
    expect((await ask(path, { page: 1, limit: 10 })).code).toBe(0)
    expect(await ask(path, { page: 1, limit: 10 }, 'clerk')).toMatchObject({ code: expect.any(Number), msg: '没有权限' })
  }
})
