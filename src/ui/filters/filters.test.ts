// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp, reactive } from 'vue'
import { timeOrDay } from '@/common/choices'
import { periodRange } from '@/common/periods'
import { customerFilterList, customerPopupFilterList } from '@/features/customer/customer.filters'
import { orderPopupDefaultSettingList, orderPopupFilterList } from '@/features/order/order.filters'
import { PAGE, type Page } from '@/kit/pages'
import { defaultPeriod, setDefaultPeriod } from './defaultPeriod'
import { useFilters, type TopFilter } from './filters'
import type { DrawerFilter } from './useDrawer'

beforeEach(() => {
  setActivePinia(createPinia())
  localStorage.clear()
})

/** A list page with these filters. */
function open(bar: TopFilter[], drawer: DrawerFilter[] = [], start = {}) {
  const query = reactive<Record<string, unknown>>({ search: '', ...start })
  const reload = vi.fn()
  const app = createApp({}).provide(PAGE, { query: {}, listeners: new Map(), hooks: { show: [], unload: [] } } as unknown as Page)
  const filters = app.runWithContext(() => useFilters({ query, reload }, bar, drawer))
  const entry = (name: string) => drawer.find((filter) => filter.name === name)!
  return { query, reload, filters, entry }
}

const [, type] = customerFilterList as [TopFilter, Extract<TopFilter, { options: unknown }>]
const time: TopFilter = { title: '时间', range: ['start', 'end'], starts: orderPopupDefaultSettingList }

test('the title of a filter shows the choice, and "全部" restores it', () => {
  const { filters, query, reload } = open(customerFilterList)
  filters.choose(type, [{ label: '会员', value: 1 }])
  expect([query.type, filters.titleOf(type)]).toEqual([1, '会员'])
  filters.choose(type, [{ label: '全部', value: 0 }])
  expect([query.type, filters.titleOf(type)]).toEqual([0, '客户类型'])
  expect(reload).toHaveBeenCalledTimes(2)
})

test('each level of a region has its own field, and choosing a higher level clears those below', () => {
  const region: TopFilter = {
    title: '省市区',
    field: ['province_id', 'city_id', 'district_id'],
    tree: [
      { label: '湖南省', value: 43, children: [{ label: '长沙市', value: 4301 }] },
      { label: '全部', value: '' },
    ],
  }
  const { filters, query } = open([region])
  filters.choose(region, [
    { label: '湖南省', value: 43 },
    { label: '长沙市', value: 4301 },
  ])
  expect(query).toMatchObject({ province_id: 43, city_id: 4301, district_id: '' })
  expect(filters.titleOf(region)).toBe('长沙市')
  filters.choose(region, [{ label: '全部', value: '' }])
  expect(query).toMatchObject({ province_id: '', city_id: '', district_id: '' })
})

test('a list starts with the default period that the user has set for this list', () => {
  expect(open([time]).filters.titleOf(time)).toBe('近30天')
  setDefaultPeriod({ field: 'invoice_default_search_time' }, '今日')
  setDefaultPeriod(orderPopupDefaultSettingList, '昨日')
  const { filters, query } = open([time])
  expect(filters.titleOf(time)).toBe('昨日')
  expect([query.start, query.end]).toEqual(periodRange('昨日'))
  expect(defaultPeriod({ field: 'invoice_default_search_time' })).toBe('今日')
})

test('choices in the filter drawer are applied to the list together', () => {
  const made: DrawerFilter = { name: '生产日期', field: 'made', range: ['made_start', 'made_end'] }
  const { filters, query, reload, entry } = open([], [...orderPopupFilterList, made])
  filters.pick(made, { label: '', value: ['2026-05-01', '2026-05-07'] })
  filters.pick(entry('业务区域'), { label: '长沙片区', value: 3 })
  filters.pickOptions(entry('下单方式'), [
    { label: '代下单', value: 1 },
    { label: '手机端', value: 3 },
  ])
  expect(query).toEqual({ search: '' })
  filters.apply()
  expect(query).toMatchObject({ business_area_id: 3, area_id: 3, type: [1, 3], manage_id: '' })
  expect(query).toMatchObject({ made_start: '2026-05-01', made_end: '2026-05-07' })
  expect(filters.choices.type.label).toBe('代下单,手机端')

  filters.clear(entry('业务区域'))
  expect(query).toMatchObject({ business_area_id: '', area_id: '', type: [1, 3] })
  expect(reload).toHaveBeenCalledTimes(2)
})

test('clearing a choice also clears the filters that depend on it', () => {
  const { filters, query, entry } = open([], orderPopupFilterList)
  const styles = orderPopupFilterList.filter(({ field }) => field === 'ship_style')
  const shown = () => styles.map(filters.isShown)
  expect(shown()).toEqual([false, false])
  filters.pick(entry('配送类型'), { label: '自提模式', value: 2 })
  expect(shown()).toEqual([false, true])
  filters.pickOptions(styles[1], [{ label: '送货上门', value: '4' }])
  filters.apply()
  expect(query).toMatchObject({ ship_mode: 2, ship_style: ['4'] })
  filters.clear(entry('配送类型'))
  expect(query).toMatchObject({ ship_mode: '', ship_style: '' })
})

test('resetting the filters clears all of them, including the drawer, and sets the given ones', () => {
  const { filters, query, entry } = open([...customerFilterList, time], customerPopupFilterList, { status: 1 })
  expect(filters.narrowed).toBe(false)
  query.search = '张'
  filters.choose(type, [{ label: '会员', value: 1 }])
  filters.pickOptions(entry('激活状态'), [{ label: '全部', value: 0 }])
  filters.apply()
  expect(filters.narrowed).toBe(false)
  filters.pickOptions(entry('推荐人'), [{ label: '无', value: 0 }])
  filters.apply()
  expect(filters.narrowed).toBe(true)
  filters.reset({ credit_money: 2 })
  // The list starts with the longest period, because the filter must also find old records.
  expect(filters.titleOf(time)).toBe('近一年')
  const [start, end] = periodRange('近一年')
  expect(JSON.parse(JSON.stringify(query))).toEqual({ search: '', credit_money: 2, start, end })
  expect(filters.choices).toEqual({ credit_money: { label: '授信额度提醒', value: 2 } })
})

test('a filter drawer shows the filters of its own list, not those of another one', () => {
  const first = open([], customerPopupFilterList, { status: 0 })
  first.filters.pick(first.entry('业务员'), { label: '某某', value: 7 })
  expect(open([], customerPopupFilterList, { status: 1 }).filters.choices).toEqual({ status: { label: '开通', value: 1 } })
})

test('a filter by accounting date sends dates without a time of day', () => {
  const filter = { ...time, kinds: timeOrDay('下单时间', '记账日期') } as Extract<TopFilter, { range: unknown }>
  const { filters, query } = open([filter])
  const [start, end] = periodRange('近30天')
  filters.chooseKind(filter, 2)
  expect(query).toMatchObject({ time_type: 2, start: start.slice(0, 10), end: end.slice(0, 10) })
  filters.choosePeriod('今日', periodRange('今日'))
  expect(query.end).toBe(end.slice(0, 10))
  filters.chooseKind(filter, 1)
  expect([query.start, query.end]).toEqual(periodRange('今日'))
})

test('a filter with several choices sends them in the order in which they are offered', () => {
  const sources = {
    title: '下单方式',
    field: 'order_type',
    several: [
      { label: '代下单', value: 1 },
      { label: '手机端', value: 3 },
    ],
  }
  const { filters, query, reload } = open([sources])
  filters.chooseSeveral(sources, [3, 1])
  expect([query.order_type, filters.titleOf(sources)]).toEqual([[1, 3], '下单方式'])
  expect(reload).toHaveBeenCalledOnce()
  filters.reset()
  expect(query.order_type).toBeUndefined()
})

test('a time filter without a range is titled by its kind of time, and a reset removes the range', () => {
  const kinds = {
    field: 'time_type',
    options: [
      { label: '变动时间', value: 'change' },
      { label: '下单时间', value: 'order' },
    ],
  }
  const filter = { title: '变动时间', range: ['start', 'end'] as [string, string], kinds, endless: true }
  const { filters, query } = open([filter])
  expect(query).toMatchObject({ time_type: 'change' })
  filters.chooseKind(filter, 'order')
  expect(filters.titleOf(filter)).toBe('下单时间')
  filters.choosePeriod('今日', periodRange('今日'))
  expect([query.start, filters.titleOf(filter)]).toEqual([periodRange('今日')[0], '今日'])
  filters.reset()
  expect([query.time_type, query.start || '', filters.titleOf(filter)]).toEqual(['change', '', '变动时间'])
})
