import { reactive, ref, type Ref } from 'vue'
import { add, compare, fixed, multiply, plain, type Quantity } from '@/common/money'
import { pick } from '@/common/pick'
import { AUXILIARY_UNIT } from '@/common/units'
import { useScale } from '@/features/bluetooth/scale.store'
import { confirm } from '@/kit/dialog'
import { usePage } from '@/kit/pages'
import { isRefused, RequestFailure, unlessDone } from '@/kit/request'
import { toast, waitFor } from '@/kit/toast'
import type { RowView } from '@/ui/pagedList'
import { ALREADY_COUNTED } from './useLineEntry'
import { useSortingLabels } from './useSortingLabels'
import { useSortingLines } from './useSortingLines'
import * as api from './sorting.api'
import { useSortingStore } from './sorting.store'
import { boundsOf, compareWithBounds, inOrderedUnit, isSorted, type Portion, type SortingLine } from './sorting'
import { useActiveLine } from './useActiveLine'

/** Fields of a line that are sent with its sorted quantity. */
const SENT_FIELDS = ['order_item_id', 'item_id', 'item_title', 'item_sku_id', 'order_sn', 'order_id', 'total', 'unit_total'] as const

/** Actions on the lines of one specification or one customer. One line at a time is active. `rows`: the list component that shows them. */
export function useSortingWork(query: api.LineQuery, rows: Readonly<Ref<RowView<SortingLine> | null>>) {
  const sorting = useSortingStore()
  const scale = useScale()
  const page = usePage()
  const busy = ref(false)
  const lines = useSortingLines(query)
  const activeLine = useActiveLine(lines, rows, busy)
  const labels = useSortingLabels(lines.markPrinted)
  const { list, find } = lines
  const { entry, active } = activeLine

  /**
   * Sends a change. Meanwhile nothing else can be sent, and the goods on the scale count as sorted, unless the request fails.
   * If the server refuses, the list is refreshed first, so that it shows what a colleague has changed.
   */
  async function sendChange<T>(send: () => Promise<T>): Promise<T> {
    busy.value = true
    const undo = scale.markCounted()
    try {
      return await send().finally(() => (busy.value = false))
    } catch (error) {
      undo()
      // The user may have to take some of the goods off, and may do so while the list is refreshing.
      if (isRefused(error)) entry.unfreeze()
      if (error instanceof RequestFailure && error.reply) await list.refresh().catch(() => {})
      throw error
    }
  }

  async function submit(): Promise<void> {
    const line = find(active.value)
    if (!line || isSorted(line) || busy.value) return
    const total = entry.total ?? line.unit_total
    if (compare(total, 0) <= 0 || entry.isScaleMissing) {
      const message = `称重数为0，无法分拣\n${entry.isAlreadyCounted ? ALREADY_COUNTED : '检查蓝牙称是否连接成功!'}`
      return void confirm({ title: '提示', message, confirmText: '关闭', noCancel: true })
    }
    // Lines that were ordered in boxes keep their number of boxes, whatever these weigh.
    const own = line.type_unit === AUXILIARY_UNIT ? (entry.count ?? line.total) : inOrderedUnit(total, line)
    if (!(Number(own) > 0)) return toast('分拣数不可为0!')
    if (!(await confirmThreshold(line, total))) return

    const { order_item_id } = line
    const { start, end } = list.query
    const detail = [{ ...pick(SENT_FIELDS, line), revised_total: own, revised_unit_total: total }]
    const activateNext = activeLine.prepareNext(line)
    entry.freeze(total)
    try {
      await sendChange(() =>
        api.sortingSubmit({ start, end, detail }).catch(unlessDone(lines.hasArrived(order_item_id, total), '分拣成功！')),
      )
    } catch (error) {
      const found = find(order_item_id)
      // A colleague may have sorted the line first. A list of unsorted lines doesn't contain it any more then.
      const isOver = found ? isSorted(found) : list.query.is_sort === -1
      if (isOver && active.value === order_item_id) {
        // The goods on the scale belong to this line and must not count for the next one.
        scale.markCounted()
        activateNext()
      }
      throw error
    }
    toast('分拣成功！')
    lines.markSorted(line, total, own)
    entry.reset(line)
    labels.printIfWanted({ ...line })
    activateNext()
  }

  async function reset(line: SortingLine): Promise<void> {
    if (!(await activeLine.switchTo(line))) return
    if (!(await confirm({ title: '确定重置分拣?', message: '重置后,需要重新称重分拣~' }))) return
    await sendChange(() =>
      api
        .resetSorting({ order_item_id: line.order_item_id })
        .catch(unlessDone(async () => !isSorted(find(line.order_item_id) ?? line), '重置成功！')),
    )
    toast('重置成功！')
    lines.markUnsorted(line)
    // Another line may have become active while the question was open.
    activeLine.activate(line)
    scale.unmarkCounted()
  }

  /** Adds a portion to the sorted quantity of a line. Returns the server's message. */
  async function addPortion(line: SortingLine, { each, own, packages }: Portion): Promise<string> {
    const [portion, count] = [multiply(each, packages), multiply(own, packages)]
    const { order_item_id } = line
    const sent = {
      order_item_id,
      revised_unit_total: fixed(portion, 2),
      revised_total: fixed(count, 2),
      package_number: packages,
    }
    const { msg, sorted } = await sendChange(async () => {
      await lines.checkSorted(line)
      const before = isSorted(line) ? line : undefined
      const total = add(before?.unit_total, portion)
      const { msg } = await api.manySortingSubmit(sent).catch(unlessDone(lines.hasArrived(order_item_id, total), '分拣成功'))
      return { msg, sorted: [total, add(before?.total, count)] as const }
    })
    lines.markSorted(line, ...sorted)
    labels.printIfWanted({ ...line }, { unit_total: each, total: own }, packages)
    return msg
  }

  async function sortAll(): Promise<void> {
    const { data } = await waitFor(api.batchSortNumber(list.query))
    if (!page.isTop) return
    const prints = sorting.labelPrintConfig.is_print_tag === 1
    const message = `将有${data}条信息被分拣，确定一键分拣?\n注意：此功能会分拣未分拣的商品，${prints ? '' : '不支持打印标签，'}分拣量将与订货量一致`
    if (!(await confirm({ title: '提示', message }))) return
    const { msg } = await waitFor(sendChange(() => api.batchSorting(list.query)))
    toast(msg)
    await list.reload()
    for (const line of await lines.loadSorted()) if (line.sort_print_status !== 1) labels.printIfWanted(line)
  }

  async function printAll(): Promise<void> {
    const sorted = await waitFor(lines.loadSorted(list.query.sort_print_status))
    if (!page.isTop) return
    if (!(await confirm({ title: '提示', message: `将有${sorted.length}条信息被打印，确定一键打印?\n注意：此功能会打印所有分拣的商品` })))
      return
    if (await labels.isReady()) for (const line of sorted) void labels.print(line)
  }

  async function print(line: SortingLine): Promise<void> {
    if (await labels.isReady()) await labels.print({ ...line })
  }

  return reactive({
    list,
    entry,
    active,
    busy,
    discardWeighings: activeLine.discardWeighings,
    switchTo: activeLine.switchTo,
    submit,
    reset,
    addPortion,
    sortAll,
    printAll,
    print,
    isLabelMissing: labels.isMissing,
  })
}

/** Returns whether this quantity may be sorted. If it is beyond the threshold, the user is asked, or told that it isn't possible. */
async function confirmThreshold(line: SortingLine, total: Quantity): Promise<boolean> {
  const sorting = useSortingStore()
  // When a phone is first used for sorting, the threshold isn't known yet.
  if (!Object.keys(sorting.thresholdInfo).length) await waitFor(sorting.getSortingThreshold())
  const bounds = boundsOf(line, sorting.thresholdInfo)
  const deviation = compareWithBounds(total, bounds)
  if (!deviation) return true
  const isStrict = sorting.thresholdInfo.fresh_sorting_threshold_status === 1
  const question =
    deviation > 0 ? (isStrict ? '超出阈值，无法分拣' : '超出阈值,是否分拣?') : isStrict ? '低于阈值,无法分拣' : '低于阈值,是否分拣?'
  const range = `阈值范围: ${bounds!.map((bound) => `${plain(bound)}${line.unit_name}`).join('~')}`
  const answer = await confirm({
    title: '提示',
    message: `${question}\n${range}`,
    ...(isStrict && { confirmText: '关闭', noCancel: true }),
  })
  return answer && !isStrict
}
