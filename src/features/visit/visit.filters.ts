import { customerLevel, customerMark } from '@/features/customer/customer.filters'
import { salesman } from '@/features/staff/staff.filters'
import { choices } from '@/common/choices'
import type { DrawerFilter, TopFilter } from '@/ui/filters/filters'
import { visitList, type VisitQuery } from './visit.api'

/** Sort field and direction for the server, by `order_by_type`, which the user chooses in the filter bar. */
const orders: Record<number, Pick<VisitQuery, 'order_by' | 'order_by_sort'>> = {
  0: { order_by: '', order_by_sort: '' },
  1: { order_by: 'created', order_by_sort: 1 },
  2: { order_by: 'created', order_by_sort: -1 },
  3: { order_by: 'plan_visit_time', order_by_sort: 1 },
  4: { order_by: 'plan_visit_time', order_by_sort: -1 },
}

/** `visitList` for the filters: converts the chosen sort order, and the chosen days to times. */
export const visitRecords = ((query: VisitQuery, options) => {
  const { order_by_type = 2 } = query
  const [start, end] = query.start && query.end ? [`${query.start} 00:00:00`, `${query.end} 23:59:59`] : ['', '']
  return visitList({ ...query, ...orders[order_by_type], start, end, created: start ? [start, end] : [], created_date: '' }, options)
}) as typeof visitList

export const followUpRecordFilterList: TopFilter[] = [
  {
    title: '全部',
    field: 'order_by_type',
    options: choices({ 全部: 0, 跟进时间升序: 1, 跟进时间降序: 2, 计划跟进时间升序: 3, 计划跟进时间降序: 4 }),
  },
]

export const followUpRecordPopupFilterList: DrawerFilter[] = [
  salesman,
  { name: '跟进时间', field: 'created_date', range: ['start', 'end'] },
  { name: '拜访状态', field: 'status', options: choices({ 跟进中: 1, 已跟进: 2 }) },
  customerLevel,
  customerMark,
]
