import type { Ref } from 'vue'
import { compare, plain, type Quantity } from '@/common/money'
import { useUserStore } from '@/features/session/user.store'
import { usePage } from '@/kit/pages'
import { RequestFailure } from '@/kit/request'
import { toast } from '@/kit/toast'
import { usePagedList, type RowView } from '@/ui/pagedList'
import * as api from './sorting.api'
import { isSorted, type SortingLine } from './sorting'

/**
 * The lines of one goods or one customer: as the phone shows them, with what it has just stored itself, and as the server
 * has them. `rows` draws them.
 */
export function useSortingLines(query: api.LineQuery, rows: Readonly<Ref<RowView<SortingLine> | null>>) {
  const user = useUserStore()
  const changes: Partial<SortingLine>[] = []
  /** An answer that was on its way while a line was stored would make it wait again. */
  const getLines: typeof api.getSortDetail = Object.assign(async (...asked: Parameters<typeof api.getSortDetail>) => {
    const known = changes.length
    const reply = await api.getSortDetail(...asked)
    for (const change of changes.slice(known))
      Object.assign(reply.data.list.find(({ order_item_id }) => order_item_id === change.order_item_id) ?? {}, change)
    return reply
  }, api.getSortDetail)
  const list = usePagedList(getLines, { query, key: 'order_item_id' })
  usePage().onRefresh('sorting', list.refresh)

  const find = (id?: number) => list.rows.find(({ order_item_id }) => order_item_id === id)
  /** What is in sight stays there. */
  const refresh = () => rows.value?.keepPlace(list.refresh) ?? list.refresh()

  /** Lines that have changed may have left the list on the server, whose next page would skip as many others. */
  let hasChanged = false
  const { more } = list
  list.more = async () => {
    if (hasChanged && list.state === 'more') {
      hasChanged = false
      await refresh()
    }
    await more()
  }

  function change(line: SortingLine | undefined, fields: Partial<SortingLine>): void {
    if (!line) return
    Object.assign(line, fields)
    changes.push({ ...fields, order_item_id: line.order_item_id })
    hasChanged ||= Boolean(list.query.is_sort || list.query.sort_print_status)
  }

  const markSorted = (line: SortingLine, unit_total: Quantity, total: Quantity) =>
    change(line, {
      is_sort: 1,
      unit_total,
      total,
      sorter_name: user.manageInfo.info?.true_name ?? '',
      sort_print_status: -1,
    })
  const markWaiting = (line: SortingLine) =>
    change(line, { is_sort: 0, unit_total: line.sort_total, total: line.original_total, sorter_name: '', sort_print_status: -1 })

  /** What the server has of the lines that are sorted, whether their labels are printed or not. */
  async function sorted(sort_print_status = 0): Promise<SortingLine[]> {
    const lines: SortingLine[] = []
    for (let page = 1; ; page++) {
      const { data } = await api.getSortDetail({ ...list.query, is_sort: 1, sort_print_status, page, limit: 100 })
      lines.push(...data.list)
      if (!data.list.length || lines.length >= data.count) return lines.filter(isSorted)
    }
  }

  /** A portion would join what a colleague has sorted: unless the line is as the phone shows it, the user looks at it first. */
  async function checkSorted(line: SortingLine): Promise<void> {
    const found = (await sorted()).find(({ order_item_id }) => order_item_id === line.order_item_id)
    if (isSorted(line) ? found && compare(found.unit_total, line.unit_total) === 0 : !found) return
    if (found) change(line, found)
    else markWaiting(line)
    const text = found
      ? `该商品已${found.sorter_name && `由${found.sorter_name}`}分拣${plain(found.unit_total)}${found.unit_name}，请核对后再分拣`
      : '该商品的分拣已被重置，请核对后再分拣'
    toast(text)
    throw new RequestFailure('refused', text)
  }

  return {
    list,
    find,
    refresh,
    markSorted,
    markWaiting,
    markPrinted: (id: number) => change(find(id), { sort_print_status: 1 }),
    sorted,
    /** For a request without an answer: whether the server has the line with this quantity. */
    hasArrived: (id: number, total: Quantity) => async () =>
      (await sorted()).some((line) => line.order_item_id === id && compare(line.unit_total, total) === 0),
    checkSorted,
  }
}

export type SortingLines = ReturnType<typeof useSortingLines>
