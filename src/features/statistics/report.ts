import { choices } from '@/common/choices'
import type { PeriodFilter, TopFilter } from '@/features/filters/filters'

/** A figure as it reads, under its name. */
export type Figure = [label: string, value?: string | number]

/** The period of a report: this month at first, counted by when something was ordered or by its accounting date. */
export const reportTime: PeriodFilter = {
  title: '时间',
  range: ['start', 'end'],
  kinds: { field: 'time_type', options: [{ label: '下单时间', value: 1 }, { label: '记账日期', value: 2, days: true }] },
  starts: '本月',
  periods: ['今日', '昨日', '本周', '上周', '本月', '上月', '近3个月', '近一年'],
  withTime: true,
  maxDays: 366,
}

export const sorting = (values: Record<string, number>, title = '默认'): TopFilter => ({ title, field: 'order_by', options: choices(values) })

export const orderStatuses = choices({ 已作废: -20, 已取消: -10, 待审核: 10, 待财务审核: 20, 待发货: 30, 已发货: 40, 已完成: 50 })
/** Where an order comes from. */
export const orderSources = choices({ 代下单: 1, 小程序: 2, 手机端: 3 })
