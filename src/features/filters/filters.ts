import { markRaw, reactive, ref } from 'vue'
import { isPeriod, periodRange, type Period, type Range } from '@/common/periods'
import { usePage, type Query } from '@/kit/pages'
import { knownOptions, pathTo, type Option, type Source } from '@/ui/options'
import { defaultPeriod, type DefaultPeriod } from './defaultPeriod'
import { useDrawer, type DrawerFilter } from './useDrawer'

/** One drop-down of the bar. Its title gives way to the choice; an option "全部" brings it back. */
export type TopFilter =
  | { title: string; field: string; options: Source; search?: string }
  /** With three fields each level writes its own. */
  | { title: string; field: string | [string, string, string]; tree: Source }
  | PeriodFilter

type ChoiceFilter = Exclude<TopFilter, PeriodFilter>

export interface PeriodFilter {
  title: string
  range: [start: string, end: string]
  /** what the list starts with */
  starts?: Period | DefaultPeriod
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
 *   <template #fixed><FilterBar :filters /></template>
 */
export function useFilters(list: { query: object; reload: () => unknown }, bar: TopFilter[], drawer: DrawerFilter[] = []) {
  const page = usePage()
  const query = list.query as Record<string, unknown>
  const initial = { ...query }
  const { startWith, ...inDrawer } = useDrawer(list, drawer)
  const period = ref('')
  const periodFilter = bar.find((filter): filter is PeriodFilter => 'range' in filter)

  const startOf = ({ starts }: PeriodFilter) => (typeof starts === 'object' ? defaultPeriod(starts) : starts)

  function setRange(filter: PeriodFilter, label: string, [start, end]: Range): void {
    period.value = label
    query[filter.range[0]] = start
    query[filter.range[1]] = end
  }

  function startPeriod(): void {
    const start = periodFilter && startOf(periodFilter)
    period.value = ''
    if (start) setRange(periodFilter, start, periodRange(start))
  }
  startPeriod()

  /** A tab stays open for days. Its "近30天" moves on with them, for whatever asks for the list next. */
  function followDay(): void {
    if (!periodFilter || !isPeriod(period.value)) return
    const days = periodRange(period.value).map((moment) => moment.slice(0, 10))
    periodFilter.range.forEach((field, end) => (query[field] = days[end] + String(query[field]).slice(10)))
  }
  page.onShow(followDay)
  addEventListener('visibilitychange', followDay)
  page.onUnload(() => removeEventListener('visibilitychange', followDay))

  // ——— the bar ———

  function titleOf(filter: TopFilter): string {
    const label = 'range' in filter ? period.value : labelOf(filter)
    return !label || label === '全部' ? filter.title : label
  }

  const labelOf = (filter: ChoiceFilter) =>
    pathTo(knownOptions('options' in filter ? filter.options : filter.tree), chosenIn(filter)).at(-1)?.label

  /** The value in force; of several levels the lowest. */
  const chosenIn = ({ field }: ChoiceFilter) =>
    typeof field === 'string' ? query[field] : field.map((level) => query[level]).findLast(Boolean)

  function choose(filter: ChoiceFilter, path: Option[]): void {
    if (typeof filter.field === 'string') query[filter.field] = path.at(-1)!.value
    else filter.field.forEach((field, level) => (query[field] = path[level]?.value || ''))
    list.reload()
  }

  function choosePeriod(filter: PeriodFilter, label: string, range: Range): void {
    setRange(filter, label, range)
    list.reload()
  }

  /** Back to how the list began, then with these values chosen: for "重置" and for pages that open a list filtered. */
  function restart(given: Query = {}): void {
    for (const key of Object.keys(query)) query[key] = initial[key]
    startPeriod()
    startWith(given)
    Object.assign(query, given)
    list.reload()
  }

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
    choosePeriod,
    restart,
    restartPeriod,
  })
}

export type Filters = ReturnType<typeof useFilters>
