import { expect, test } from 'vitest'
import { add, isZero, money, multiply, quantity, subtract, sum, type Money } from '@/common/money'
import { periodRange } from '@/common/periods'
import { encodeQuery } from '@/kit/request'
import * as returns from '../chargeback/returns'
import { amountOf, createReturn, putReturnIn, stockState } from '../chargeback/returns'
import { pay, voidBill } from '../ledger/money'
import { attractOf } from '../market/commissions'
import { createOrder, financeReview, review } from '../order/steps'
import { customerRef, orderRef } from '../order/refs'
import type { StoredOrder } from '../order/tables'
import { seed } from '../seed'
import { supplier } from '../server'
import { putOut, remainingRows, ship } from '../shipping/shipments'
import { localTime } from '../world'
import { periodsOf } from './performance'

const world = seed()
const [shop] = world.shops
const [owner, clerk] = shop.staff
world.sessions = { owner: owner.manage_id, clerk: clerk.manage_id }
const app = supplier(() => world)
const context = () => ({ world, shop, staff: owner, now: localTime() })
async function ask(path: string, query: object = {}, token = 'owner') {
  const reply = await (await app.request(`/v3/manageApp${path}${encodeQuery(query)}`, { headers: { Authorization: token } })).json()
  if (reply.code) throw new Error(`${path}: ${reply.msg}`)
  return reply.data
}
const periodOf = (name: '今日' | '本月' | '近3个月') => {
  const [start, end] = periodRange(name)
  return { start, end, time_type: 1 }
}

test("today's and this month's sales are the same on the first tab, in all reports and in the order list", async () => {
  const { current_day } = await ask('/home/indexOverview')
  const { current_month } = await ask('/home/indexBusiness')
  for (const [period, count, amount] of [
    [periodOf('今日'), current_day.order_count.info, current_day.order_total_fee.info],
    [periodOf('本月'), current_month.order_count, current_month.order_total_fee],
  ]) {
    expect(count).toBeGreaterThan(0)
    const days = await ask('/statistics/orderSearch', { ...period, type: 1 })
    const customers = await ask('/statistics/wholesalerSearch', period)
    const salesmen = await ask('/statistics/manageSearch', period)
    const orders = (await ask('/order/index', period)).list.filter((row: { status: number }) => row.status > 0)
    expect([days.count_order, customers.count_order_total, salesmen.count_order_total, orders.length]).toEqual(Array(4).fill(count))
    const listed = sum(orders as { total_payed: Money }[], (row) => row.total_payed)
    const inRows = sum(
      (await ask('/statistics/wholesalerSearch', { ...period, page: 1, limit: 999 })).list as { total_fee: Money }[],
      (row) => row.total_fee,
    )
    expect([days.count_total_payed, customers.count_total_payed, salesmen.count_total_payed, listed, inRows]).toEqual(Array(5).fill(amount))
  }
})

test('the total profit is the same by goods, customer, salesman, order and warehouse', async () => {
  const period = periodOf('近3个月')
  const views = await Promise.all(
    ['Item', 'Wholesaler', 'Manage', 'Order'].map((view) => ask(`/statistics/profit${view}`, { ...period, page: 1, limit: 9999 })),
  )
  const [{ info }] = views
  expect(Number(info.profit)).toBeGreaterThan(0)
  for (const { info: own, list } of views) {
    expect(own).toEqual(info)
    expect([sum(list as any[], (row) => row.all_true_total), sum(list as any[], (row) => row.profit)]).toEqual([info.income, info.profit])
  }
  const goods = await ask('/statistics/itemSearch', { ...period, sku_type: 2 })
  const warehouses = await ask('/statistics/profitWarehouse', period)
  expect([goods.count_fee, subtract(warehouses.info.order_profit, warehouses.info.refund_profit)]).toEqual([info.income, info.income])
  expect([warehouses.info.profit, warehouses.info.profit_margin]).toEqual([info.profit, info.profit_margin])
  expect(Number(goods.count_return_total_fee)).toBeGreaterThan(0)

  // The details of a row add up to the amount of the row.
  const [best] = goods.list
  const buyers = await ask('/statistics/itemInfoSearchList', {
    ...period,
    item_id: best.item_id,
    item_sku_id: best.item_sku_id,
    page: 1,
    limit: 999,
  })
  expect(sum(buyers.list as any[], (row) => row.amount)).toEqual(best.amount)
  const [warehouse] = warehouses.list
  expect((await ask('/statistics/profitWarehouseDetails', { ...period, warehouse_id: warehouse.warehouse_id })).info.profit).toEqual(
    warehouse.profit,
  )
})

/** Creates an order at the given time, with one piece each of three goods. */
function orderAt(now: string): StoredOrder {
  const model = shop.orders.find((row) => row.status === 10 && row.lines.length > 2 && !isZero(row.ship_money))!
  const one = { type_unit: 1, total: quantity(1), unit_total: quantity(1), order_item_id: undefined }
  const lines = model.lines.slice(-3).map((line) => ({ ...line, ...one, total_fee: line.price }))
  return createOrder({ ...context(), now }, { ...model, discount_money: money(1.01) }, lines)
}

test("an order's income without freight and discounts counts for the warehouse that shipped it", async () => {
  const order = orderAt(localTime())
  const { warehouse_id } = shop.warehouses.find(
    (row) => !row.is_disable && order.lines.every((line) => line.warehouse_id !== row.warehouse_id),
  )!
  const { time_type: _, ...today } = periodOf('今日')
  const figures = async (): Promise<Money[]> => [
    (await ask('/statistics/profitWarehouse', { ...today, warehouse_id })).info.order_profit,
    (await ask('/shipBill/statsSummary', today)).total_fee,
  ]
  const before = await figures()
  review(context(), order)
  financeReview(context(), order)
  ship(context(), order, putOut(context(), order, remainingRows(shop, order, order.lines, warehouse_id)))
  pay(context(), customerRef(order), [orderRef(order)], { parts: [], discount: money(5) })
  const brought = subtract(order.total_payed, add(order.ship_money, money(5)))
  expect((await figures()).map((figure, index) => subtract(figure, before[index]))).toEqual([brought, brought])
})

test('goods returned without an order count for the warehouse that takes them in', async () => {
  const back = shop.returns.find((row) => row.status === 40 && row.type === 1 && stockState(row) === 1)!
  const { warehouse_id } = shop.warehouses.findLast((row) => !row.is_disable)!
  const returnedTo = async () => (await ask('/statistics/profitWarehouse', { ...periodOf('近3个月'), warehouse_id })).info.refund_profit
  const before = await returnedTo()
  putReturnIn(
    context(),
    back,
    warehouse_id,
    back.lines.map((line) => ({ ...line, ...line.entered! })),
  )
  expect(subtract(await returnedTo(), before)).toBe(amountOf(back))
})

test("paying last month's order counts as received now, and doesn't change what was unpaid last month", async () => {
  const old = orderAt(periodRange('上月')[0])
  orderAt(localTime())
  const figures = async () => {
    const [{ current_month }, { current_day }] = [await ask('/home/indexBusiness'), await ask('/home/indexOverview')]
    return { ...current_month, today: current_day.order_paid_money.info }
  }
  const before = await figures()
  const bill = pay(context(), customerRef(old), [orderRef(old)], { parts: [{ payment_method_id: 3, money: money(20) }] })
  const after = await figures()
  expect([after.today, after.order_paid_money]).toEqual([before.today, before.order_paid_money].map((paid) => add(paid, money(20))))
  expect(after.order_unpaid_money_ratio).toBe(before.order_unpaid_money_ratio)

  expect((await ask('/receipt/receiptBillList', periodOf('本月'))).info.total_money).toBe(after.order_paid_money)
  expect((await ask('/home/indexAppData')).finance_month.order_receivables.unpaid_money).toBe(after.order_unpaid_money)
  voidBill(context(), bill)
  expect(await figures()).toEqual(before)
})

test('voided orders count in reports only if they are filtered by that status', async () => {
  const period = periodOf('近3个月')
  const gone = shop.orders.filter((order) => order.status === -20 && order.created >= period.start)
  expect(gone.length).toBeGreaterThan(0)
  expect((await ask('/statistics/orderSearch', { ...period, status: -20 })).count_order).toBe(gone.length)
  expect((await ask('/statistics/manageSearch', { ...period, status: '-20,50' })).count_order_total).toBe(
    gone.length + shop.orders.filter((order) => order.status === 50 && order.created >= period.start).length,
  )
})

test('a salesman gets only their own figures, even when requesting those of others', async () => {
  const [start_time, end_time] = periodRange('近3个月')
  const own = await ask('/home/manageInfoSearch', { start_time, end_time }, 'clerk')
  expect(own.info.order_total).toBe(
    shop.orders.filter((order) => order.manage_id === clerk.manage_id && order.status > 0 && order.created >= start_time).length,
  )
  for (const path of ['/home/manageInfoSearch', '/home/performanceStatisticsInfo', '/home/attractMoneyInfo']) {
    const others = await ask(path, { start_time, end_time, manage_id: owner.manage_id }, 'clerk').catch((error: Error) => error)
    if (!(others instanceof Error)) expect(others, path).toEqual(await ask(path, { start_time, end_time }, 'clerk'))
  }
  await expect(ask('/statistics/manageSearch', {}, 'clerk')).rejects.toThrow('没有权限')
})

test('returned goods reduce the sales and commissions of the month in which they arrive', async () => {
  const on = (now: string) => ({ ...context(), now })
  const order = orderAt('2097-12-20 10:00:00')
  const customer = shop.customers.find((row) => row.wholesaler_id === order.wholesaler_id)!
  Object.assign(customer, { recommend_type: 2, recommend_id: clerk.manage_id })
  review(on('2097-12-20 11:00:00'), order)
  financeReview(on('2097-12-20 11:00:00'), order)
  ship(on('2097-12-20 12:00:00'), order, putOut(on('2097-12-20 12:00:00'), order))
  const figures = async () => {
    const months = [['2097-12-01', '2097-12-31'] as const, ['2098-01-01', '2098-01-31'] as const]
    return Promise.all(
      months.flatMap(([start, end]) => [
        ...[1, 2].map(
          async (time_type) => (await ask('/statistics/wholesalerSearch', { start, end: `${end} 23:59:59`, time_type })).count_fee,
        ),
        attractOf(shop, [clerk.manage_id], { start, end: `${end} 23:59:59` }).money,
      ]),
    )
  }
  const before = await figures()
  const [, , earned] = before
  expect(Number(earned)).toBeGreaterThan(0)

  const back = createReturn(on('2097-12-30 10:00:00'), {
    accounting_date: '2097-12-30',
    wholesaler_id: order.wholesaler_id,
    order_id: order.order_id,
    type: 2,
    item_info: order.lines.map((line) => ({ ...line, unit_id: undefined, price: money(1), total_fee: money(1) })),
    remark: '',
    remark_image: [],
    return_order_remark_id: '',
    create_manage_id: 1,
    create_manage_name: '',
  })
  returns.review(on('2097-12-30 10:00:00'), back)
  returns.send(on('2097-12-30 10:00:00'), back, { shiped: '', express_name: '', express_sn: '', deliver_remark: '' })
  returns.receive(on('2098-01-02 10:00:00'), back)
  const lost = [amountOf(back), amountOf(back), earned].map((amount) => subtract(money(0), amount))
  expect(await figures()).toEqual([...before.slice(0, 3), ...lost])
})

test('the performance pay of a new month takes over the fixed amounts of the last one', () => {
  const [last, ...others] = shop.performancePeriods
  const [year, month] = last.month.split('-').map(Number)
  const now = localTime(new Date(year, month + 1, 15))
  const periods = periodsOf({ world, shop, now })
  expect(periods.slice(2)).toEqual([last, ...others])
  expect(periods[0]).toMatchObject({ month: now.slice(0, 7), start_time: `${now.slice(0, 7)}-01 00:00:00`, fixed: last.fixed })
  expect(periods[1].end_time < periods[0].start_time && periods[1].start_time > last.end_time).toBe(true)
  shop.performancePeriods = [last, ...others]
})

test('performance pay and commissions are the same for the salesman and in the reports', async () => {
  shop.performancePeriods[0].fixed.push({ manage_id: clerk.manage_id, amount: money(300) })
  const [period] = await ask('/statistics/performancePeriodList')
  const all = (
    await ask('/statistics/performanceStatisticsList', {
      ...period,
      start_time: undefined,
      end_time: undefined,
      month: undefined,
      page: 1,
      limit: 99,
    })
  ).list as any[]
  const mine = all.find((row) => row.manage_id === clerk.manage_id)
  const { info, list } = await ask(
    '/home/performanceStatisticsInfo',
    { performance_period_id: period.performance_period_id, page: 1, limit: 999 },
    'clerk',
  )
  expect(info.performance_total_fee).toEqual(mine.performance_total_fee)
  expect(add(mine.fixed_amount, ...(list as any[]).map((row) => row.performance_total_fee))).toEqual(info.performance_total_fee)

  const [start, end] = periodRange('近3个月')
  const winners = (await ask('/statistics/workerAttract', { start, end, page: 1, limit: 99 })).list as any[]
  expect(sum(winners.slice(1), (row) => row.money)).toEqual(winners[0].money)
  const [, best] = winners
  expect(Number(best.money)).toBeGreaterThan(0)
  world.sessions.best = best.manage_id
  const { summary, list: orders } = await ask('/home/attractMoneyInfo', { start_time: start, end_time: end, page: 1, limit: 999 }, 'best')
  expect([summary.manage_total_money, add(summary.done_manage_total_money, summary.undone_manage_total_money)]).toEqual([
    best.money,
    best.money,
  ])
  const counted = (orders as any[]).filter((row) => row.status >= 0)
  expect(sum(counted, (row) => multiply(money(row.manage_total_money), row.attract_type === 2 ? -1 : 1))).toEqual(best.money)
})

test.each([1, 2])(
  'all retail reports show the same sales by day, month and store, and the same income (time_type %i)',
  async (time_type) => {
    const asked = { ...periodOf('近3个月'), time_type }
    const all = { ...asked, page: 1, limit: 999 }
    const amounts = ({ list }: { list: { amount: Money }[] }) => sum(list, (row) => row.amount)
    const [days, months, stores] = [
      await ask('/retailStatistics/orderSearch', all),
      await ask('/retailStatistics/orderSearch', { ...all, type: 2 }),
      await ask('/retailStatistics/storeOrderSearch', all),
    ]
    expect(Number(days.count_fee)).toBeGreaterThan(0)
    expect([months.count_fee, stores.count_fee, amounts(days), amounts(months), amounts(stores)]).toEqual(Array(5).fill(days.count_fee))

    const byGoods = await ask('/retailStatistics/profitItem', all)
    const byStore = await ask('/retailStatistics/profitStore', all)
    const perUnit = await ask('/retailStatistics/itemSearch', { ...all, sku_type: 3 })
    const left = sum(perUnit.list as { total_fee: Money; return_total_fee: Money }[], (row) =>
      subtract(row.total_fee, row.return_total_fee),
    )
    expect([byStore.info.income, perUnit.count_fee, left]).toEqual(Array(3).fill(byGoods.info.income))

    const [first] = byGoods.list
    const behind = await ask('/retailStatistics/profitItemDetails', { ...all, item_id: first.item_id, item_sku_id: 0, tabsCurrent: 1 })
    expect(sum(behind.list as { profit: Money }[], (row) => row.profit)).toEqual(first.profit)
  },
)
