import { add, compare, money, multiply, roundTo, divide, subtract, sum, toNumber, type Money } from '@/common/money'
import * as homeApi from '@/features/statistics/home.api'
import type { Dashboard, MonthFigure } from '@/features/statistics/home.api'
import { salesLinesOf, sumOrders, type SalesLine } from '../salesLines'
import { billsOf, sumsOf } from '../finance/bills'
import { PAID_IN } from '../finance/funds'
import { receivableRoutes } from '../finance/receivables'
import { goodsOf } from '../goods/records'
import { groupBy } from '../ledger/documents'
import { rulesOf } from '../market/campaigns'
import { attractOf, attractOrders } from '../market/commissions'
import { customerById } from '../names'
import { search } from '../filters'
import { Answer, createRoutes, page, showsCard, type Call, type ServerRoute } from '../handlers'
import type { Shop } from '../world'
import { fixedFor, performanceOf, performanceSums, periodOf, salesIn } from './performance'
import { filterSalesLines } from './reportRows'

const DAY = 86_400_000
const addDays = (day: string, days: number) => new Date(Date.parse(day) + days * DAY).toISOString().slice(0, 10)
const monthBefore = (month: string) => addDays(`${month}-01`, -1).slice(0, 7)

/** Returns the change in per cent. `undefined`: there was nothing before to compare with. */
const change = (now: Money | number, before: Money | number) =>
  compare<Money>(before as Money, 0) > 0
    ? toNumber(roundTo(multiply(divide(subtract(now as Money, before as Money), before as number), 100), 2))
    : undefined

const activeSalesLines = ({ shop }: Call) => salesLinesOf(shop).filter(({ order }) => !order || order.status > 0)

/**
 * Returns a filter for a day or month that leaves out its part after the current time. So
 * the unfinished period is compared with the same part of the previous one.
 */
const soFar = (period: string, now: string) => (time: string) =>
  time.startsWith(period) && time.slice(period.length) <= now.slice(period.length)

/** Returns the money that customers paid in a period, whatever it was for. Prepayments have no bill, so they are added separately. */
const receivedIn = (shop: Shop, isIn: (time: string) => boolean) =>
  add(
    sumsOf(billsOf(shop, 'customer').filter((bill) => isIn(bill.created))).sums.total_money,
    sum(shop.postings, ({ partner, entered, created, amount }) =>
      partner.kind === 'customer' && entered?.deposit_id === PAID_IN && isIn(created) ? amount : undefined,
    ),
  )

/** Returns what was still unpaid of a period's orders at the end of that period. Later payments don't count. */
function leftOpenIn({ orders, postings }: Shop, isIn: (time: string) => boolean): Money {
  const ids = new Set(orders.filter((order) => isIn(order.created)).map((order) => order.order_id))
  const own = postings.filter(
    ({ account, doc, created }) => account === 'debt' && doc?.kind === 'order' && ids.has(doc.id) && isIn(created),
  )
  return sum(own, (row) => row.amount)
}

function dayFigures({ shop, now }: Call, lines: SalesLine[], day: string) {
  const isIn = soFar(day, now)
  const { order_total, total_fee, return_order_total, return_total_fee } = sumOrders(lines.filter((line) => isIn(line.created)))
  return {
    order_count: order_total,
    order_total_fee: total_fee,
    return_order_count: return_order_total,
    return_order_total_fee: return_total_fee,
    wholesaler_new_count: shop.customers.filter((row) => isIn(row.created)).length,
    order_paid_money: receivedIn(shop, isIn),
  }
}

function monthFigures({ shop, staff, now }: Call, lines: SalesLine[], month: string): Record<MonthFigure, Money | number> {
  const isIn = soFar(month, now)
  const all = lines.filter((line) => isIn(line.created))
  const { order_total, total_fee } = sumOrders(all)
  return {
    order_count: order_total,
    order_total_fee: total_fee,
    order_unpaid_money: leftOpenIn(shop, isIn),
    order_paid_money: receivedIn(shop, isIn),
    manage_money: sumOrders(all.filter((line) => line.manage_id === staff.manage_id)).amount,
    attract_money: attractOf(shop, [staff.manage_id], { start: month, end: month + now.slice(month.length) }).money,
  }
}

/** Returns the five groups with the highest amounts. */
function best<K>(
  lines: SalesLine[],
  key: (line: SalesLine) => K,
  isReturned: boolean,
  amount: (lines: SalesLine[]) => Money,
): [K, Money][] {
  return [
    ...groupBy(
      lines.filter((line) => Boolean(line.returnOrder) === isReturned),
      key,
    ),
  ]
    .map(([own, rows]): [K, Money] => [own, amount(rows)])
    .sort(([, a], [, b]) => compare(b, a))
    .slice(0, 5)
}

/** Returns the commission for the user's own sales, and the fixed amount that is paid in any case. */
function ownPerformance(call: Call, period_id?: unknown) {
  const { shop, staff } = call
  const period = periodOf(call, period_id)
  if (!period) return { rows: [], fixed: money(0) }
  const own = salesIn(shop, period).filter((line) => line.manage_id === staff.manage_id)
  return { rows: performanceOf(shop, period, own), fixed: fixedFor(period, staff.manage_id) }
}

const payOf = ({ rows, fixed }: ReturnType<typeof ownPerformance>) => {
  const { total_fee, performance_total_fee } = performanceSums(rows)
  return { total_fee, performance_total_fee: add(performance_total_fee, fixed) }
}

/** Returns what customers owe the shop and what it owes its suppliers, as the two reports calculate it. */
async function owedIn(call: Call, period: { start: string; end: string }): Promise<Dashboard['finance_month']> {
  const { wholesalerReceivables, supplierReceivables } = receivableRoutes
  const [customers, suppliers] = [dataOf(await wholesalerReceivables(period, call)), dataOf(await supplierReceivables(period, call))]
  return {
    order_receivables: { unpaid_money: customers.count_unpaid_money, paid_money: customers.count_paid_money },
    purchase_receivables: { unpaid_money: suppliers.count_unpaid_price, paid_money: suppliers.count_paid_price },
  }
}
const dataOf = <D>(answer: D | Answer<D>): D => (answer instanceof Answer ? answer.data : answer)

export const homeRoutes: ServerRoute[] = createRoutes(homeApi, {
  indexBusiness(_, call) {
    if (!showsCard(call, 'business_data')) return {}
    const lines = activeSalesLines(call)
    const month = call.now.slice(0, 7)
    const [own, before] = [month, monthBefore(month)].map((time) => monthFigures(call, lines, time))
    const ratios = Object.fromEntries(
      Object.entries(own).map(([key, value]) => [`${key}_ratio`, change(value, before[key as MonthFigure])]),
    )
    return {
      current_month: {
        ...own,
        ...ratios,
        performance_money: payOf(ownPerformance(call)).performance_total_fee,
      } as Dashboard['current_month'],
    }
  },
  indexOverview(_, call) {
    const lines = activeSalesLines(call)
    const today = call.now.slice(0, 10)
    const [own, before] = [today, addDays(today, -1)].map((day) => dayFigures(call, lines, day))
    const current_day = Object.fromEntries(
      Object.entries(own).map(([key, info]) => [key, { info, ratio: change(info, before[key as keyof typeof own]) }]),
    ) as Dashboard['current_day']
    const order_count_list = [6, 5, 4, 3, 2, 1, 0].map((ago) => {
      const day_type = addDays(today, -ago)
      const { order_total: total_count, total_fee } = sumOrders(lines.filter((line) => line.created.startsWith(day_type)))
      return { day_type, total_count, total_fee }
    })
    return {
      ...(showsCard(call, 'today_overview') && { current_day }),
      ...(showsCard(call, 'order_data') && { seven_day: { order_count_list } }),
    }
  },
  async indexAppData(_, call) {
    const { shop, now } = call
    const today = now.slice(0, 10)
    const monday = addDays(today, -((new Date(`${today}T12:00:00Z`).getUTCDay() + 6) % 7))
    const lines = activeSalesLines(call).filter((line) => line.created >= monday)
    const goods = (isReturned: boolean) =>
      best(
        lines,
        (line) => goodsOf(shop, line.item_sku_id),
        isReturned,
        (rows) => sum(rows, (line) => line.fee),
      ).map(([row, total_fee]) => ({ item_title: row?.title ?? '', total_fee }))
    const nameOf = (id: number) => customerById(shop, id)?.name ?? ''
    const customers = (isReturned: boolean) =>
      best(
        lines,
        (line) => line.wholesaler_id,
        isReturned,
        (rows) => (isReturned ? sumOrders(rows).return_total_fee : sumOrders(rows).total_fee),
      ).map(([id, total_fee]) => ({ name: nameOf(id), wholesaler_name: nameOf(id), total_fee }))
    return {
      ...(showsCard(call, 'month_finances') && {
        finance_month: await owedIn(call, { start: `${today.slice(0, 7)}-01 00:00:00`, end: `${today} 23:59:59` }),
      }),
      ...(showsCard(call, 'month_sales') && { item_sales: { item_sales: goods(false), item_return_sales: goods(true) } }),
      ...(showsCard(call, 'week_customers') && {
        wholesaler_sales: { wholesaler_sales: customers(false), wholesaler_return_sales: customers(true) },
      }),
    }
  },

  manageInfoSearch({ time_type, keywords = '', start_time: start, end_time: end, ...paging }, { shop, staff }) {
    const customer = (id: number) => customerById(shop, id)
    const lines = filterSalesLines(shop, { time_type, start, end, manage_id: staff.manage_id }, {}).filter((line) =>
      search('name', 'contact_name', 'mobile')(customer(line.wholesaler_id) ?? { name: '', contact_name: '', mobile: '' }, keywords),
    )
    const figures = (rows: SalesLine[]) => {
      const { order_total, total_fee, paid_money, unpaid_money, return_total_fee, amount } = sumOrders(rows)
      return { order_total, total_fee, paid_money, unpaid_money, return_total_fee, amount }
    }
    const rows = [...groupBy(lines, (line) => line.wholesaler_id)].map(([wholesaler_id, group]) => ({
      wholesaler_id,
      wholesaler_name: customer(wholesaler_id)?.name ?? '',
      ...figures(group),
    }))
    return {
      ...page(
        rows.sort((a, b) => compare(b.amount, a.amount)),
        paging,
      ),
      info: figures(lines),
    }
  },
  performanceStatisticsInfo({ performance_period_id, wholesaler_search = '', ...paging }, call) {
    const found = new Set(
      call.shop.customers.filter((row) => search('name', 'contact_name', 'mobile')(row, wholesaler_search)).map((row) => row.wholesaler_id),
    )
    const own = ownPerformance(call, performance_period_id)
    const rows = own.rows.filter((row) => found.has(row.wholesaler_id))
    // The fixed amount belongs to no customer, so a search for customers leaves it out.
    return { ...page(rows, paging), info: wholesaler_search.trim() ? performanceSums(rows) : payOf(own) }
  },
  attractMoneyInfo({ keywords = '', start_time: start, end_time: end, ...paging }, { shop, staff }) {
    const rows = attractOrders(shop, staff.manage_id, { start, end }).filter((row) => row.wholesaler_name.includes(keywords.trim()))
    const all = attractOf(shop, [staff.manage_id], { start, end }, keywords.trim())
    return {
      ...page(rows, paging),
      summary: {
        wholesaler_count: all.count_attract,
        order_money: all.order_money,
        manage_total_money: all.money,
        done_manage_total_money: all.done_money,
        undone_order_money: all.undone_order_money,
        undone_manage_total_money: all.undone_money,
      },
    }
  },
  attractRule(query, { shop }) {
    const { all, chosen } = rulesOf(shop)
    const rows = chosen.map(({ item_id = 0, item_sku_id = 0, title, name, commission_rule, worker }) => ({
      item_id,
      item_sku_id,
      title,
      mulspec_sku_value: name === '无' ? '' : name,
      commission_rule,
      worker,
    }))
    return { ...page(rows, query), all_rule: all ?? null }
  },
})
