import { computed, ref, shallowReactive, watch, type Ref } from 'vue'

export interface Option {
  label: string
  value: number | string
  children?: Option[]
}

/** Options at hand, or what fetches them when a chooser opens. */
export type Source = Option[] | (() => Option[] | Promise<Option[]>)

const fetched = shallowReactive(new WeakMap<Source, Option[]>())

/** What a source offered last. */
export const knownOptions = (source: Source): Option[] => (typeof source === 'function' ? (fetched.get(source) ?? []) : source)

/** Asks a source, and remembers what it offers for everybody who names a value by it. */
export async function fetchOptions(source: Source): Promise<Option[]> {
  if (typeof source !== 'function') return source
  const options = await source()
  fetched.set(source, options)
  return options
}

/** Shows what is known at once and asks again at each opening: a chooser is there at once and still offers what is new. */
export function useOptions(source: Source, open: Ref<boolean> = ref(true)) {
  const options = computed(() => knownOptions(source))
  const state = ref(typeof source === 'function' ? '加载中...' : '暂无数据')

  async function ask() {
    if (typeof source !== 'function') return
    try {
      await fetchOptions(source)
      state.value = '暂无数据'
    } catch {
      state.value = '加载失败，请重新打开'
    }
  }
  watch(open, (is) => is && ask(), { immediate: true })

  return { options, ask, hint: computed(() => (options.value.length ? '' : state.value)) }
}

/** The nodes from the top of a tree down to a value: of options, or with `key` of records. */
export function pathTo<T extends { children?: T[] }>(nodes: T[], value: unknown, key: keyof T = 'value' as never): T[] {
  for (const node of nodes) {
    if (node[key] === value) return [node]
    const below = pathTo(node.children ?? [], value, key)
    if (below.length) return [node, ...below]
  }
  return []
}

type Named<K extends string> = { name: string; children?: Named<K>[] } & Record<K, number>

/** The server's lists and trees of named records as options. */
export const named = <K extends string>(rows: Named<K>[], key: K): Option[] =>
  rows.map((row) => ({ label: row.name, value: row[key], ...(row.children?.length && { children: named(row.children, key) }) }))

/** The same choices for a filter bar, which lifts a filter with "全部". */
export function withAll(ask: () => Promise<Option[]>, value: 0 | '' = 0) {
  return async (): Promise<Option[]> => [{ label: '全部', value }, ...(await ask())]
}
