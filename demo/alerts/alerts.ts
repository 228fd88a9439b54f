import { compare, isZero, money, sum, type Money } from '@/common/money'
import { ALERTS, HIGHEST_THRESHOLDS, type AlertKey, type AlertThresholds } from '@/features/alerts/alerts'
import * as alertsApi from '@/features/alerts/customer_alerts.api'
import type { AlertRow, WarningRule } from '@/features/alerts/customer_alerts.api'
import { customerFigures, dayNumber, ofCustomer } from '../customer/activity'
import { customerOf } from '../customer/records'
import type { StoredCustomer } from '../customer/tables'
import { by, filterRows, search } from '../filters'
import { isBelow } from '../trees'
import { createRoutes, done, page, Refusal, withRight, type Call, type Handlers, type ServerRoute } from '../handlers'
import type { Shop, World } from '../world'

export interface AlertTables {
  warningRule: WarningRule
  /** alerts that were cancelled for a customer, from one day to another, both included */
  silences: { wholesaler_id: number; module: AlertKey; from: string; until: string }[]
}

/** Returns the figures of a customer that decide which alerts apply. */
function activityOf(customer: StoredCustomer, rule: WarningRule, call: Call) {
  const { shop, now } = call
  const { wholesaler_id: id, created } = customer
  const today = dayNumber(now)
  const { return_money: _, ...known } = customerFigures(id, call)
  const orders = ofCustomer(shop.orders, id).filter((order) => order.status > 0)
  const views = ofCustomer(shop.goodsViews, id)
  const ago = (time: string) => today - dayNumber(time)
  /** Returns the rows of the last `days` days, today included. `before` moves this period back by that number of days. */
  const within = <T>(rows: T[], dateOf: (row: T) => string, days: number, before = 0) =>
    rows.filter((row) => ago(dateOf(row)) >= before && ago(dateOf(row)) < before + days)
  const ordered = (days: number, before?: number) => within(orders, (order) => order.created, days, before)
  const viewed = (days: number) => within(views, (row) => row.view_time, days).length
  const worth = (rows: typeof orders): Money => sum(rows, (order) => order.total_payed)
  const refunds = shop.postings.filter(
    (row) => row.cause === 'goods' && row.doc?.kind === 'return' && row.partner.kind === 'customer' && row.partner.id === id,
  )
  const weekday = (new Date(today * 86_400_000).getUTCDay() + 6) % 7
  const unpaid = ordered(rule.unpaid_money_day)
  return {
    known,
    ordered,
    viewed,
    worth,
    orders,
    reg_days: ago(created),
    last_ordered:
      orders
        .map((order) => order.created)
        .sort()
        .at(-1) ?? '',
    last_view:
      views
        .map((row) => row.view_time)
        .sort()
        .at(-1) ?? '',
    week_order_money: worth(ordered(weekday + 1)),
    last_week_order_money: worth(ordered(7, weekday + 1)),
    refund_money: sum(
      within(refunds, (row) => row.created, 30),
      (row) => money(-Number(row.amount)),
    ),
    /** what the recent orders cost if nothing has been paid for any of them, otherwise 0 */
    unpaid_order_money: unpaid.every((order) => compare(order.unpaid_money, order.total_payed) === 0)
      ? sum(unpaid, (order) => order.unpaid_money)
      : money(0),
  }
}
type CustomerActivity = ReturnType<typeof activityOf>

/** Whether a figure fell by more than `percent` per cent, compared with the same number of days before. */
const fell = (before: number, last: number, percent: number) => before > 0 && ((before - last) / before) * 100 > percent

/** Limits a kind of alert to customers who have ordered before. Those without any order have their own kind, `reg_no_order`. */
const whoOrdered = (meets: (activity: CustomerActivity, rule: WarningRule) => boolean) => (activity: CustomerActivity, rule: WarningRule) =>
  activity.orders.length > 0 && meets(activity, rule)

const MEETS: Record<AlertKey, (activity: CustomerActivity, rule: WarningRule) => boolean> = {
  overdue_no_order: whoOrdered(({ known }) => known.order_cycle !== '' && Number(known.last_order_days) > known.order_cycle),
  no_order: whoOrdered(({ known }, rule) => Number(known.last_order_days) > rule.no_order_day),
  reg_no_order: ({ orders, reg_days }, rule) => !orders.length && reg_days > rule.reg_no_order_day,
  slump_order_money: whoOrdered(({ ordered, worth }, { slump_order_money_day: days, slump_order_money_percent: percent }) =>
    fell(Number(worth(ordered(days, days))), Number(worth(ordered(days))), percent),
  ),
  low_order: whoOrdered(({ ordered, worth }, rule) => compare(worth(ordered(rule.low_order_day)), rule.low_order_money) < 0),
  high_refund: ({ refund_money }, rule) => !isZero(refund_money) && compare(refund_money, rule.high_refund_money) >= 0,
  slump_order_count: whoOrdered(({ ordered }, { slump_order_count_day: days, slump_order_count_percent: percent }) =>
    fell(ordered(days, days).length, ordered(days).length, percent),
  ),
  visit_overdue: ({ known, reg_days }, rule) => (known.last_visit_days === '' ? reg_days : known.last_visit_days) > rule.visit_overdue_day,
  contact_overdue: ({ known, reg_days }, rule) =>
    (known.last_contact_days === '' ? reg_days : known.last_contact_days) > rule.contact_overdue_day,
  debt_money: ({ known }, rule) => compare(known.order_debt, rule.debt_money) > 0,
  unpaid_money: ({ unpaid_order_money }, rule) => compare(unpaid_order_money, rule.unpaid_money) > 0,
  suspect_peer: ({ viewed, ordered }, rule) =>
    viewed(rule.suspect_peer_day) > rule.suspect_peer_count && !ordered(rule.suspect_peer_day).length,
  no_login: ({ known, reg_days }, rule) => (known.last_login_days === '' ? reg_days : known.last_login_days) > rule.no_login_day,
  need_focus: ({ viewed }, rule) => viewed(rule.need_focus_day) < rule.need_focus_count,
}

function covered({ warningRule: rule, customers }: Shop): StoredCustomer[] {
  const { warning_wholesaler_type: type, warning_level_ids: levels, warning_tags: tags } = rule
  return customers.filter(
    (row) =>
      row.status === 1 &&
      (!type || row.type === type) &&
      (!levels.length || levels.includes(row.level_id)) &&
      (!tags.length || row.mark_id.some((id) => tags.includes(id))),
  )
}

const isSilenced = ({ shop, now }: Call, module: AlertKey, id: number) =>
  shop.silences.some(
    (row) => row.module === module && row.wholesaler_id === id && row.from <= now.slice(0, 10) && row.until >= now.slice(0, 10),
  )

const activitiesOf = (call: Call) =>
  covered(call.shop).map((customer) => ({ customer, activity: activityOf(customer, call.shop.warningRule, call) }))

/** Returns the customers for whom a kind of alert currently applies and isn't cancelled. */
const warned = (module: AlertKey, call: Call, activities = activitiesOf(call)) =>
  activities.filter(
    ({ customer, activity }) => MEETS[module](activity, call.shop.warningRule) && !isSilenced(call, module, customer.wholesaler_id),
  )

const keys = Object.keys(ALERTS) as AlertKey[]

function rowOf(module: AlertKey, customer: StoredCustomer, activity: CustomerActivity, call: Call): AlertRow {
  const { warningRule: rule } = call.shop
  const { known, ordered, viewed, worth: _, orders: __, ...figures } = activity
  const { wholesaler_id, name, level_name, contact_name, mobile, province, city, district, address } = customerOf(customer, call)
  return {
    wholesaler_warning_id: `${module}-${wholesaler_id}`,
    wholesaler_id,
    wholesaler_name: name,
    level_name,
    contact_name,
    mobile,
    province,
    city,
    district,
    address,
    ...known,
    ...figures,
    register_time: customer.created,
    recent_order_count: ordered(rule.slump_order_count_day).length,
    suspect_peer_view_count: viewed(rule.suspect_peer_day),
    view_count: viewed(rule.need_focus_day),
  }
}

function checked(rule: WarningRule, shop: Shop): WarningRule {
  for (const [name, most] of Object.entries(HIGHEST_THRESHOLDS) as [keyof AlertThresholds, number][]) {
    const value = Number(rule[name])
    if (!Number.isInteger(value) || value < 0 || value > most) throw new Refusal('预警指标超出范围')
    rule[name] = value
  }
  if (rule.warning_sort.length !== keys.length || keys.some((key) => !rule.warning_sort.includes(key))) throw new Refusal('预警类型不正确')
  const { warning_level_ids: levels, warning_tags: tags } = rule
  if (
    levels.some((id) => !shop.customerLevels.some((row) => row.level_id === id)) ||
    tags.some((id) => !shop.customerMarks.some((row) => row.wholesaler_mark_id === id))
  )
    throw new Refusal('客户等级或标签已删除')
  return rule
}

const dayAfter = (now: string, days: number) => new Date((dayNumber(now) + days) * 86_400_000).toISOString().slice(0, 10)

const { setWarningRule, ...reading }: Handlers<typeof alertsApi> = {
  warningRule: (_, { shop }) => shop.warningRule,
  warningSummary(_, call) {
    const activities = activitiesOf(call)
    return Object.fromEntries(keys.map((key) => [key, warned(key, call, activities).length]))
  },
  warningDetailList({ module, ...query }, call) {
    const { shop } = call
    if (!(module in ALERTS)) throw new Refusal('预警类型不正确')
    const found = filterRows(
      warned(module, call).map(({ customer, activity }) => ({ ...customer, activity, customer })),
      query,
      {
        search: search('name', 'contact_name', 'mobile'),
        level_id: by('level_id'),
        business_area_id: (row, id) => isBelow(shop.businessAreas, 'business_area_id', id, row.business_area_id),
        salesman_id: (row, id) => !Number(id) || row.manage_id === Number(id),
        mark: (row, ids) => row.mark_id.some((id) => [ids].flat().map(Number).includes(id)),
      },
    )
    return page(found, query, ({ customer, activity }) => rowOf(module, customer, activity, call))
  },
  batchCancelWarning({ wholesaler_ids, module, cancel_remind_days: days }, { shop, now }) {
    if (!(module in ALERTS) || !wholesaler_ids.length) throw new Refusal('请选择客户')
    if (!Number.isInteger(days) || days < 1 || days > 365) throw new Refusal('请输入1-365之间的天数')
    shop.silences = shop.silences.filter((row) => row.module !== module || !wholesaler_ids.includes(row.wholesaler_id))
    shop.silences.push(
      ...wholesaler_ids.map((wholesaler_id) => ({ wholesaler_id, module, from: dayAfter(now, 1), until: dayAfter(now, days) })),
    )
    return done('批量取消预警成功')
  },
  setWarningRule(rule, { shop }) {
    shop.warningRule = checked({ ...shop.warningRule, ...rule }, shop)
    return done('保存成功')
  },
}
export const alertRoutes: ServerRoute[] = createRoutes(alertsApi, {
  ...withRight('customer_alerts', reading),
  ...withRight('set_warning_rule', { setWarningRule }),
})

export function seedAlerts(world: World): void {
  for (const shop of world.shops) {
    shop.silences = []
    shop.warningRule = {
      no_order_day: 15,
      reg_no_order_day: 15,
      slump_order_money_day: 30,
      slump_order_money_percent: 50,
      low_order_day: 7,
      low_order_money: 500,
      high_refund_money: 20,
      slump_order_count_day: 30,
      slump_order_count_percent: 50,
      visit_overdue_day: 30,
      contact_overdue_day: 30,
      debt_money: 5000,
      unpaid_money_day: 30,
      unpaid_money: 1000,
      suspect_peer_day: 15,
      suspect_peer_count: 5,
      no_login_day: 15,
      need_focus_day: 15,
      need_focus_count: 3,
      warning_sort: keys,
      disable_warning: ['need_focus'],
      warning_wholesaler_type: 0,
      warning_level_ids: [],
      warning_tags: [],
    }
  }
}
