import { choices } from '@/common/choices'
import { timeFormat } from '@/common/dates'
import { customerLevel } from '@/features/customer/customer.filters'
import { categories } from '@/features/goods/options'
import { withQuery } from '@/features/statistics/report'
import { useFilters, type DrawerFilter, type TopFilter } from '@/ui/filters/filters'
import { withAll } from '@/ui/options'
import { groupList, sortItemList, sortWholesalerList, type SortingQuery } from './sorting.api'
import { useSortingStore } from './sorting.store'

/** Each list sends the group of its own kind (goods or customers) a second time, as `group_id`. */
export const goodsTasks = withQuery(sortItemList, (query) => ({ ...query, group_id: query.goods_group_id }))
export const customerTasks = withQuery(sortWholesalerList, (query) => ({ ...query, group_id: query.customer_group_id }))

/** Returns the initial query of a task list. Both lists have the same fields, because the page with the lines gets them, too. */
export const taskQuery = (sort_mode: 1 | 2): SortingQuery => ({
  search: '',
  start: '',
  end: '',
  date_type: useSortingStore().baseSettings.date_type ?? 1,
  sort_mode,
  finance_status: 0,
  is_sort: 0,
  sort_print_status: 0,
  customer_group_id: 0,
  goods_group_id: 0,
  category_id: 0,
  level_id: 0,
  carry_id: 0,
})

const groups = (type: 1 | 2) =>
  withAll(async () => (await groupList({ type })).data.map(({ group_id, group_name }) => ({ label: group_name, value: group_id })))
const goodsGroup = { title: '商品分组', field: 'goods_group_id', options: groups(1) } satisfies TopFilter
const customerGroup = { title: '客户分组', field: 'customer_group_id', options: groups(2) } satisfies TopFilter
const inDrawer = ({ title, ...filter }: typeof goodsGroup): DrawerFilter => ({ name: title, ...filter })

const payment: DrawerFilter = {
  name: '付款状态',
  field: 'finance_status',
  options: choices({ 全部: 0, 未付款: 1, 部分收款: 2, 已付款: 3 }),
}
const progress: DrawerFilter[] = [
  { name: '商品分类', field: 'category_id', tree: categories },
  { name: '分拣状态', field: 'is_sort', options: choices({ 全部: 0, 已分拣: 1, 未分拣: -1 }) },
  { name: '打印状态', field: 'sort_print_status', options: choices({ 全部: 0, 已打印: 1, 未打印: -1 }) },
]
const pickupPoint: DrawerFilter = { name: '自提点', field: 'carry_id', picker: 'pages/carry/index' }

export function useTaskFilters(list: { query: SortingQuery; reload: () => unknown }, about: 'goods' | 'customer') {
  const isBooked = list.query.date_type !== 1
  const period: TopFilter = {
    title: isBooked ? '记账日期' : '下单日期',
    range: ['start', 'end'],
    starts: '今日',
    periods: ['昨日', '今日', '本月', '上月', '近7天', '近30天'],
    days: isBooked,
    withTime: !isBooked,
    maxDays: 366,
  }
  return about === 'goods'
    ? useFilters(list, [period, goodsGroup], [payment, ...progress, inDrawer(customerGroup), customerLevel, pickupPoint])
    : useFilters(list, [period, customerGroup], [inDrawer(goodsGroup), ...progress, payment, customerLevel, pickupPoint])
}

/** "11/24 00:00~11/24 23:59" */
export const rangeText = ({ start, end, date_type }: SortingQuery) =>
  [start, end].map((moment) => timeFormat(moment, date_type === 1 ? 'mm/dd hh:MM' : 'mm/dd')).join('~')
