import { computed, reactive } from 'vue'
import type { Range } from '@/common/periods'
import { usePage, type Query } from '@/kit/pages'
import type { Route } from '@/kit/routes'
import { knownOptions, type Option, type Source } from '@/ui/options'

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
  | { picker: Route; query?: Query }
  | { range: [start: string, end: string] }
  | { switch: readonly [on: number, off: number] }
  | { input: 'text' | 'number'; unit?: string; placeholder?: string }
)

export interface Choice {
  label: string
  value: unknown
}

export type Choices = Record<string, Choice>

/** What is chosen in a list's drawer, and what of it the list's query asks for. */
export function useDrawer(list: { query: object; reload: () => unknown }, entries: DrawerFilter[]) {
  const page = usePage()
  const query = list.query as Record<string, unknown>
  const initial = { ...query }
  const choices = reactive<Choices>({})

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
    const next = entries.find((other) => 'picker' in other && other.of === filter.field && other.when === choice.value)
    if (next) openPicker(next)
  }

  function pickOptions(filter: DrawerFilter, options: Option[]): void {
    const labels = options.map(({ label }) => label)
    const values = options.map(({ value }) => value)
    if ('options' in filter && filter.multiple) pick(filter, { label: labels.join(','), value: values })
    else pick(filter, { label: labels[0] === '全部' ? '' : labels[0], value: values[0] })
  }

  function forget({ field }: DrawerFilter): DrawerFilter[] {
    const emptied = entries.filter((other) => other.field === field || other.of === field)
    for (const other of emptied) delete choices[other.field]
    return emptied
  }

  /** Ready before they are tapped: the answer may find a page that a reload has built anew. */
  const openPage = Object.fromEntries(
    entries.map((filter) => [
      filter.name,
      page.picks<Choice>(`filter ${filter.name}`, ({ label, value }) => pick(filter, { label, value })),
    ]),
  )

  function openPicker(filter: DrawerFilter): void {
    if (!('picker' in filter)) return
    const type = filter.of && filter.when === undefined ? valueOf(filter.of) : undefined
    void openPage[filter.name](filter.picker, { type, ...filter.query } as Query)
  }

  function write(filter: DrawerFilter): void {
    const value = valueOf(filter.field) ?? ''
    keysOf(filter).forEach((key, index) => (query[key] = 'range' in filter ? ((value as Range)[index] ?? '') : value))
  }

  function apply(): void {
    entries.forEach(write)
    list.reload()
  }

  /** Emptied entries leave the query at once. */
  function clear(filter: DrawerFilter): void {
    const emptied = forget(filter)
    if (!emptied.flatMap(sent).some(Boolean)) return
    emptied.forEach(write)
    list.reload()
  }

  /** Back to what the list began with, or with these values chosen instead. */
  function startWith(given?: Query): void {
    for (const filter of entries) {
      delete choices[filter.field]
      for (const key of keysOf(filter)) {
        if (given || initial[key] === undefined) delete query[key]
        else query[key] = initial[key]
      }
    }
    showChosen(given ?? initial)
  }

  function showChosen(values: Query): void {
    for (const filter of entries) {
      const option = 'options' in filter && knownOptions(filter.options).find(({ value }) => value === values[filter.field])
      if (option) choices[filter.field] = option
      if ('switch' in filter && values[filter.field] !== undefined) choices[filter.field] = { label: '', value: values[filter.field] }
    }
  }
  showChosen(query)

  /** Whether something chosen in the drawer narrows the list. */
  const narrowed = computed(() => entries.some(isNarrowing))
  return { choices, narrowed, isShown, isOpen, pick, pickOptions, openPicker, apply, clear, startWith }
}
