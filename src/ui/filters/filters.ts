import { markRaw, reactive, ref, shallowRef, type Ref } from 'vue'
import { isPeriod, periodRange, type Period, type Range } from '@/common/periods'
import { usePage, type Query } from '@/kit/pages'
import type { Route } from '@/kit/routes'
import { knownOptions, pathTo, type Option, type Source } from '@/ui/options'
import { defaultPeriod, type DefaultPeriod } from './defaultPeriod'
import { useDrawer, type DrawerFilter } from './useDrawer'

export type { DrawerFilter }

export const periods: Period[] = ['昨日', '今日', '本月', '上月', '近7天', '近30天', '近3个月', '近半年', '近一年']

/** One drop-down of the bar. Its title gives way to the choice; an option "全部" brings it back. */
export type TopFilter =
  | { title: string; field: string; options: Source; search?: string }
  /** Changes what is shown of the rows, not what is asked. */
  | { title: string; view: Ref<Option['value']>; options: Option[]; search?: string }
  /** Any number of them, as a list. The title stays. */
  | { title: string; field: string; several: Source }
  /** A button for a page that picks the value and answers with its name. */
  | { title: string; field: string; picker: Route; query?: Query }
  /** With three fields each level writes its own. `inner`: not only leaves can be chosen. */
  | { title: string; field: string | [string, string, string]; tree: Source; inner?: boolean }
  | PeriodFilter

type ChoiceFilter = Exclude<TopFilter, PeriodFilter>

export interface PeriodFilter {
  title: string
  range: [start: string, end: string]
  /**
   * What the range can be about, as tabs above the periods: the first one, unless the list's query says otherwise. A
   * title that is one of their names follows the tab.
   */
  kinds?: { field: string; options: { label: string; value: number | string; days?: boolean }[] }
  /** sent as days alone, without times */
  days?: boolean
  /** what the list starts with */
  starts?: Period | DefaultPeriod
  /** "重置" leaves all time instead of it */
  endless?: boolean
  periods?: Period[]
  /** a custom range in moments instead of days */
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
  const { startWith, ...inDrawer } = useDrawer(list, drawer)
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

  /** A tab stays open for days. Its "近30天" moves on with them before the list looks again. */
  function followDay(): void {
    if (periodFilter && isPeriod(period.value)) setRange(periodFilter, period.value, periodRange(period.value))
  }
  page.onShow(followDay)
  addEventListener('visibilitychange', followDay)
  page.onUnload(() => removeEventListener('visibilitychange', followDay))

  // ——— the bar ———

  function titleOf(filter: TopFilter): string {
    const label = 'range' in filter ? period.value || kindNamed(filter) : labelOf(filter)
    return !label || label === '全部' ? filter.title : label
  }

  const kindNamed = (filter: PeriodFilter) => filter.kinds?.options.some(({ label }) => label === filter.title) && kindOf(filter)?.label

  function labelOf(filter: ChoiceFilter): string | undefined {
    if ('several' in filter) return
    if ('picker' in filter) return query[filter.field] ? picked[filter.field] : undefined
    return pathTo(knownOptions('options' in filter ? filter.options : filter.tree), chosenIn(filter)).at(-1)?.label
  }

  /** The value in force; of several levels the lowest. */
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

  function chooseSeveral({ field, several }: Extract<TopFilter, { several: Source }>, values: Option['value'][]): void {
    query[field] = knownOptions(several).flatMap(({ value }) => (values.includes(value) ? [value] : []))
    list.reload()
  }

  /** The names of what was picked on other pages. */
  const picked = reactive<Record<string, string>>({})
  /** Ready before they are tapped: the answer may find a page that a reload has built anew. */
  const openPage = Object.fromEntries(
    bar.flatMap((filter) => {
      if (!('picker' in filter)) return []
      const open = page.picks<Option>(filter.field, ({ label, value }) => {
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
   * Back to how the list began, then with these values chosen: for "重置" and for pages that open a list filtered. What
   * they count is not limited to a time: the list opens with its longest.
   */
  function restart(given?: Query): void {
    for (const key of Object.keys(query)) query[key] = initial[key]
    for (const filter of bar) if ('view' in filter) filter.view.value = filter.options[0].value
    startPeriod(given ? periodFilter && (periodFilter.periods ?? periods).at(-1) : periodFilter?.endless ? '' : undefined)
    startWith(given)
    Object.assign(query, given)
    list.reload()
  }

  /** What the list starts with, where only the server knows it; a reset comes back to it. */
  function begin(given: Query): void {
    begun.value = bar.find((filter): filter is ChoiceFilter => 'field' in filter && String(filter.field) in given)
    Object.assign(initial, given)
    Object.assign(query, given)
    list.reload()
  }

  const begun = shallowRef<ChoiceFilter>()
  /** Names the choice in such a filter. Nobody has asked for it, and it hides what is looked for elsewhere. */
  const begunWith = () => (begun.value && chosenIn(begun.value) ? labelOf(begun.value) : undefined)

  /** After the staff member has changed what the list starts with. */
  function restartPeriod(): void {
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
    begin,
    begunWith,
    restart,
    restartPeriod,
  })
}

export type Filters = ReturnType<typeof useFilters>
