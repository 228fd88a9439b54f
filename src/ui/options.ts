import { computed, ref, shallowReactive, watch, type Ref } from 'vue'

export interface Option {
  label: string
  value: number | string
  children?: Option[]
}

/** A list of options, or a function that fetches them when a picker opens. */
export type OptionSource = Option[] | (() => Option[] | Promise<Option[]>)

const cache = shallowReactive(new WeakMap<OptionSource, Option[]>())

/** Returns the options that the source had when it was last asked; none if it hasn't been asked yet. */
export const cachedOptions = (source: OptionSource): Option[] => (typeof source === 'function' ? (cache.get(source) ?? []) : source)

/** Fetches the options of a source and caches them, so that `cachedOptions` can be used to show the name of a value. */
export async function fetchOptions(source: OptionSource): Promise<Option[]> {
  if (typeof source !== 'function') return source
  const options = await source()
  cache.set(source, options)
  return options
}

/** Gives a picker the cached options at once, and fetches them again each time it opens. */
export function useOptions(source: OptionSource, open: Ref<boolean> = ref(true)) {
  const options = computed(() => cachedOptions(source))
  const state = ref(typeof source === 'function' ? '加载中...' : '暂无数据')

  async function load() {
    if (typeof source !== 'function') return
    try {
      await fetchOptions(source)
      state.value = '暂无数据'
    } catch {
      state.value = '加载失败，请重新打开'
    }
  }
  watch(open, (is) => is && load(), { immediate: true })

  return { options, load, hint: computed(() => (options.value.length ? '' : state.value)) }
}

/** Returns the nodes from the top of a tree down to the one with this value; [] if there is none. `key` is the field to compare. */
export function pathTo<T extends { children?: T[] }>(nodes: T[], value: unknown, key: keyof T = 'value' as never): T[] {
  for (const node of nodes) {
    if (node[key] === value) return [node]
    const below = pathTo(node.children ?? [], value, key)
    if (below.length) return [node, ...below]
  }
  return []
}

type NamedRecord<K extends string> = { name: string; children?: NamedRecord<K>[] } & Record<K, number>

/** Converts a list or tree of named records from the server to options. */
export const toOptions = <K extends string>(rows: NamedRecord<K>[], key: K): Option[] =>
  rows.map((row) => ({ label: row.name, value: row[key], ...(row.children?.length && { children: toOptions(row.children, key) }) }))

/** Adds the option "全部", which removes a filter, in front of the options that `load` returns. */
export function withAll(load: () => Promise<Option[]>, value: 0 | '' = 0) {
  return async (): Promise<Option[]> => [{ label: '全部', value }, ...(await load())]
}
