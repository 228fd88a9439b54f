import { computed, markRaw, reactive, ref } from 'vue'
import { isPeriod, periodRange, type Period, type Range } from '@/common/periods'
import { navigateTo, usePage, type PageEvents, type Query } from '@/kit/pages'
import type { Route } from '@/kit/routes'
import { knownOptions, pathTo, type Option, type Source } from '@/ui/options'
import { defaultPeriod, type DefaultPeriod } from './defaultPeriod'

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

type PickerEvent = {
  [E in keyof PageEvents]: PageEvents[E] extends { label: string; value: number } ? E : never
}[keyof PageEvents]

/** One entry of the drawer. */
export type DrawerFilter = {
  name: string
  field: string
  /** a second key that gets the same value */
  also?: string
  /** Belongs to another entry's choice: emptied when that changes, out of reach until it is made. A picker gets it as `type`. */
  of?: string
  /** Shown only while that choice is this one. */
  when?: number
} & (
  | { options: Source; multiple?: boolean; search?: boolean }
  /** `inner`: not only leaves can be chosen */
  | { tree: Source; inner?: boolean }
  | { picker: Route; query?: Query; answer: PickerEvent }
  | { range: [start: string, end: string] }
  | { input: 'text' | 'number'; unit?: string; placeholder?: string }
)

export interface Choice {
  label: string
  value: unknown
}

export type Choices = Record<string, Choice>

/** Drawers whose choices several pages share on purpose. */
export const sharedChoices = new Map<DrawerFilter[], Choices>()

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
  const period = ref('')
  const choices = sharedChoices.get(drawer) ?? reactive<Choices>({})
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

  // ——— the drawer ———

  const valueOf = (field: string) => choices[field]?.value
  const isShown = ({ of, when }: DrawerFilter) => when === undefined || valueOf(of!) === when
  const isOpen = ({ of }: DrawerFilter) => !of || Boolean(valueOf(of))

  const keysOf = (filter: DrawerFilter) => ('range' in filter ? filter.range : [filter.field, filter.also ?? filter.field])
  const sent = (filter: DrawerFilter) => keysOf(filter).map((key) => String(query[key] ?? ''))

  /** Whether its choice is in force and leaves rows out. A 0 may do that too, as "无" does. */
  function isNarrowing(filter: DrawerFilter): boolean {
    const all = 'options' in filter && knownOptions(filter.options).find(({ label }) => label === '全部')
    return keysOf(filter).some((key) => query[key] !== initial[key] && !['', String(all && all.value)].includes(String(query[key] ?? '')))
  }

  /** A choice stays in the drawer however that closes; the list follows on `apply`. */
  function pick(filter: DrawerFilter, choice: Choice): void {
    forget(filter)
    choices[filter.field] = choice
    const next = drawer.find((other) => 'picker' in other && other.of === filter.field && other.when === choice.value)
    if (next) openPicker(next)
  }

  function pickOptions(filter: DrawerFilter, options: Option[]): void {
    const labels = options.map(({ label }) => label)
    const values = options.map(({ value }) => value)
    if ('options' in filter && filter.multiple) pick(filter, { label: labels.join(','), value: values })
    else pick(filter, { label: labels[0] === '全部' ? '' : labels[0], value: values[0] })
  }

  function forget({ field }: DrawerFilter): DrawerFilter[] {
    const emptied = drawer.filter((other) => other.field === field || other.of === field)
    for (const other of emptied) delete choices[other.field]
    return emptied
  }

  function openPicker(filter: DrawerFilter): void {
    if (!('picker' in filter)) return
    // The page may wait for the same event on its own account: whoever opened the picker last gets the answer.
    page.on(filter.answer, ({ label, value }) => pick(filter, { label, value }))
    const type = filter.of && filter.when === undefined ? valueOf(filter.of) : undefined
    void navigateTo(filter.picker, { type, ...filter.query })
  }

  function write(filter: DrawerFilter): void {
    const value = valueOf(filter.field) ?? ''
    keysOf(filter).forEach((key, index) => (query[key] = 'range' in filter ? ((value as Range)[index] ?? '') : value))
  }

  function apply(): void {
    drawer.forEach(write)
    list.reload()
  }

  /** Emptied entries leave the query at once. */
  function clear(filter: DrawerFilter): void {
    const emptied = forget(filter)
    if (!emptied.flatMap(sent).some(Boolean)) return
    emptied.forEach(write)
    list.reload()
  }

  /** Back to how the list began, then with these values chosen: for "重置" and for pages that open a list filtered. */
  function restart(given: Query = {}): void {
    for (const key of Object.keys(query)) query[key] = initial[key]
    for (const filter of drawer) {
      delete choices[filter.field]
      for (const key of keysOf(filter)) delete query[key]
    }
    startPeriod()
    for (const [field, value] of Object.entries(given)) {
      query[field] = value
      const filter = drawer.find((entry) => entry.field === field)
      const option = filter && 'options' in filter && knownOptions(filter.options).find((one) => one.value === value)
      if (option) choices[field] = option
    }
    list.reload()
  }

  /** After the staff member has changed what the list starts with. */
  function restartPeriod(): void {
    startPeriod()
    list.reload()
  }

  return reactive({
    bar: markRaw(bar),
    drawer: markRaw(drawer),
    query,
    choices,
    /** the chosen period's name */
    period,
    /** Whether something chosen in the drawer narrows the list. */
    narrowed: computed(() => drawer.some(isNarrowing)),
    defaults: typeof periodFilter?.starts === 'object' && periodFilter.starts.describe ? periodFilter.starts : undefined,
    titleOf,
    chosenIn,
    choose,
    choosePeriod,
    isShown,
    isOpen,
    pick,
    pickOptions,
    openPicker,
    apply,
    clear,
    restart,
    restartPeriod,
  })
}

export type Filters = ReturnType<typeof useFilters>
