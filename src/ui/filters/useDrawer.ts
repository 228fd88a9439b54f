import { computed, reactive } from 'vue'
import type { Range } from '@/common/periods'
import { usePage, type Query } from '@/kit/pages'
import type { Route } from '@/kit/routes'
import { cachedOptions, type Option, type OptionSource } from '@/ui/options'

/** One entry of the drawer. */
export type DrawerFilter = {
  name: string
  field: string
  /** a second key that gets the same value */
  alsoField?: string
  /**
   * `field` of another entry. When that entry changes, this one is cleared; while that entry is empty, this one is disabled. A picker
   * without `when` gets the other entry's value as `type`.
   */
  dependsOn?: string
  /** Shown only while the entry named by `dependsOn` has this value. A picker opens by itself when the user chooses that value. */
  when?: number
} & (
  | { options: OptionSource; multiple?: boolean; search?: boolean }
  /** `inner`: not only leaves can be chosen */
  | { tree: OptionSource; inner?: boolean }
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

/** The choices in a list's filter drawer, and how they get into the list's query. */
export function useDrawer(list: { query: object; reload: () => unknown }, entries: DrawerFilter[]) {
  const page = usePage()
  const query = list.query as Record<string, unknown>
  const initial = { ...query }
  const choices = reactive<Choices>({})

  const valueOf = (field: string) => choices[field]?.value
  const isShown = ({ dependsOn, when }: DrawerFilter) => when === undefined || valueOf(dependsOn!) === when
  const isOpen = ({ dependsOn }: DrawerFilter) => !dependsOn || Boolean(valueOf(dependsOn))

  const keysOf = (filter: DrawerFilter) => ('range' in filter ? filter.range : [filter.field, filter.alsoField ?? filter.field])
  const sent = (filter: DrawerFilter) => keysOf(filter).map((key) => String(query[key] ?? ''))

  /** Whether the filter is applied and excludes rows. The value 0 can do so, too: for some filters it means "无" (none). */
  function isNarrowing(filter: DrawerFilter): boolean {
    const all = 'options' in filter && cachedOptions(filter.options).find(({ label }) => label === '全部')
    return keysOf(filter).some((key) => query[key] !== initial[key] && !['', String(all && all.value)].includes(String(query[key] ?? '')))
  }

  /** Stores a choice. The drawer keeps it even if it is closed without "确定", but the list changes only with `apply`. */
  function pick(filter: DrawerFilter, choice: Choice): void {
    forget(filter)
    choices[filter.field] = choice
    const next = entries.find((other) => 'picker' in other && other.dependsOn === filter.field && other.when === choice.value)
    if (next) openPicker(next)
  }

  function pickOptions(filter: DrawerFilter, options: Option[]): void {
    const labels = options.map(({ label }) => label)
    const values = options.map(({ value }) => value)
    if ('options' in filter && filter.multiple) pick(filter, { label: labels.join(','), value: values })
    else pick(filter, { label: labels[0] === '全部' ? '' : labels[0], value: values[0] })
  }

  function forget({ field }: DrawerFilter): DrawerFilter[] {
    const emptied = entries.filter((other) => other.field === field || other.dependsOn === field)
    for (const other of emptied) delete choices[other.field]
    return emptied
  }

  /** Registered before the user taps: if the app reloads while the picker is open, the new page must still receive the answer. */
  const openPage = Object.fromEntries(
    entries.map((filter) => [
      filter.name,
      page.onPick<Choice>(`filter ${filter.name}`, ({ label, value }) => pick(filter, { label, value })),
    ]),
  )

  function openPicker(filter: DrawerFilter): void {
    if (!('picker' in filter)) return
    const type = filter.dependsOn && filter.when === undefined ? valueOf(filter.dependsOn) : undefined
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

  /** Clears an entry and those that depend on it. If the list was filtered by them, it is reloaded at once. */
  function clear(filter: DrawerFilter): void {
    const emptied = forget(filter)
    if (!emptied.flatMap(sent).some(Boolean)) return
    emptied.forEach(write)
    list.reload()
  }

  /** Resets the drawer to the list's initial values, or to `given`. */
  function resetDrawer(given?: Query): void {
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
      const option = 'options' in filter && cachedOptions(filter.options).find(({ value }) => value === values[filter.field])
      if (option) choices[filter.field] = option
      if ('switch' in filter && values[filter.field] !== undefined) choices[filter.field] = { label: '', value: values[filter.field] }
    }
  }
  showChosen(query)

  /** Whether something chosen in the drawer narrows the list. */
  const narrowed = computed(() => entries.some(isNarrowing))
  return { choices, narrowed, isShown, isOpen, pick, pickOptions, openPicker, apply, clear, resetDrawer }
}
