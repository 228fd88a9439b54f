import { computed, isReactive, onBeforeMount, onScopeDispose, reactive, ref, shallowRef, type Ref } from 'vue'
import { isBuiltAhead, whenShownAgain } from '@/kit/pages'
import { isRefused, type Endpoint, type Reply, type RequestOptions } from '@/kit/request'

type Total = { count?: number | { count: number } }

/** The type of the rows in a list reply, whose `data` is the list itself or contains it. */
type RowOf<D> = D extends (infer T)[] ? T : D extends { list: (infer T)[] } ? T : never

export interface PagedListOptions<Q, T> {
  /** The initial query. To change it, write to `list.query` and call `reload`. Lists that get the same `reactive` object share it. */
  query?: Q
  /** The key of a row: the name of a field, or a function, for example with `jointKey`. */
  key: (keyof T & string) | ((row: T) => string | undefined)
  /** Rows per page; `Infinity` for endpoints that return all rows at once. */
  limit?: number
  /** Prepares loaded rows, for example adds fields that the server doesn't know. */
  prepare?: (row: T) => T
  /** Don't load at once: the page calls `reload` when it needs the rows. */
  lazy?: boolean
}

/** Joins several fields to the key of a row. `undefined`: one of them is missing. */
export const jointKey = (...parts: unknown[]) => (parts.some((part) => part == null) ? undefined : parts.join('/'))

/** What a component needs to show such a list. */
export interface PagedRows<T> {
  query: object
  rows: T[]
  state: 'loading' | 'more' | 'end' | 'failed'
  reason?: string
  isFirstPagePending: boolean
  outdated: boolean
  reload: () => Promise<void>
  refresh: () => Promise<void>
  more: () => Promise<void>
  retry: () => void
  shorten: () => void
}

/** What a page can do with the displayed rows: `useTemplateRef<RowView<Order>>('rows')`. */
export interface RowView<T> {
  reveal: (row: T) => void
}

/**
 * A list that loads page by page. It holds the query, the rows and their total number, ignores stale replies, and knows whether it is
 * loading, complete or failed.
 */
export function usePagedList<P, D, Q extends Partial<P> & object>(endpoint: Endpoint<P, D>, options: PagedListOptions<Q, RowOf<D>>) {
  type T = RowOf<D>
  const limit = options.limit ?? 10
  const keyOf = (row: T) => (typeof options.key === 'function' ? options.key(row) : row[options.key as keyof T])
  const query = (isReactive(options.query) ? options.query : reactive({ ...options.query })) as Q
  const rows = ref([]) as Ref<T[]>
  /** Number of all rows that match the query; `undefined` until the server has replied. */
  const count = ref<number>()
  /** `data` of the last reply, for the totals that some lists show. */
  const data = shallowRef<D>()
  const state = ref<'loading' | 'more' | 'end' | 'failed'>('loading')
  /** Why the server refused the last request, for example because of a missing right. */
  const reason = ref('')
  /** The query of the last request, as JSON. */
  const requestedQuery = ref('')
  /** The query that the displayed rows belong to, and how many of its pages have loaded; 0 while the list is loaded from the start. */
  const loaded = shallowRef({ query: '', pages: 0 })
  /** The value of `count` when the first page was last loaded. */
  let countAtStart = 0
  /** True until the first rows of the current query have loaded. */
  const isFirstPagePending = computed(() => loaded.value.pages === 0)
  /** True while a new query is loading and the rows and sums of the old one are still displayed. */
  const outdated = computed(() => state.value === 'loading' && count.value !== undefined && requestedQuery.value !== loaded.value.query)
  /** Number of the latest request. Replies to earlier ones are stale and ignored. */
  let latestRequest = 0
  /** The running refresh of the displayed rows, unless another request has replaced it. */
  let refreshing: Promise<void> | undefined

  async function load(page: number, request?: RequestOptions): Promise<void> {
    const thisRequest = ++latestRequest
    requestedQuery.value = JSON.stringify(query)
    refreshing = undefined
    state.value = 'loading'
    try {
      const { reply, size } = await fetchPage(page, request)
      if (thisRequest !== latestRequest) return
      const arrived = rowsOf<T>(reply).map(prepare)
      const isFromStart = size === page * limit
      rows.value = page === 1 ? arrived : [...new Set([...(isFromStart ? [] : rows.value), ...upToDate(arrived)])]
      finish(reply, page, arrived.length < size)
      if (isFromStart) countAtStart = count.value!
    } catch (error) {
      if (thisRequest !== latestRequest) return
      // Remove the rows of the old query: they would look like the result of the new one.
      if (requestedQuery.value !== loaded.value.query) {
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

  /**
   * Requests a page. If rows have left the list since the one before, for example because a colleague has approved them, the server
   * would skip as many others. Then all pages up to this one are requested together.
   */
  async function fetchPage(page: number, request?: RequestOptions): Promise<{ reply: Reply<D>; size: number }> {
    const thisRequest = latestRequest
    const reply = await fetchRows(page, limit, request)
    if (page === 1 || thisRequest !== latestRequest || (totalOf(reply) ?? Infinity) >= count.value!) return { reply, size: limit }
    const size = page * limit
    const whole = await fetchRows(1, size, request)
    // Some servers return fewer rows at a time than requested.
    return rowsOf(whole).length < Math.min(size, totalOf(whole)!) ? { reply, size: limit } : { reply: whole, size }
  }

  function finish(reply: Reply<D>, page: number, short: boolean): void {
    const total = totalOf(reply)
    data.value = reply.data
    count.value = total ?? rows.value.length
    loaded.value = { query: requestedQuery.value, pages: page }
    state.value = short || (total !== undefined && rows.value.length >= total) ? 'end' : 'more'
  }

  /** The fields that come from the server. All others were added by the app. */
  const sentFields = new Set<keyof T>()

  function prepare(row: T): T {
    for (const field in row) sentFields.add(field)
    return options.prepare?.(row) ?? row
  }

  /** Whether a row has a key. Servers may leave it out, and such rows must not be taken for one another. */
  const hasKey = (key: unknown) => key !== undefined && key !== null && key !== ''

  /** Updates rows that are already loaded in place, so that fields added by the app are kept. */
  function upToDate(arrived: T[]): T[] {
    const known = new Map(rows.value.map((row) => [keyOf(row), row]))
    return arrived.map((row) => {
      const key = keyOf(row)
      const old = hasKey(key) ? known.get(key) : undefined
      // Several rows may have the same key, as those of deleted documents do. So each loaded row is used only once.
      known.delete(key)
      if (!old) return row
      // What the server has left out this time is gone, for example the id of a price that was deleted.
      for (const field of sentFields) if (row[field] === undefined) delete old[field]
      return Object.assign(old, row)
    })
  }

  /** Loads the list from the first page, for example after a change of the query. The old rows stay until the new ones have loaded. */
  function reload(): Promise<void> {
    loaded.value = { ...loaded.value, pages: 0 }
    return load(1)
  }

  /** Loads the next page, if there is one and no page is loading. Waits for a running refresh, which would become stale otherwise. */
  async function more(): Promise<void> {
    if (state.value !== 'more') return
    if (refreshing) state.value = 'loading'
    while (refreshing) await refreshing
    if (state.value === 'more') await load(loaded.value.pages + 1)
  }

  function retry(): void {
    if (isFirstPagePending.value) return void load(1)
    state.value = 'more'
    void more()
  }

  /** Loads the displayed rows again, to show changes without losing the scroll position. */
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
    const { query: shown, pages } = loaded.value
    requestedQuery.value = JSON.stringify(query)
    if (!pages || requestedQuery.value !== shown) return reload()
    const thisRequest = ++latestRequest
    try {
      const { reply, size } = await fetchShown(Math.max(pages * limit, rows.value.length), request)
      if (thisRequest !== latestRequest) return
      const arrived = rowsOf<T>(reply).map(prepare)
      const total = totalOf(reply)
      // The server returns fewer rows at a time than requested: load page by page again.
      if (total !== undefined && arrived.length < Math.min(size, total)) return await reload()
      rows.value = upToDate(arrived)
      // Count only full pages. The next page may then begin with rows that are already loaded.
      finish(reply, Math.floor(size / limit) || pages, arrived.length < size)
      countAtStart = count.value!
    } catch (error) {
      if (thisRequest === latestRequest && state.value === 'loading') state.value = 'more'
      throw error
    }
  }

  /** Requests the displayed rows again, plus as many as were added since: new rows push down others, which may be ticked. */
  async function fetchShown(shown: number, request?: RequestOptions, size = shown): Promise<{ reply: Reply<D>; size: number }> {
    const thisRequest = latestRequest
    const reply = await fetchRows(1, size, request)
    const total = totalOf(reply) ?? 0
    const needed = Math.min(shown + total - countAtStart, total)
    return needed > size && thisRequest === latestRequest ? fetchShown(shown, request, needed) : { reply, size }
  }

  /** Drops all but the first three pages, because all loaded rows are requested again each time the page is shown. */
  function shorten(): void {
    if (state.value === 'loading' || rows.value.length <= 3 * limit) return
    rows.value = rows.value.slice(0, 3 * limit)
    loaded.value = { ...loaded.value, pages: 3 }
    state.value = 'more'
  }

  /** Refreshes the list and returns the row's current state, or the old row if it is no longer in the list. */
  async function latest(row: T): Promise<T> {
    await refresh()
    const key = keyOf(row)
    return (hasKey(key) && rows.value.find((other) => keyOf(other) === key)) || row
  }

  onScopeDispose(() => latestRequest++)
  // The user didn't ask for this refresh: if it fails, no message appears and the rows stay as they are.
  whenShownAgain(() => latestRequest && void refresh({ hideMsg: true }).catch(() => {}))
  // Load after the page's setup, which may still change the query, but before the first render.
  if (!options.lazy) {
    const request = { hideMsg: isBuiltAhead() }
    onBeforeMount(() => latestRequest || void load(1, request).catch(() => {}))
  }

  return reactive({
    query,
    rows,
    count,
    data,
    state,
    reason,
    isFirstPagePending,
    outdated,
    reload,
    refresh: () => refresh(),
    latest,
    more,
    retry,
    shorten,
  })
}

/** Combines a list with the separate endpoint for its sums, so that `list.data.sums` always belongs to the displayed rows. */
export function withSums<P, D extends object, S>(list: Endpoint<P, D>, sums: Endpoint<P, S>): Endpoint<P, D & { sums: S }> {
  const ask = async (...given: Parameters<Endpoint<P, D>>) => {
    const [rows, summed] = await Promise.all([list(...given), sums(...(given as Parameters<Endpoint<P, S>>))])
    return { ...rows, data: { ...rows.data, sums: summed.data } }
  }
  return Object.assign(ask, { method: list.method, path: list.path })
}

/** Adapts an endpoint to `usePagedList`: `listOf` returns the rows and their number from its reply, and other data if needed. */
export const asListEndpoint = <P, D, M, L extends { list: unknown[]; count?: number }>(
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
