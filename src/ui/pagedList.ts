import { computed, isReactive, onBeforeMount, onScopeDispose, reactive, ref, shallowRef, type Ref } from 'vue'
import { isBuiltAhead, whenShownAgain } from '@/kit/pages'
import { isRefused, type Endpoint, type Reply, type RequestOptions } from '@/kit/request'

type Total = { count?: number | { count: number } }

/** The rows of a list reply, wherever its endpoint puts them. */
type RowOf<D> = D extends (infer T)[] ? T : D extends { list: (infer T)[] } ? T : never

export interface PagedListOptions<Q, T> {
  /** What the list starts with; the page changes `list.query` and calls `reload`. Lists that are given one `reactive` share it. */
  query?: Q
  /** What tells rows apart: a field, or several together. */
  key: (keyof T & string) | ((row: T) => string | undefined)
  /** Rows a page; `Infinity` for endpoints that give all rows at once. */
  limit?: number
  /** Prepares arriving rows, for fields that live only on the phone. */
  prepare?: (row: T) => T
  /** Wait for the first `reload` of the page. */
  lazy?: boolean
}

/** The key of rows that several fields tell apart; none where one of them lacks. */
export const jointKey = (...parts: unknown[]) => (parts.some((part) => part == null) ? undefined : parts.join('/'))

/** What draws such a list needs of it. */
export interface PagedRows<T> {
  query: object
  rows: T[]
  state: 'loading' | 'more' | 'end' | 'failed'
  reason?: string
  fresh: boolean
  outdated: boolean
  reload: () => Promise<void>
  refresh: () => Promise<void>
  more: () => Promise<void>
  retry: () => void
  shorten: () => void
}

/** What a page can do with the rows on show: `useTemplateRef<RowView<Order>>('rows')`. */
export interface RowView<T> {
  reveal: (row: T) => void
  /** Holds those in sight where they are while others leave above them. */
  keepPlace: (change: () => Promise<void>) => Promise<void>
}

/**
 * A list that loads page by page. It owns query, rows and total, takes a reply only for the current query, and
 * knows whether it is loading, at its end or failed.
 */
export function usePagedList<P, D, Q extends Partial<P> & object>(endpoint: Endpoint<P, D>, options: PagedListOptions<Q, RowOf<D>>) {
  type T = RowOf<D>
  const limit = options.limit ?? 10
  const keyOf = (row: T) => (typeof options.key === 'function' ? options.key(row) : row[options.key as keyof T])
  const query = (isReactive(options.query) ? options.query : reactive({ ...options.query })) as Q
  const rows = ref([]) as Ref<T[]>
  /** All that the query finds, once the server has said so. */
  const count = ref<number>()
  /** `data` of the last reply, for the totals that some lists show. */
  const data = shallowRef<D>()
  const state = ref<'loading' | 'more' | 'end' | 'failed'>('loading')
  /** Why the server has refused, as for want of a right. */
  const reason = ref('')
  /** The query asked last, as text. */
  const asked = ref('')
  /** The one that the rows on show answer, and how many pages have come since the list was last asked from the first on. */
  const answered = shallowRef({ query: '', pages: 0 })
  /** How many there were when the first of those pages came. */
  let counted = 0
  /** True until the rows of the current query have come. */
  const fresh = computed(() => answered.value.pages === 0)
  /** True while the rows and sums on show answer another query than the one that is under way. */
  const outdated = computed(() => state.value === 'loading' && count.value !== undefined && asked.value !== answered.value.query)
  /** Counts the questions: a reply to an earlier one is dropped. */
  let turn = 0
  /** Set while the rows on show are asked for again, until another question takes their place. */
  let refreshing: Promise<void> | undefined

  async function load(page: number, request?: RequestOptions): Promise<void> {
    const mine = ++turn
    asked.value = JSON.stringify(query)
    refreshing = undefined
    state.value = 'loading'
    try {
      const reply = await fetchRows(page, limit, request)
      if (mine !== turn) return
      const arrived = rowsOf<T>(reply).map(options.prepare ?? ((row) => row))
      rows.value = page === 1 ? arrived : [...new Set([...rows.value, ...upToDate(arrived)])]
      finish(reply, page, arrived.length < limit)
      if (page === 1) counted = count.value!
    } catch (error) {
      if (mine !== turn) return
      // Rows of another query would pass for its own.
      if (asked.value !== answered.value.query) {
        rows.value = []
        count.value = undefined
        data.value = undefined
      }
      state.value = 'failed'
      reason.value = isRefused(error) ? error.message : ''
      throw error
    }
  }

  const fetchRows = (page: number, size: number, request?: RequestOptions) =>
    (endpoint as unknown as (params: object, request?: RequestOptions) => Promise<Reply<D>>)(
      { ...query, ...(size < Infinity && { page, limit: size }) },
      request,
    )

  function finish(reply: Reply<D>, page: number, short: boolean): void {
    const total = totalOf(reply)
    data.value = reply.data
    count.value = total ?? rows.value.length
    answered.value = { query: asked.value, pages: page }
    state.value = short || (total !== undefined && rows.value.length >= total) ? 'end' : 'more'
  }

  /** Servers may leave out what rows are told apart by: then none is taken for another. */
  const isNamed = (key: unknown) => key !== undefined && key !== null && key !== ''

  /** Rows that are known already are changed in place, so that what the phone noted in them stays. */
  function upToDate(arrived: T[]): T[] {
    const known = new Map(rows.value.map((row) => [keyOf(row), row]))
    return arrived.map((row) => {
      const key = keyOf(row)
      const old = isNamed(key) ? known.get(key) : undefined
      // Two rows may read alike, as those of deleted documents do.
      known.delete(key)
      return old ? Object.assign(old, row) : row
    })
  }

  /** From the first page, as after a change of the query. Rows on show stay until the new ones come. */
  function reload(): Promise<void> {
    answered.value = { ...answered.value, pages: 0 }
    return load(1)
  }

  /** The next page, when there is one and nothing is under way. A refresh first: its reply would be dropped. */
  async function more(): Promise<void> {
    if (state.value !== 'more') return
    if (refreshing) state.value = 'loading'
    while (refreshing) await refreshing
    if (state.value === 'more') await load(answered.value.pages + 1)
  }

  /** Again after a failure. */
  function retry(): void {
    if (fresh.value) return void load(1)
    state.value = 'more'
    void more()
  }

  /** Fetches again what is loaded, so that a changed record shows and the scroll position stays. */
  function refresh(request?: RequestOptions): Promise<void> {
    const done = fetchAgain(request)
    const settled = done
      .catch(() => {})
      .then(() => {
        if (refreshing === settled) refreshing = undefined
      })
    refreshing = settled
    return done
  }

  async function fetchAgain(request?: RequestOptions): Promise<void> {
    const { query: shown, pages } = answered.value
    asked.value = JSON.stringify(query)
    if (!pages || asked.value !== shown) return reload()
    const mine = ++turn
    try {
      const { reply, size } = await fetchShown(Math.max(pages * limit, rows.value.length), request)
      if (mine !== turn) return
      const arrived = rowsOf<T>(reply).map(options.prepare ?? ((row) => row))
      const total = totalOf(reply)
      // A server that gives fewer rows at a time than asked for.
      if (total !== undefined && arrived.length < Math.min(size, total)) return await reload()
      rows.value = upToDate(arrived)
      // Whole pages only: the next one may begin with rows that are here already.
      finish(reply, Math.floor(size / limit) || pages, arrived.length < size)
      counted = count.value!
    } catch (error) {
      if (mine === turn && state.value === 'loading') state.value = 'more'
      throw error
    }
  }

  /** The rows on show, and as many more as have come in since: these push others down, which may be ticked. */
  async function fetchShown(shown: number, request?: RequestOptions, size = shown): Promise<{ reply: Reply<D>; size: number }> {
    const reply = await fetchRows(1, size, request)
    const total = totalOf(reply) ?? 0
    const needed = Math.min(shown + total - counted, total)
    return needed > size ? fetchShown(shown, request, needed) : { reply, size }
  }

  /** Lets go of all but the first rows: what is on show is asked for again each time it is seen. */
  function shorten(): void {
    if (state.value === 'loading' || rows.value.length <= 3 * limit) return
    rows.value = rows.value.slice(0, 3 * limit)
    answered.value = { ...answered.value, pages: 3 }
    state.value = 'more'
  }

  /** A row as the server has it by now, as far as it still has it. */
  async function latest(row: T): Promise<T> {
    await refresh()
    const key = keyOf(row)
    return (isNamed(key) && rows.value.find((other) => keyOf(other) === key)) || row
  }

  onScopeDispose(() => turn++)
  // Nobody has asked for it: without a network the rows stay as they are.
  whenShownAgain(() => turn && void refresh({ hideMsg: true }).catch(() => {}))
  // After the page's setup, which may still complete the query, but before the page is drawn.
  if (!options.lazy) {
    const request = { hideMsg: isBuiltAhead() }
    onBeforeMount(() => turn || void load(1, request).catch(() => {}))
  }

  return reactive({
    query,
    rows,
    count,
    data,
    state,
    reason,
    fresh,
    outdated,
    reload,
    refresh: () => refresh(),
    latest,
    more,
    retry,
    shorten,
  })
}

/** For a list whose sums are a question of their own: `list.data.sums` are those of the rows on show. */
export function withSums<P, D extends object, S>(list: Endpoint<P, D>, sums: Endpoint<P, S>): Endpoint<P, D & { sums: S }> {
  const ask = async (...given: Parameters<Endpoint<P, D>>) => {
    const [rows, summed] = await Promise.all([list(...given), sums(...(given as Parameters<Endpoint<P, S>>))])
    return { ...rows, data: { ...rows.data, sums: summed.data } }
  }
  return Object.assign(ask, { method: list.method, path: list.path })
}

/** An endpoint that has its rows and their number elsewhere than lists do, or more beside them. */
export const listed = <P, D, M, L extends { list: unknown[]; count?: number }>(
  endpoint: Endpoint<P, D, M>,
  listOf: (reply: Reply<D> & M) => L,
) =>
  (async (...args: Parameters<typeof endpoint>) => {
    const reply = await endpoint(...args)
    return { ...reply, data: listOf(reply) }
  }) as unknown as Endpoint<P, L>

export function rowsOf<T>({ data }: Reply): T[] {
  if (Array.isArray(data)) return data as T[]
  return ((data as { list?: T[] } | null)?.list ?? []) as T[]
}

function totalOf(reply: Reply): number | undefined {
  const count = ((reply.data as Total | null)?.count ?? reply.count) as Total['count'] | null
  const total = typeof count === 'object' ? count?.count : count
  return total === undefined || total === null ? undefined : Number(total)
}
