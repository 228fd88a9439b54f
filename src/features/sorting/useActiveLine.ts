import { nextTick, ref, shallowRef, watch, type Ref } from 'vue'
import { compare, plain } from '@/common/money'
import { useScale } from '@/features/bluetooth/scale.store'
import { confirm } from '@/kit/dialog'
import { usePage } from '@/kit/pages'
import { allowNextTap, blockDoubleTap } from '@/kit/taps'
import type { RowView } from '@/ui/pagedList'
import { useLineEntry } from './useLineEntry'
import type { SortingLines } from './useSortingLines'
import { useSortingStore } from './sorting.store'
import { isSorted, type SortingLine } from './sorting'

/**
 * Manages the active line and the quantity entered for it. The active line is the one that the user has tapped, or the next
 * unsorted one. It doesn't change while a request is in flight (`busy`).
 */
export function useActiveLine(
  { list, find }: SortingLines,
  rows: Readonly<Ref<RowView<SortingLine> | null>>,
  busy: Readonly<Ref<boolean>>,
) {
  const sorting = useSortingStore()
  const scale = useScale()
  const entry = useLineEntry()
  const active = ref<number>()
  // A new weight means that the user has changed the goods on the scale. So the next tap isn't the second half of a double tap.
  watch(
    () => entry.isWeighing && compare(entry.total, 0) > 0 && plain(entry.total!),
    (weight) => weight && allowNextTap(),
  )

  const hasUnsortedWeighings = () => entry.added.length > 0 && !busy.value && !isSorted(find(active.value) ?? entry.line!)

  /** Discards the weighings that were added up for the active line, if the user agrees. Returns false if they don't. */
  async function discardWeighings(): Promise<boolean> {
    if (!hasUnsortedWeighings()) return true
    if (!(await confirm('累加的重量还没有分拣，确定放弃吗？'))) return false
    sorting.added = undefined
    entry.reset(entry.line)
    return true
  }
  usePage().onBack(() => !hasUnsortedWeighings() || discardWeighings())
  // Once the line is sorted, by this user or by a colleague, its weighings are no longer needed.
  watch(
    () => find(sorting.added?.order_item_id)?.is_sort === 1,
    (isOver) => isOver && (sorting.added = undefined),
    { flush: 'sync' },
  )

  function activate(line: SortingLine): void {
    skipped.value = undefined
    active.value = line.order_item_id
    entry.reset(line)
    scale.resetIfDisconnected()
  }

  /** Id of the line that the user has tapped while the active one was being saved. */
  let tapped: number | undefined

  /**
   * Makes a line active; while a request is in flight, only once the active line is saved. Returns false if the user wants to keep
   * the weighings of the active one.
   */
  async function switchTo(line: SortingLine): Promise<boolean> {
    if (busy.value) tapped = line.order_item_id
    if (active.value === line.order_item_id || busy.value) return true
    if (!(await discardWeighings())) return false
    activate(line)
    return true
  }

  /**
   * Lines that are skipped in the search for the next unsorted one, which may have to be loaded first. `undefined`: no search
   * is running.
   */
  const skipped = shallowRef<Set<number> | undefined>(new Set())
  watch([skipped, () => list.rows, () => list.state], async () => {
    const next = skipped.value && findNext(skipped.value)
    if (next) {
      activate(next)
      await nextTick()
      rows.value?.reveal(next)
    } else if (skipped.value && list.state === 'more' && list.query.is_sort !== 1) void list.more()
  })

  /**
   * Returns the next unsorted line, `undefined` if it isn't loaded yet. After a restart of the app, the line with added up
   * weighings comes first.
   */
  function findNext(skipped: Set<number>): SortingLine | undefined {
    const { added } = sorting
    const waiting = list.rows.filter((line) => !skipped.has(line.order_item_id) && !isSorted(line))
    const started = waiting.find(({ order_item_id }) => order_item_id === added?.order_item_id)
    const mayBeLoadedLater = added?.item_sku_id === list.query.item_sku_id && (list.state === 'more' || list.state === 'loading')
    return started ?? (added && mayBeLoadedLater ? undefined : waiting[0])
  }

  /**
   * Returns a function that activates the line that the user has tapped since, or else the next unsorted one below this one. It also
   * works when this line has left the list by then.
   */
  function prepareNext(line: SortingLine): () => void {
    const skippedIds = new Set(list.rows.slice(0, list.rows.indexOf(line) + 1).map((row) => row.order_item_id))
    tapped = undefined
    return () => {
      const next = tapped === line.order_item_id ? undefined : find(tapped)
      if (!next) return void (skipped.value = skippedIds)
      activate(next)
      // Users who doubt their tap may tap "确定" of this line again, which would now sort it.
      void blockDoubleTap()
    }
  }

  return { entry, active, discardWeighings, activate, switchTo, prepareNext }
}
