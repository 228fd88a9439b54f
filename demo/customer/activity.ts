import { multiply, sum, type Money } from '@/common/money'
import type * as customerApi from '@/features/customer/customer.api'
import type { CustomerFigures } from '@/features/customer/customer'
import { barePage, page, withRight, type Call, type Handlers } from '../handlers'
import { SALES } from '../session/rights'
import { visitOf } from '../visit/records'
import { findCustomer } from './records'
import { isWithin } from '../filters'

type ActivityApi = Pick<
  typeof customerApi,
  'customerAnalysis' | 'wholesalerOrderList' | 'wholesalerVisit' | 'itemViewHistory' | 'customerSearches'
>

export const ofCustomer = <T extends { wholesaler_id: number }>(rows: T[], id: number) =>
  rows.filter((row) => row.wholesaler_id === Number(id))

/** Routes for a customer's history: orders, visits, viewed goods and searches. */
export const activityRoutes = withRight<Handlers<ActivityApi>>(SALES, {
  customerAnalysis: ({ wholesaler_id }, call) => ({
    wholesaler_data: customerFigures(findCustomer(call.shop, wholesaler_id).wholesaler_id, call),
    wholesaler_list: ofCustomer(call.shop.customerLogins, wholesaler_id).slice(0, 10),
  }),
  wholesalerOrderList({ wholesaler_id, start, end, ...query }, { shop }) {
    const rows = ofCustomer(shop.orders, wholesaler_id)
      .filter((order) => isWithin(order.created, start, end))
      .reverse()
    return barePage(rows, query, (order) => ({ ...order, lines: undefined, invoice: undefined }))
  },
  wholesalerVisit({ wholesaler_id, start_time, end_time, ...query }, { shop }) {
    const rows = ofCustomer(shop.followUps, wholesaler_id).filter((row) => isWithin(row.created, start_time, end_time))
    return page(
      rows.sort((a, b) => b.created.localeCompare(a.created)),
      query,
      (row) => visitOf(shop, row),
    )
  },
  itemViewHistory({ wholesaler_id, ...query }, call) {
    const { shop } = call
    const goodsOf = (id: number) => shop.goods.find((goods) => goods.item_id === id)
    return page(views(wholesaler_id, call), query, ({ name, view_time, item_id }) => ({
      name,
      view_time,
      images: [],
      title: '商品已删除',
      item_sn: '',
      ...pick(goodsOf(item_id)),
    }))
  },
  customerSearches: ({ wholesaler_id, ...query }, { shop }) => page(ofCustomer(shop.goodsSearches, wholesaler_id), query),
})

const pick = (goods?: { images: string[]; title: string; item_sn: string }) =>
  goods && { images: goods.images, title: goods.title, item_sn: goods.item_sn }

export function customerFigures(id: number, call: Call): CustomerFigures {
  const { shop, now } = call
  const orders = ofCustomer(shop.orders, id).filter((order) => order.status > 0)
  const followUps = (type: number) =>
    ofCustomer(shop.followUps, id)
      .filter((row) => row.task_type === type)
      .map((row) => row.created)
  const ordered = orders.map((order) => order.created)
  const month = now.slice(0, 7)
  const lastMonth = new Date(Date.UTC(Number(now.slice(0, 4)), Number(now.slice(5, 7)) - 2, 1)).toISOString().slice(0, 7)
  const boughtIn = (time: string): Money =>
    sum(
      orders.filter((order) => order.created.startsWith(time)),
      (order) => order.total_payed,
    )
  const returned = shop.postings.filter(
    (row) => row.cause === 'goods' && row.doc?.kind === 'return' && row.partner.kind === 'customer' && row.partner.id === id,
  )
  return {
    month_order_money: boughtIn(month),
    last_month_order_money: boughtIn(lastMonth),
    return_money: multiply(
      sum(returned, (row) => row.amount),
      -1,
    ),
    order_count: orders.length,
    order_debt: sum(orders, (order) => order.unpaid_money),
    last_order_days: daysSince(ordered, now),
    order_cycle: cycle(ordered),
    visit_cycle: cycle(followUps(1)),
    last_visit_days: daysSince(followUps(1), now),
    contact_cycle: cycle(followUps(2)),
    last_contact_days: daysSince(followUps(2), now),
    last_login_days: daysSince(
      ofCustomer(shop.customerLogins, id).map((row) => row.login_time),
      now,
    ),
    view_count: views(id, call).length,
  }
}

export const dayNumber = (time: string) => Date.parse(time.slice(0, 10)) / 86_400_000
/** Returns the goods that a customer viewed in the last 30 days. */
const views = (id: number, { shop, now }: Call) =>
  ofCustomer(shop.goodsViews, id).filter((row) => dayNumber(now) - dayNumber(row.view_time) <= 30)
const daysSince = (times: string[], now: string) => (times.length ? dayNumber(now) - Math.max(...times.map(dayNumber)) : '')

/** Returns the average number of days from one time to the next, or '' if there are fewer than two times. */
function cycle(times: string[]): number | '' {
  const days = times.map(dayNumber)
  return times.length > 1 ? Math.round((Math.max(...days) - Math.min(...days)) / (times.length - 1)) : ''
}
