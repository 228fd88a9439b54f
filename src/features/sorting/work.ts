import { nextTick, reactive, ref, shallowRef, watch, type Ref } from 'vue'
import { add, compare, fixed, multiply, plain, type Quantity } from '@/common/money'
import { useScale } from '@/features/bluetooth/scale.store'
import { useUserStore } from '@/features/session/user.store'
import { confirm } from '@/kit/dialog'
import { usePage } from '@/kit/pages'
import { RequestFailure, unlessDone } from '@/kit/request'
import { trustTap } from '@/kit/taps'
import { toast, waitFor } from '@/kit/toast'
import { usePagedList, type RowView } from '@/ui/pagedList'
import { ALREADY_COUNTED, useLineEntry } from './entry'
import { useSortingLabels } from './labels'
import * as api from './sorting.api'
import { useSortingStore } from './sorting.store'
import { besideBounds, boundsOf, inOwnUnit, isSorted, type SortingLine } from './sorting'

/** The lines of one goods or one customer, of which one is in work, and where they are drawn. */
export function useSortingWork(query: api.LineQuery, rows: Readonly<Ref<RowView<SortingLine> | null>>) {
  const sorting = useSortingStore()
  const user = useUserStore()
  const scale = useScale()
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
  const entry = useLineEntry()
  const active = ref<number>()
  const busy = ref(false)
  // Who has put other goods on the scale means his next tap.
  watch(
    () => entry.isWeighing && compare(entry.total, 0) > 0 && plain(entry.total!),
    (weight) => weight && trustTap(),
  )
  const page = usePage()
  page.onRefresh('sorting', list.refresh)
  page.onBack(() => !areWaiting() || drop())

  const find = (id?: number) => list.rows.find(({ order_item_id }) => order_item_id === id)
  const labels = useSortingLabels((id) => change(find(id), { sort_print_status: 1 }))

  /** Lines that have changed may have left the list on the server, whose next page would skip as many others. */
  let hasChanged = false
  function change(line: SortingLine | undefined, fields: Partial<SortingLine>): void {
    if (!line) return
    Object.assign(line, fields)
    changes.push({ ...fields, order_item_id: line.order_item_id })
    hasChanged ||= Boolean(list.query.is_sort || list.query.sort_print_status)
  }
  /** What is in sight stays there. */
  const refresh = () => rows.value?.keepPlace(list.refresh) ?? list.refresh()
  const { more } = list
  list.more = async () => {
    if (hasChanged && list.state === 'more') {
      hasChanged = false
      await refresh()
    }
    await more()
  }

  const areWaiting = () => entry.added.length > 0 && !busy.value && !isSorted(find(active.value) ?? entry.line!)

  /** Weighings that were added up end with their line's turn: answers whether they may. */
  async function drop(): Promise<boolean> {
    if (!areWaiting()) return true
    if (!(await confirm('累加的重量还没有分拣，确定放弃吗？'))) return false
    sorting.added = undefined
    entry.begin(entry.line)
    return true
  }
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
  async function turnTo(line: SortingLine): Promise<boolean> {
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

  /** What the server has of the lines that are sorted, whether their labels are printed or not. */
  async function sortedLines(sort_print_status = 0): Promise<SortingLine[]> {
    const lines: SortingLine[] = []
    for (let page = 1; ; page++) {
      const { data } = await api.getSortDetail({ ...list.query, is_sort: 1, sort_print_status, page, limit: 100 })
      lines.push(...data.list)
      if (!data.list.length || lines.length >= data.count) return lines.filter(isSorted)
    }
  }
  const hasArrived = (id: number, total: Quantity) => async () =>
    (await sortedLines()).some((line) => line.order_item_id === id && compare(line.unit_total, total) === 0)

  function markSorted(line: SortingLine, unit_total: Quantity): void {
    change(line, {
      is_sort: 1,
      unit_total,
      total: inOwnUnit(unit_total, line),
      sorter_name: user.manageInfo.info?.true_name ?? '',
      sort_print_status: -1,
    })
  }

  /**
   * Nothing else is stored meanwhile, and what lies on the scale is done with unless it fails. A refusal ends when the list
   * shows what a colleague has done.
   */
  async function store<T>(work: () => Promise<T>): Promise<T> {
    busy.value = true
    const takeBack = scale.spend()
    try {
      return await work().finally(() => (busy.value = false))
    } catch (error) {
      takeBack()
      if (error instanceof RequestFailure && error.reply) await refresh().catch(() => {})
      throw error
    }
  }

  async function submit(): Promise<void> {
    const line = find(active.value)
    if (!line || isSorted(line) || busy.value) return
    const total = entry.total ?? line.unit_total
    if (compare(total, 0) <= 0 || entry.lacksScale) {
      const message = `称重数为0，无法分拣\n${entry.isAlreadyCounted ? ALREADY_COUNTED : '检查蓝牙称是否连接成功!'}`
      return void confirm({ title: '提示', message, confirmText: '关闭', noCancel: true })
    }
    if (!(await isWithin(line, total))) return

    const { order_item_id, item_id, item_title, item_sku_id, order_sn, order_id } = line
    const { start, end } = list.query
    const detail = [
      {
        order_item_id,
        item_id,
        item_title,
        item_sku_id,
        order_sn,
        order_id,
        total: line.total,
        unit_total: line.unit_total,
        revised_total: inOwnUnit(total, line),
        revised_unit_total: total,
      },
    ]
    const behind = new Set(list.rows.slice(0, list.rows.indexOf(line) + 1).map((row) => row.order_item_id))
    entry.keep(total)
    try {
      await store(() => api.sortingSubmit({ start, end, detail }).catch(unlessDone(hasArrived(order_item_id, total), '分拣成功！')))
    } catch (error) {
      const found = find(order_item_id)
      // A colleague was faster: the line may have left the list of those that wait.
      const isOver = found ? isSorted(found) : list.query.is_sort === -1
      if (isOver && active.value === order_item_id) {
        // Its goods are for nobody else.
        scale.spend()
        passed.value = behind
      }
      throw error
    }
    toast('分拣成功！')
    markSorted(line, total)
    entry.begin(line)
    labels.follow({ ...line })
    passed.value = behind
  }

  /** Whether the weight may be taken, as far as it lies from what was ordered. */
  async function isWithin(line: SortingLine, total: Quantity): Promise<boolean> {
    // A phone that has never sorted doesn't know the limit before its first answer.
    if (!Object.keys(sorting.thresholdInfo).length) await waitFor(sorting.getSortingThreshold())
    const bounds = boundsOf(line, sorting.thresholdInfo)
    const beside = besideBounds(total, bounds)
    if (!beside) return true
    const isStrict = sorting.thresholdInfo.fresh_sorting_threshold_status === 1
    const question =
      beside > 0 ? (isStrict ? '超出阈值，无法分拣' : '超出阈值,是否分拣?') : isStrict ? '低于阈值,无法分拣' : '低于阈值,是否分拣?'
    const range = `阈值范围: ${bounds!.map((bound) => `${plain(bound)}${line.unit_name}`).join('~')}`
    const answer = await confirm({
      title: '提示',
      message: `${question}\n${range}`,
      ...(isStrict && { confirmText: '关闭', noCancel: true }),
    })
    return answer && !isStrict
  }

  function markWaiting(line: SortingLine): void {
    change(line, { is_sort: 0, unit_total: line.sort_total, total: line.original_total, sorter_name: '', sort_print_status: -1 })
  }

  async function reset(line: SortingLine): Promise<void> {
    if (!(await turnTo(line))) return
    if (!(await confirm({ title: '确定重置分拣?', message: '重置后,需要重新称重分拣~' }))) return
    await store(() =>
      api
        .resetSorting({ order_item_id: line.order_item_id })
        .catch(unlessDone(async () => !isSorted(find(line.order_item_id) ?? line), '重置成功！')),
    )
    toast('重置成功！')
    markWaiting(line)
    // Another line may have come into work since the question.
    begin(line)
    scale.renew()
  }

  /** A portion would join what a colleague has sorted: unless the line is as the phone shows it, the user looks at it first. */
  async function checkSorted(line: SortingLine): Promise<void> {
    const found = (await sortedLines()).find(({ order_item_id }) => order_item_id === line.order_item_id)
    if (isSorted(line) ? found && compare(found.unit_total, line.unit_total) === 0 : !found) return
    if (found) change(line, found)
    else markWaiting(line)
    const text = found
      ? `该商品已${found.sorter_name && `由${found.sorter_name}`}分拣${plain(found.unit_total)}${found.unit_name}，请核对后再分拣`
      : '该商品的分拣已被重置，请核对后再分拣'
    toast(text)
    throw new RequestFailure('refused', text)
  }

  /** A portion joins what is sorted of the line. Answers with the server's word. */
  async function addPortion(line: SortingLine, { each, packages }: { each: Quantity; packages: number }): Promise<string> {
    const portion = multiply(each, packages)
    const { order_item_id } = line
    const sent = {
      order_item_id,
      revised_unit_total: fixed(portion, 2),
      revised_total: fixed(inOwnUnit(portion, line), 2),
      package_number: packages,
    }
    const { msg, total } = await store(async () => {
      await checkSorted(line)
      const total = isSorted(line) ? add(line.unit_total, portion) : portion
      return { ...(await api.manySortingSubmit(sent).catch(unlessDone(hasArrived(order_item_id, total), '分拣成功'))), total }
    })
    markSorted(line, total)
    labels.follow({ ...line }, { unit_total: each, total: inOwnUnit(each, line) }, packages)
    return msg
  }

  async function sortAll(): Promise<void> {
    const { data } = await waitFor(api.batchSortNumber(list.query))
    if (!page.isTop) return
    const prints = sorting.labelPrintConfig.is_print_tag === 1
    const message = `将有${data}条信息被分拣，确定一键分拣?\n注意：此功能会分拣未分拣的商品，${prints ? '' : '不支持打印标签，'}分拣量将与订货量一致`
    if (!(await confirm({ title: '提示', message }))) return
    const { msg } = await waitFor(store(() => api.batchSorting(list.query)))
    toast(msg)
    await list.reload()
    for (const line of await sortedLines()) if (line.sort_print_status !== 1) labels.follow(line)
  }

  async function printAll(): Promise<void> {
    const lines = await waitFor(sortedLines(list.query.sort_print_status))
    if (!page.isTop) return
    if (!(await confirm({ title: '提示', message: `将有${lines.length}条信息被打印，确定一键打印?\n注意：此功能会打印所有分拣的商品` })))
      return
    if (await labels.isReady()) for (const line of lines) void labels.print(line)
  }

  async function print(line: SortingLine): Promise<void> {
    if (await labels.isReady()) await labels.print({ ...line })
  }

  return reactive({
    list,
    entry,
    active,
    busy,
    drop,
    turnTo,
    submit,
    reset,
    addPortion,
    sortAll,
    printAll,
    print,
    lacksLabel: labels.isMissing,
  })
}
