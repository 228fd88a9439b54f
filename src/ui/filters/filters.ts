import { markRaw, reactive, ref, shallowRef, type Ref } from 'vue'
import { isPeriod, periodRange, type Period, type Range } from '@/common/periods'
import { usePage, type Query } from '@/kit/pages'
import type { Route } from '@/kit/routes'
import { cachedOptions, pathTo, type Option, type OptionSource } from '@/ui/options'
import { defaultPeriod, type DefaultPeriod } from './defaultPeriod'
import { useDrawer, type DrawerFilter } from './useDrawer'

export type { DrawerFilter }

export const periods: Period[] = ['昨日', '今日', '本月', '上月', '近7天', '近30天', '近3个月', '近半年', '近一年']

/** One drop-down of the bar. The name of the chosen option replaces its title; the option "全部" brings the title back. */
export type TopFilter =
  | { title: string; field: string; options: OptionSource; search?: string }
  /** Changes only how the loaded rows are shown, not the query. */
  | { title: string; view: Ref<Option['value']>; options: Option[]; search?: string }
  /** Any number of options can be chosen; the query gets a list. The title doesn't change. */
  | { title: string; field: string; several: OptionSource }
  /** Opens a picker page, which returns the value and its name. */
  | { title: string; field: string; picker: Route; query?: Query }
  /** With three fields, each level of the tree sets its own field. `inner`: not only leaves can be chosen. */
  | { title: string; field: string | [string, string, string]; tree: OptionSource; inner?: boolean }
  | PeriodFilter

type ChoiceFilter = Exclude<TopFilter, PeriodFilter>

export interface PeriodFilter {
  title: string
  range: [start: string, end: string]
  /**
   * The dates that the range can refer to, such as order time or accounting day, as tabs above the periods. The first one is the
   * default, unless the list's query has another. If `title` is the name of a tab, it changes with the chosen tab, until a period is
   * chosen.
   */
  kinds?: { field: string; options: { label: string; value: number | string; days?: boolean }[] }
  /** sent as days alone, without times */
  days?: boolean
  /** what the list starts with */
  starts?: Period | DefaultPeriod
  /** "重置" removes the period instead of going back to `starts` */
  endless?: boolean
  periods?: Period[]
  /** a custom range has times, not only dates */
  withTime?: boolean
  maxDays?: number
}

/**
 * The filters of a list page: they write into the list's query and reload it.
 *
 *   const list = usePagedList(customerList, { query: { search: '' }, key: 'wholesaler_id' })
 *   const filters = useFilters(list, customerFilterList, customerPopupFilterList)
 *   …
 *   <ListPage title="客户列表" :list :filters>
 */
export function useFilters(list: { query: object; reload: () => unknown }, bar: TopFilter[], drawer: DrawerFilter[] = []) {
  const page = usePage()
  const query = list.query as Record<string, unknown>
  const initial = { ...query }
  const { resetDrawer, ...inDrawer } = useDrawer(list, drawer)
  const period = ref('')
  const periodFilter = bar.find((filter): filter is PeriodFilter => 'range' in filter)

  const startOf = ({ starts }: PeriodFilter) => (typeof starts === 'object' ? defaultPeriod(starts) : starts)

  const kindOf = ({ kinds }: PeriodFilter) => kinds?.options.find(({ value }) => value === query[kinds.field])

  function setRange(filter: PeriodFilter, label: string, range: Range): void {
    period.value = label
    const isDays = filter.days || kindOf(filter)?.days
    filter.range.forEach((field, end) => {
      const [day, time = ['00:00:00', '23:59:59'][end]] = range[end].split(' ')
      query[field] = isDays || !day ? day : `${day} ${time}`
    })
  }

  function startPeriod(start: Period | '' | undefined = periodFilter && startOf(periodFilter)): void {
    period.value = ''
    if (!periodFilter) return
    const { kinds } = periodFilter
    if (kinds) query[kinds.field] ??= kinds.options[0].value
    if (start) setRange(periodFilter, start, periodRange(start))
  }
  startPeriod()

  /** Tab pages stay open for days. This moves a period like "近30天" on to today before the list is refreshed. */
  function updatePeriod(): void {
    if (periodFilter && isPeriod(period.value)) setRange(periodFilter, period.value, periodRange(period.value))
  }
  page.onShow(updatePeriod)
  addEventListener('visibilitychange', updatePeriod)
  page.onUnload(() => removeEventListener('visibilitychange', updatePeriod))

  // ——— the bar ———

  function titleOf(filter: TopFilter): string {
    const label = 'range' in filter ? period.value || kindNamed(filter) : labelOf(filter)
    return !label || label === '全部' ? filter.title : label
  }

  const kindNamed = (filter: PeriodFilter) => filter.kinds?.options.some(({ label }) => label === filter.title) && kindOf(filter)?.label

  function labelOf(filter: ChoiceFilter): string | undefined {
    if ('several' in filter) return
    if ('picker' in filter) return query[filter.field] ? picked[filter.field] : undefined
    return pathTo(cachedOptions('options' in filter ? filter.options : filter.tree), chosenIn(filter)).at(-1)?.label
  }

  /** Returns the current value of a filter; for a tree with three fields, the value of the lowest level chosen. */
  function chosenIn(filter: ChoiceFilter): unknown {
    if ('view' in filter) return filter.view.value
    return typeof filter.field === 'string' ? query[filter.field] : filter.field.map((level) => query[level]).findLast(Boolean)
  }

  function choose(filter: ChoiceFilter, path: Option[]): void {
    if ('view' in filter) return void (filter.view.value = path[0].value)
    if (typeof filter.field === 'string') query[filter.field] = path.at(-1)!.value
    else filter.field.forEach((field, level) => (query[field] = path[level]?.value || ''))
    list.reload()
  }

  function chooseSeveral({ field, several }: Extract<TopFilter, { several: OptionSource }>, values: Option['value'][]): void {
    query[field] = cachedOptions(several).flatMap(({ value }) => (values.includes(value) ? [value] : []))
    list.reload()
  }

  /** The names of what was picked on other pages. */
  const picked = reactive<Record<string, string>>({})
  /** Registered before the user taps: if the app reloads while the picker is open, the new page must still receive the answer. */
  const openPage = Object.fromEntries(
    bar.flatMap((filter) => {
      if (!('picker' in filter)) return []
      const open = page.onPick<Option>(filter.field, ({ label, value }) => {
        picked[filter.field] = label
        query[filter.field] = value
        list.reload()
      })
      return [[filter.field, () => open(filter.picker, filter.query)]]
    }),
  )

  function choosePeriod(label: string, range: Range): void {
    setRange(periodFilter!, label, range)
    list.reload()
  }

  function chooseKind(filter: PeriodFilter, kind: number | string): void {
    query[filter.kinds!.field] = kind
    setRange(filter, period.value, filter.range.map((field) => query[field] ?? '') as Range)
    list.reload()
  }

  /**
   * Resets all filters, then applies `given`: for "重置" and for pages that open a filtered list. Such pages count records of all time,
   * so with `given` the list starts with its longest period.
   */
  function reset(given?: Query): void {
    for (const key of Object.keys(query)) query[key] = initial[key]
    for (const filter of bar) if ('view' in filter) filter.view.value = filter.options[0].value
    startPeriod(given ? periodFilter && (periodFilter.periods ?? periods).at(-1) : periodFilter?.endless ? '' : undefined)
    resetDrawer(given)
    Object.assign(query, given)
    list.reload()
  }

  /** Sets initial values that aren't known at setup, such as the default warehouse. A reset returns to them. */
  function setDefaults(given: Query): void {
    defaultFilter.value = bar.find((filter): filter is ChoiceFilter => 'field' in filter && String(filter.field) in given)
    Object.assign(initial, given)
    Object.assign(query, given)
    list.reload()
  }

  const defaultFilter = shallowRef<ChoiceFilter>()
  /** Returns the name of the value set by `setDefaults`. The list shows it, because users didn't choose it and it hides rows. */
  const defaultLabel = () => (defaultFilter.value && chosenIn(defaultFilter.value) ? labelOf(defaultFilter.value) : undefined)

  /** Called after the user has changed the default period. */
  function resetPeriod(): void {
    startPeriod()
    list.reload()
  }

  return reactive({
    ...inDrawer,
    bar: markRaw(bar),
    drawer: markRaw(drawer),
    query,
    /** the chosen period's name */
    period,
    defaults: typeof periodFilter?.starts === 'object' && periodFilter.starts.describe ? periodFilter.starts : undefined,
    titleOf,
    chosenIn,
    choose,
    chooseSeveral,
    openPage,
    choosePeriod,
    chooseKind,
    setDefaults,
    defaultLabel,
    reset,
    resetPeriod,
  })
}

export type Filters = ReturnType<typeof useFilters>
