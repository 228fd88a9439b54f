import { nextTick, ref, shallowRef, watch, type Ref } from 'vue'
import { compare, plain } from '@/common/money'
import { useScale } from '@/features/bluetooth/scale.store'
import { confirm } from '@/kit/dialog'
import { usePage } from '@/kit/pages'
import { trustTap } from '@/kit/taps'
import type { RowView } from '@/ui/pagedList'
import { useLineEntry } from './entry'
import type { SortingLines } from './lines'
import { useSortingStore } from './sorting.store'
import { isSorted, type SortingLine } from './sorting'

/**
 * Which line is in work, with what is entered for it: the one that the user turns to, or the next that waits. It stays
 * while something is being stored (`busy`).
 */
export function useTurn({ list, find }: SortingLines, rows: Readonly<Ref<RowView<SortingLine> | null>>, busy: Readonly<Ref<boolean>>) {
  const sorting = useSortingStore()
  const scale = useScale()
  const entry = useLineEntry()
  const active = ref<number>()
  // Who has put other goods on the scale means his next tap.
  watch(
    () => entry.isWeighing && compare(entry.total, 0) > 0 && plain(entry.total!),
    (weight) => weight && trustTap(),
  )

  const areWaiting = () => entry.added.length > 0 && !busy.value && !isSorted(find(active.value) ?? entry.line!)

  /** Weighings that were added up end with their line's turn: answers whether they may. */
  async function drop(): Promise<boolean> {
    if (!areWaiting()) return true
    if (!(await confirm('累加的重量还没有分拣，确定放弃吗？'))) return false
    sorting.added = undefined
    entry.begin(entry.line)
    return true
  }
  usePage().onBack(() => !areWaiting() || drop())
  // Whoever has sorted the line.
  watch(
    () => find(sorting.added?.order_item_id)?.is_sort === 1,
    (isOver) => isOver && (sorting.added = undefined),
    { flush: 'sync' },
  )

  function begin(line: SortingLine): void {
    passed.value = undefined
    active.value = line.order_item_id
    entry.begin(line)
    scale.forget()
  }

  /** The user turns to a line. Answers whether the one before has been let go. */
  async function to(line: SortingLine): Promise<boolean> {
    if (active.value === line.order_item_id || busy.value) return true
    if (!(await drop())) return false
    begin(line)
    return true
  }

  /** The lines behind the work, while the next one that waits is looked for: it may have yet to be loaded. */
  const passed = shallowRef<Set<number> | undefined>(new Set())
  watch([passed, () => list.rows, () => list.state], async () => {
    const next = passed.value && nextAfter(passed.value)
    if (next) {
      begin(next)
      await nextTick()
      rows.value?.reveal(next)
    } else if (passed.value && list.state === 'more' && list.query.is_sort !== 1) void list.more()
  })

  /** After a restart the line whose weighings were added up goes first, however far down it stands. */
  function nextAfter(passed: Set<number>): SortingLine | undefined {
    const { added } = sorting
    const waiting = list.rows.filter((line) => !passed.has(line.order_item_id) && !isSorted(line))
    const begun = waiting.find(({ order_item_id }) => order_item_id === added?.order_item_id)
    const isBelow = added?.item_sku_id === list.query.item_sku_id && (list.state === 'more' || list.state === 'loading')
    return begun ?? (added && isBelow ? undefined : waiting[0])
  }

  /** Answers how to go on with the next line below this one, which may have left the list by then. */
  function after(line: SortingLine): () => void {
    const behind = new Set(list.rows.slice(0, list.rows.indexOf(line) + 1).map((row) => row.order_item_id))
    return () => void (passed.value = behind)
  }

  return { entry, active, drop, begin, to, after }
}
