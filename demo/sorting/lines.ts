import { compare, divide, isZero, money, multiply, roundMoney, type Quantity } from '@/common/money'
import { AUXILIARY_UNIT } from '@/common/units'
import { pick } from '@/common/pick'
import { inOrderedUnit, type SortingLine } from '@/features/sorting/sorting'
import type { LineQuery } from '@/features/sorting/sorting.api'
import * as steps from '../order/steps'
import { findCustomer } from '../customer/records'
import type { StoredCustomer } from '../customer/tables'
import { goodsOf, matchesText, skuName, unitsIn } from '../goods/records'
import type { StoredGoods } from '../goods/tables'
import type { StoredLine, StoredOrder } from '../order/tables'
import { by, filterRows, since, until } from '../filters'
import { isBelow, withBelow } from '../trees'
import { Refusal, type Call } from '../handlers'
import type { Shop } from '../world'
import { perKilogram } from './seed'

/** An order line that has to be sorted, or has been sorted. */
export interface SortingTask {
  order: StoredOrder
  line: StoredLine
  goods: StoredGoods
  customer: StoredCustomer
  isSorted: boolean
}

/** Whether goods of the line have left the warehouse. It counts as sorted then. */
const isOut = (line: StoredLine) => Boolean(line.is_out) || !isZero(line.out_total)

function tasksOf(shop: Shop): SortingTask[] {
  const fresh = new Set(
    withBelow(
      shop.categories,
      'category_id',
      shop.categories.filter((row) => row.name === '生鲜' && !row.parent_id).map((row) => row.category_id),
    ),
  )
  return shop.orders.flatMap((order) => {
    if (order.status < 0) return []
    return order.lines.flatMap((line) => {
      const goods = goodsOf(shop, line.item_sku_id)
      if (!goods || !fresh.has(goods.category_id)) return []
      return [
        {
          order,
          line,
          goods,
          customer: findCustomer(shop, order.wholesaler_id),
          isSorted: Boolean(shop.sorting.sorted[line.order_item_id]) || isOut(line),
        },
      ]
    })
  })
}

/** `searches`: whether the search text is looked for in the goods or in the customers */
export function findSortingTasks(shop: Shop, query: LineQuery, searches: 'goods' | 'customer' = 'goods'): SortingTask[] {
  const timeOf = ({ order }: SortingTask) => (Number(query.date_type) === 2 ? order.accounting_date : order.created)
  const inGroup = (id: unknown, member: number) =>
    !Number(id) || shop.sorting.groups.some((row) => row.group_id === Number(id) && row.members.includes(member))
  const { page: _, limit: __, ...asked } = query as LineQuery & { page?: number; limit?: number }
  return filterRows(tasksOf(shop), asked, {
    search: ({ goods, customer }, text) =>
      searches === 'goods'
        ? matchesText(goods, text)
        : [customer.name, customer.wholesaler_sn].some((value) => String(value ?? '').includes(text.trim())),
    start: since(timeOf),
    end: until(timeOf),
    date_type: () => true,
    finance_status: ({ order }, state) => by('finance_status')(order, state),
    is_sort: ({ isSorted }, state) => !Number(state) || isSorted === (Number(state) === 1),
    sort_print_status: ({ line }, state) =>
      !Number(state) || Boolean(shop.sorting.sorted[line.order_item_id]?.isPrinted) === (Number(state) === 1),
    customer_group_id: ({ order }, id) => inGroup(id, order.wholesaler_id),
    goods_group_id: ({ goods }, id) => inGroup(id, goods.item_id),
    group_id: () => true,
    category_id: ({ goods }, id) => isBelow(shop.categories, 'category_id', id, goods.category_id),
    level_id: ({ customer }, id) => by('level_id')(customer, id),
    carry_id: ({ order }, id) => by('carry_id')(order, id),
    sort_mode: () => true,
    item_sku_id: ({ line }, id) => by('item_sku_id')(line, id),
    wholesaler_id: ({ order }, id) => by('wholesaler_id')(order, id),
    order_by: () => true,
  })
}

export function sortingLine(shop: Shop, { order, line, goods, customer, isSorted }: SortingTask): SortingLine {
  const sorted = shop.sorting.sorted[line.order_item_id]
  const sku = goods.sku.find((row) => row.item_sku_id === line.item_sku_id)!
  return {
    order_item_id: line.order_item_id,
    order_id: order.order_id,
    order_sn: order.order_sn,
    created: order.created,
    item_id: goods.item_id,
    item_sku_id: line.item_sku_id,
    item_title: line.item_title,
    item_sku_name: skuName(sku),
    wholesaler_name: order.name,
    wholesaler_sn: customer.wholesaler_sn ?? '',
    wholesaler_remark_sn: customer.remark_sn ?? '',
    carry_name: order.carry_name,
    type_unit: line.type_unit,
    unit_type: goods.unit_type,
    unit_name: goods.unit_name,
    assist1_unit_name: goods.assist1_unit_name,
    assist2_unit_name: goods.assist2_unit_name,
    assist_unit_name: goods.assist_unit_name,
    assist_bsoperation: goods.assist_bsoperation,
    sort_total: sorted?.unit_total ?? line.unit_total,
    original_total: sorted?.total ?? line.total,
    total: line.total,
    unit_total: line.unit_total,
    kg_convert: perKilogram(goods.unit_name),
    is_sort: isSorted ? 1 : -1,
    sort_print_status: sorted?.isPrinted ? 1 : -1,
    sorter_name: sorted?.sorter_name ?? '',
    barcode: sku.barcode || goods.barcode || '',
    remark: line.remark ?? '',
    item_type1: goods.item_type1,
    item_type2: goods.item_type2,
    item_type3: goods.item_type3,
  }
}

export function findSortingTask({ shop }: Call, id: unknown): SortingTask {
  const task = tasksOf(shop).find(({ line }) => line.order_item_id === Number(id))
  if (!task) throw new Refusal('订单商品已变更，请刷新后重试')
  if (isOut(task.line)) throw new Refusal(`${task.line.item_title}已出库，不能再分拣`)
  return task
}

/** Changes an order line. The order's total, the customer's debt and the reserved stock are updated with it. */
function changeLine(call: Call, { order, line }: SortingTask, change: Partial<StoredLine>, remark: string): void {
  steps.changeOrder(
    call,
    order,
    { lines: order.lines.map((row) => (row === line ? { ...row, ...change } : row)) },
    `${remark}：${line.item_title}`,
  )
}

/** `total` is only used for lines in the auxiliary unit. For all others it is calculated from `unit_total`. */
export function sortLine(call: Call, task: SortingTask, unit_total: Quantity, total: Quantity): void {
  const { shop, staff } = call
  const { line } = task
  const own = line.type_unit === AUXILIARY_UNIT ? total : inOrderedUnit(unit_total, sortingLine(shop, task))
  if (compare(unit_total, 0) <= 0 || compare(own, 0) <= 0) throw new Refusal('分拣数不可为0')
  const { unit_total: ordered, ...before } = pick(['total', 'unit_total', 'total_fee'], shop.sorting.sorted[line.order_item_id] ?? line)
  shop.sorting.sorted[line.order_item_id] = { ...before, unit_total: ordered, sorter_name: staff.true_name }
  // The price is calculated from the exact quantity, because the shown one is rounded.
  const counted = line.type_unit === 2 || line.type_unit === 3 ? divide(unit_total, unitsIn(task.goods, line.type_unit)) : unit_total
  const fee = line.is_gift === 1 ? money(0) : compare(unit_total, ordered) ? roundMoney(multiply(line.price, counted)) : before.total_fee
  changeLine(call, task, { total: own, unit_total, total_fee: fee }, '分拣')
}

export function undoSorting(call: Call, task: SortingTask): void {
  const sorted = call.shop.sorting.sorted[task.line.order_item_id]
  if (!sorted) throw new Refusal('该商品还未分拣，请刷新后重试')
  delete call.shop.sorting.sorted[task.line.order_item_id]
  const { total, unit_total, total_fee } = sorted
  changeLine(call, task, { total, unit_total, total_fee }, '重置分拣')
}
