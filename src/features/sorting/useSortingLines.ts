import { compare, plain, type Quantity } from '@/common/money'
import { useUserStore } from '@/features/session/user.store'
import { usePage } from '@/kit/pages'
import { RequestFailure } from '@/kit/request'
import { toast } from '@/kit/toast'
import { usePagedList } from '@/ui/pagedList'
import * as api from './sorting.api'
import { isSorted, type SortingLine } from './sorting'

/** The lines of one specification or one customer, as shown on the phone and as stored on the server. */
export function useSortingLines(query: api.LineQuery) {
  const user = useUserStore()
  const changes: Partial<SortingLine>[] = []
  /**
   * Loads lines and applies the changes that were made while the request was in flight. Without this, a stale reply would show
   * a sorted line as unsorted.
   */
  const getLines: typeof api.getSortDetail = Object.assign(async (...args: Parameters<typeof api.getSortDetail>) => {
    const earlierChanges = changes.length
    const reply = await api.getSortDetail(...args)
    for (const change of changes.slice(earlierChanges))
      Object.assign(reply.data.list.find(({ order_item_id }) => order_item_id === change.order_item_id) ?? {}, change)
    return reply
  }, api.getSortDetail)
  const list = usePagedList(getLines, { query, key: 'order_item_id' })
  usePage().onRefresh('sorting', list.refresh)

  const find = (id?: number) => list.rows.find(({ order_item_id }) => order_item_id === id)

  function change(line: SortingLine | undefined, fields: Partial<SortingLine>): void {
    if (!line) return
    Object.assign(line, fields)
    changes.push({ ...fields, order_item_id: line.order_item_id })
  }

  const markSorted = (line: SortingLine, unit_total: Quantity, total: Quantity) =>
    change(line, {
      is_sort: 1,
      unit_total,
      total,
      sorter_name: user.manageInfo.info?.true_name ?? '',
      sort_print_status: -1,
    })
  const markUnsorted = (line: SortingLine) =>
    change(line, { is_sort: 0, unit_total: line.sort_total, total: line.original_total, sorter_name: '', sort_print_status: -1 })

  /** Loads all sorted lines. `sort_print_status`: 0 = with or without a printed label. */
  async function loadSorted(sort_print_status = 0): Promise<SortingLine[]> {
    const lines: SortingLine[] = []
    for (let page = 1; ; page++) {
      const { data } = await api.getSortDetail({ ...list.query, is_sort: 1, sort_print_status, page, limit: 100 })
      lines.push(...data.list)
      if (!data.list.length || lines.length >= data.count) return lines.filter(isSorted)
    }
  }

  /**
   * Throws if a colleague has changed the line since it was loaded, and shows their change. Without this, a new portion would
   * be added to a quantity that the user hasn't seen.
   */
  async function checkSorted(line: SortingLine): Promise<void> {
    const found = (await loadSorted()).find(({ order_item_id }) => order_item_id === line.order_item_id)
    if (isSorted(line) ? found && compare(found.unit_total, line.unit_total) === 0 : !found) return
    if (found) change(line, found)
    else markUnsorted(line)
    const text = found
      ? `该商品已${found.sorter_name && `由${found.sorter_name}`}分拣${plain(found.unit_total)}${found.unit_name}，请核对后再分拣`
      : '该商品的分拣已被重置，请核对后再分拣'
    toast(text)
    throw new RequestFailure('refused', text)
  }

  return {
    list,
    find,
    markSorted,
    markUnsorted,
    markPrinted: (id: number) => change(find(id), { sort_print_status: 1 }),
    loadSorted,
    /** For requests without a reply: returns a function that checks whether the server has stored this quantity for the line. */
    hasArrived: (id: number, total: Quantity) => async () =>
      (await loadSorted()).some((line) => line.order_item_id === id && compare(line.unit_total, total) === 0),
    checkSorted,
  }
}

export type SortingLines = ReturnType<typeof useSortingLines>
