import { add, compare, quantity, sum } from '@/common/money'
import { boundsOf, compareWithBounds } from '@/features/sorting/sorting'
import * as sortingApi from '@/features/sorting/sorting.api'
import type { LineQuery, SortingFigures, StatisticsQuery } from '@/features/sorting/sorting.api'
import { skuName } from '../goods/records'
import { groupBy } from '../ledger/documents'
import { codeFile } from '../pictures'
import { createRoutes, done, page, Refusal, withRight, type Call, type Handlers, type ServerRoute } from '../handlers'
import type { Shop } from '../world'
import { findSortingTask, findSortingTasks, sortingLine, sortLine, undoSorting, type SortingTask } from './lines'

const progress = (tasks: SortingTask[]) => ({
  sort_count: tasks.filter(({ isSorted }) => isSorted).length,
  total_count: tasks.length,
  un_sort_count: tasks.filter(({ isSorted }) => !isSorted).length,
})
const unitsOf = (tasks: SortingTask[], isSorted: boolean) =>
  sum(
    tasks.filter((task) => task.isSorted === isSorted),
    ({ line }) => line.unit_total,
  )
const orderedOf = (shop: Shop, tasks: SortingTask[]) =>
  sum(tasks, ({ line }) => shop.sorting.sorted[line.order_item_id]?.unit_total ?? line.unit_total)

const bySku = (tasks: SortingTask[]) => [...groupBy(tasks, ({ line }) => line.item_sku_id).values()]
const byCustomer = (tasks: SortingTask[]) => [...groupBy(tasks, ({ order }) => order.wholesaler_id).values()]

function goodsOfTask({ line, goods }: SortingTask) {
  const { item_sku_id, item_title } = line
  return {
    item_sku_id,
    item_title,
    item_sku_name: skuName(goods.sku.find((row) => row.item_sku_id === item_sku_id)!),
    unit_name: goods.unit_name,
    images: goods.images,
  }
}

const listed = <T>(rows: SortingTask[][], show: (tasks: SortingTask[]) => T, query: object) => {
  const counts = progress(rows.flat())
  return { ...page(rows, query, show), task_sort: counts.sort_count, task_un_sort: counts.un_sort_count }
}

const ORDERS: Record<number, (a: SortingTask, b: SortingTask) => number> = {
  1: (a, b) => b.order.created.localeCompare(a.order.created) || b.order.order_id - a.order.order_id,
  2: (a, b) => String(b.customer.wholesaler_sn).localeCompare(String(a.customer.wholesaler_sn)),
  3: (a, b) => b.order.name.localeCompare(a.order.name, 'zh'),
}

/** The lines of one customer ignore the search text: the user typed it to find the customer. */
const linesFor = (shop: Shop, { search = '', ...query }: LineQuery) =>
  findSortingTasks(shop, { ...query, search: query.wholesaler_id ? '' : search })

function figuresOf(
  { shop }: Call,
  { sort_mode, is_sort, ...query }: StatisticsQuery,
): { rows: SortingTask[][]; show: (tasks: SortingTask[]) => SortingFigures } {
  const isByGoods = Number(sort_mode) === 1
  const tasks = findSortingTasks(shop, query as LineQuery, isByGoods ? 'goods' : 'customer')
  const stateOf = (group: SortingTask[]) => {
    const { sort_count, total_count } = progress(group)
    return sort_count === total_count ? 1 : sort_count ? 2 : -1
  }
  const rows = (isByGoods ? bySku(tasks) : byCustomer(tasks)).filter((group) => !Number(is_sort) || stateOf(group) === Number(is_sort))
  const show = (group: SortingTask[]): SortingFigures =>
    isByGoods
      ? { ...goodsOfTask(group[0]), ...progress(group), item_count: unitsOf(group, true), item_un_count: unitsOf(group, false) }
      : { wholesaler_id: group[0].order.wholesaler_id, wholesaler_name: group[0].order.name, ...progress(group) }
  return { rows, show }
}

const unsorted = (call: Call, query: LineQuery) => linesFor(call.shop, { ...query, is_sort: -1 })

const handlers: Handlers<typeof sortingApi> = {
  sortItemList: (query, { shop }) =>
    listed(
      bySku(findSortingTasks(shop, query)),
      (tasks) => ({
        ...goodsOfTask(tasks[0]),
        ...progress(tasks),
        unit_total: orderedOf(shop, tasks),
        sort_total: unitsOf(tasks, true),
        un_sort_total: unitsOf(tasks, false),
      }),
      query,
    ),
  sortWholesalerList: (query, { shop }) =>
    listed(
      byCustomer(findSortingTasks(shop, query, 'customer')),
      (tasks) => ({
        wholesaler_id: tasks[0].order.wholesaler_id,
        wholesaler_name: tasks[0].order.name,
        wholesaler_mobile: tasks[0].customer.mobile,
        ...progress(tasks),
      }),
      query,
    ),
  groupList: ({ type }, { shop }) =>
    shop.sorting.groups.filter((row) => row.type === Number(type)).map(({ group_id, group_name }) => ({ group_id, group_name })),
  getSortDetail(query, { shop }) {
    return page(linesFor(shop, query).sort(ORDERS[Number(query.order_by) || 1]), query, (task) => sortingLine(shop, task))
  },
  sortItemStatistics(query, call) {
    const { rows, show } = figuresOf(call, query)
    const { task_sort, task_un_sort, ...found } = listed(rows, show, query)
    return { ...found, task_total: task_sort + task_un_sort, task_un_sort }
  },
  sortInfo(query, { shop }) {
    const tasks = findSortingTasks(shop, query)
    return { list: tasks.map((task) => ({ ...sortingLine(shop, task), images: task.goods.images })), count: tasks.length }
  },
  sortingThreshold: (_, { shop }) => shop.sorting.threshold,
  getFreshBaseSettings: (_, { shop }) => ({ date_type: shop.sorting.date_type }),
  sortingSubmit({ detail }, call) {
    for (const { order_item_id, revised_unit_total, revised_total } of detail) {
      const task = findSortingTask(call, order_item_id)
      if (task.isSorted) throw new Refusal(`该商品已由${call.shop.sorting.sorted[order_item_id].sorter_name}分拣，请刷新后重试`)
      const { threshold } = call.shop.sorting
      if (
        threshold.fresh_sorting_threshold_status === 1 &&
        compareWithBounds(revised_unit_total, boundsOf({ sort_total: task.line.unit_total }, threshold))
      )
        throw new Refusal('分拣数超出阈值范围')
      sortLine(call, task, quantity(revised_unit_total), quantity(revised_total))
    }
    return done('分拣成功')
  },
  resetSorting({ order_item_id }, call) {
    undoSorting(call, findSortingTask(call, order_item_id))
    return done('重置成功')
  },
  manySortingSubmit({ order_item_id, revised_unit_total, revised_total }, call) {
    const task = findSortingTask(call, order_item_id)
    const [portion, count] = [quantity(revised_unit_total), quantity(revised_total)]
    if (compare(portion, 0) <= 0 || compare(count, 0) <= 0) throw new Refusal('分拣数不可为0')
    const before = task.isSorted ? task.line : undefined
    sortLine(call, task, add(before?.unit_total, portion), add(before?.total, count))
    return done('分拣成功')
  },
  batchSortNumber: (query, call) => unsorted(call, query).length,
  batchSorting(query, call) {
    if (!query.item_sku_id && !query.wholesaler_id) throw new Refusal('请选择要分拣的商品或客户')
    for (const task of unsorted(call, query))
      sortLine(call, findSortingTask(call, task.line.order_item_id), task.line.unit_total, task.line.total)
    return done('一键分拣成功')
  },
  setSortingPrint({ order_item_id }, { shop }) {
    const sorted = shop.sorting.sorted[order_item_id]
    if (!sorted) throw new Refusal('该商品还未分拣')
    sorted.isPrinted = true
    return done('操作成功')
  },
  async addShare({ item_sku_ids, start = '', end = '' }) {
    if (!item_sku_ids.length) throw new Refusal('请选择商品')
    const share_url = `https://demo.example/share/sorting?${new URLSearchParams({ start, end, item_sku_ids: item_sku_ids.join() })}`
    return { share_url, qrcode: await codeFile(share_url) }
  },
  getShopConfig: (_, { shop }) => shop.sorting.shop,
  getShopPrintTag: (_, { shop }) => ({ shop_print_config_json: shop.sorting.label }),
  editShopPrintTag({ shop_print_config_json }, { shop }) {
    if (!shop_print_config_json.shop_print_config.length) throw new Refusal('请选择要打印的内容')
    shop.sorting.label = shop_print_config_json
    return done('保存成功')
  },
}

export const sortingRoutes: ServerRoute[] = createRoutes(
  sortingApi,
  withRight(['fresh_goods_sorting', 'fresh_sorting_statistics'], handlers),
)
