import { add, compare, isZero, quantity, subtract, type Quantity } from '@/common/money'
import type * as stockApi from '@/features/stock/stock.api'
import { CountStatus, type StockCount } from '@/features/stock/stock.api'
import { goodsOf } from '../goods/records'
import { log, needStatus, type ActionContext } from '../ledger/documents'
import { batchesAt, moveNow, stockAt } from '../ledger/stock'
import { warehouseName } from '../names'
import { by, filterRows, search, since, until } from '../filters'
import { documentHandlers } from '../tableHandlers'
import { barePage, done, Refusal, withRight, type Handlers } from '../handlers'
import { nextId, type Shop } from '../world'
import { stockDetails } from './inventory'
import type { StoredCount } from './tables'

const STATUS = { [-1]: '已取消', 0: '待审核', 10: '已审核' }
const counts = documentHandlers('count', { open: 0 })
const { find, refOf } = counts

const rowOf = (shop: Shop, { lines, buyer_id: _buyer, ...count }: StoredCount): StockCount => ({
  ...count,
  status_name: STATUS[count.status],
  warehouse_name: warehouseName(shop, count.warehouse_id),
  num: new Set(lines.map((line) => line.item_sku_id)).size,
})

type Counted = { item_sku_id: number; inventory_batch_id?: number; stock?: Quantity; total: Quantity }

function checkedLine(
  { world, shop }: ActionContext,
  warehouse_id: number,
  { item_sku_id, inventory_batch_id, stock, total }: Counted,
): StoredCount['lines'][number] {
  const goods = goodsOf(shop, item_sku_id)
  if (!goods) throw new Refusal('商品不存在或已删除')
  const place = { warehouse_id, item_sku_id }
  const batch = inventory_batch_id ? batchesAt(shop, place).find((row) => row.inventory_batch_id === Number(inventory_batch_id)) : undefined
  if (inventory_batch_id && !batch) throw new Refusal(`${goods.title}的批次已变更，请重新选择`)
  if (String(total ?? '') === '' || compare(total, 0) < 0) throw new Refusal(`${goods.title}的盘点数量不正确`)
  const held = (batch ?? stockAt(shop, place))?.stock ?? quantity(0)
  return {
    check_inventory_item_id: nextId(world),
    item_sku_id,
    ...(batch && { inventory_batch_id: batch.inventory_batch_id }),
    before_total: stock === undefined ? held : quantity(stock),
    total: quantity(total),
  }
}

export function createCount(context: ActionContext, warehouse_id: number, counted: Counted[]): StoredCount {
  const { shop, staff, now } = context
  if (!shop.warehouses.some((row) => row.warehouse_id === warehouse_id && !row.is_disable)) throw new Refusal('请选择仓库')
  if (!counted.length) throw new Refusal('请选择盘点商品')
  if (counted.length > 200) throw new Refusal('单次最多添加200个商品!')
  if (new Set(counted.map((line) => `${line.item_sku_id}/${line.inventory_batch_id ?? ''}`)).size < counted.length)
    throw new Refusal('同一商品不能重复盘点')
  const lines = counted.map((line) => checkedLine(context, warehouse_id, line))
  return counts.add(context, { warehouse_id, buyer_id: staff.manage_id, add_time: now, lines })
}

/** Approves a count and books its differences. Goods that were sold after the count stay sold, because only the difference is booked. */
export function reviewCount(context: ActionContext, made: StoredCount): void {
  needStatus(made, CountStatus.review)
  const { warehouse_id } = made
  // If the shop uses batches, a line without a batch counts only the goods that belong to none.
  const ofNone = context.shop.info.is_stock_batch_status === 1 ? { batches: [] } : {}
  const differing = made.lines
    .map(({ item_sku_id, inventory_batch_id, before_total, total }) => ({
      warehouse_id,
      item_sku_id,
      total: subtract(total, before_total),
      ...(inventory_batch_id ? { inventory_batch_id } : ofNone),
    }))
    .filter((line) => !isZero(line.total))
  const source = refOf(made)
  // Missing goods are booked first: if they have been sold since the count, this is refused before anything has changed.
  moveNow(
    context,
    'out',
    differing.filter((line) => compare(line.total, 0) < 0).map((line) => ({ ...line, total: subtract(quantity(0), line.total) })),
    { reason: 'loss', source },
  )
  moveNow(
    context,
    'in',
    differing.filter((line) => compare(line.total, 0) > 0),
    { reason: 'gain', source },
  )
  made.status = CountStatus.reviewed
  // Open counts of the same goods must not book these differences again, so the stock that they started from is corrected.
  for (const other of context.shop.counts.filter((row) => row.status === CountStatus.review && row.warehouse_id === warehouse_id)) {
    for (const line of other.lines) {
      const booked = made.lines.find((row) => row.item_sku_id === line.item_sku_id && row.inventory_batch_id === line.inventory_batch_id)
      if (booked) line.before_total = add(line.before_total, subtract(booked.total, booked.before_total))
    }
  }
  log(context, source, '审核盘点单')
}

type CountApi = Pick<
  typeof stockApi,
  'checkInventoryList' | 'checkInventoryInfo' | 'addCheckInventoryInfo' | 'editCheckInventory' | 'cancelCheckInventory'
>

export const countHandlers = withRight<Handlers<CountApi>>('stock_check', {
  checkInventoryList({ time: _time, time_type: _type, wholesaler_id: _customer, ...query }, { shop }) {
    const found = filterRows(shop.counts, query, {
      check_sn: search('check_sn'),
      status: (row, status) => Number(status) === -2 || row.status === Number(status),
      warehouse_id: by('warehouse_id'),
      buyer_id: by('buyer_id'),
      start_time: since('created'),
      end_time: until('created'),
    }).toReversed()
    return barePage(found, query, (row) => rowOf(shop, row))
  },
  checkInventoryInfo(query, { shop }) {
    const made = find(shop, query)
    const check_item = made.lines.map((line) => {
      const { item_id, item_title, sku_name } = stockDetails(shop, { item_sku_id: line.item_sku_id, warehouse_id: made.warehouse_id })
      const batch = shop.batches.find((row) => row.inventory_batch_id === line.inventory_batch_id)
      const inventory_id = stockAt(shop, { warehouse_id: made.warehouse_id, item_sku_id: line.item_sku_id })?.inventory_id
      return { ...line, inventory_id, item_id, item_title, item_sku_name: sku_name, ...(batch && { stock_batch_sn: batch.stock_batch_sn }) }
    })
    return { check: { warehouse_name: warehouseName(shop, made.warehouse_id) }, check_item }
  },
  addCheckInventoryInfo({ warehouse_id, item_info }, call) {
    createCount(call, Number(warehouse_id), item_info)
    return done('新增成功')
  },
  editCheckInventory({ item_info, ...query }, call) {
    const made = find(call.shop, query)
    if (item_info.length !== made.lines.length) throw new Refusal('盘点商品未加载完整，请刷新后重试')
    reviewCount(call, made)
    return done('审核成功')
  },
  cancelCheckInventory(query, call) {
    counts.change(call, query, { status: CountStatus.cancelled }, '撤回盘点单')
    return done('撤回成功')
  },
})
