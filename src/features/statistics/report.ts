import { choices, timeOrDay } from '@/common/choices'
import { yuan } from '@/common/money'
import { area } from '@/features/customer/customer.filters'
import type { Endpoint } from '@/kit/request'
import type { DrawerFilter, PeriodFilter, TopFilter } from '@/ui/filters/filters'
import type { AttractOrder } from './statistics.api'

/** A formatted figure with its label. */
export type Figure = [label: string, value?: string | number]

/** The period filter of a report. It starts with the current month, and refers to order times or accounting dates. */
export const reportTime: PeriodFilter = {
  title: '时间',
  range: ['start', 'end'],
  kinds: timeOrDay('下单时间', '记账日期'),
  starts: '本月',
  periods: ['今日', '昨日', '本周', '上周', '本月', '上月', '近3个月', '近一年'],
  withTime: true,
  maxDays: 366,
}

/** The same for a staff member's own figures. */
export const ownTime: PeriodFilter = { ...reportTime, range: ['start_time', 'end_time'] }

/** The same for reports whose endpoints expect times even if the range refers to accounting dates. */
export const bookedInTime: PeriodFilter = {
  ...reportTime,
  kinds: { ...reportTime.kinds!, options: reportTime.kinds!.options.map(({ label, value }) => ({ label, value })) },
}

export const sorting = (values: Record<string, number>, title = '默认'): TopFilter => ({
  title,
  field: 'order_by',
  options: choices(values),
})

export const orderStatuses = choices({ 已作废: -20, 已取消: -10, 待审核: 10, 待财务审核: 20, 待发货: 30, 已发货: 40, 已完成: 50 })
/** Where an order comes from. */
export const orderSources = choices({ 代下单: 1, 小程序: 2, 手机端: 3 })

/** The filters that most reports have in the drawer. */
export const areaOfReport: DrawerFilter = { ...area, alsoField: 'area_id' }
export const orderSourceFilter: DrawerFilter = { name: '下单方式', field: 'order_type', multiple: true, options: orderSources }
export const orderStatusFilter: DrawerFilter = { name: '订单状态', field: 'status', options: orderStatuses }

/** Wraps an endpoint to change each query: `withQuery(profitOrder, (query) => ({ ...query, order_by: query.order_by || 4 }))`. */
export const withQuery = <P extends object, D, M>(endpoint: Endpoint<P, D, M>, change: (query: P) => P) =>
  Object.assign(async (query: P, ...more: []) => endpoint(change(query), ...more), {
    method: endpoint.method,
    path: endpoint.path,
  }) as unknown as Endpoint<P, D, M>

export const attractStates: Record<number, string> = { 1: '已发放', 0: '未发放', [-1]: '取消订单' }
export const commissionText = ({ attract_type, manage_total_money }: AttractOrder) =>
  `${attract_type === 2 ? '-' : ''}${yuan(manage_total_money)}`
/** The key of a row. The order's id isn't enough, because returned goods add a second row for the same order. */
export const attractKey = ({ order_id, created }: AttractOrder) => `${order_id} ${created}`
