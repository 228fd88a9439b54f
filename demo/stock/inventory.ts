import { add, compare, money, multiply, plain, quantity, roundMoney, subtract, sum, type Quantity } from '@/common/money'
import { AUXILIARY_UNIT, UnitType, type GoodsUnit } from '@/common/units'
import type { Sku } from '@/features/goods/goods'
import type * as stockApi from '@/features/stock/stock.api'
import type { Inventory, InventoryBatch, SkuStock, StockLevel } from '@/features/stock/stock.api'
import { PurchaseStatus } from '@/features/purchase/purchase.api'
import { TransferStatus } from '@/features/stock/transfer.api'
import { StockStatus } from '@/features/stock/putin.api'
import { goodsOf, inCategory, matchesText, skuName } from '../goods/records'
import { pricedUnits } from '../goods/rows'
import type { StoredGoods } from '../goods/tables'
import { byMaturity, hasExpired, movesOf, stockOf, type Batch, type Stock } from '../ledger/stock'
import { staffName, warehouseName } from '../names'
import { by, filterRows, since, until } from '../filters'
import { Answer, barePage, page, Refusal, withRight, type Handlers } from '../handlers'
import { SALES, STOCK } from '../session/rights'
import type { Shop } from '../world'

/** "3箱2瓶": a quantity in the largest units that it fills. */
function inUnits(goods: StoredGoods, total: Quantity): string {
  const parts: string[] = []
  let left = Math.abs(Number(total))
  for (const [name, size] of [
    [goods.assist2_unit_name, goods.assist2_bsoperation],
    [goods.assist1_unit_name, goods.assist1_bsoperation],
  ] as const) {
    const count = Number(size) > 1 ? Math.floor(left / Number(size)) : 0
    if (count) parts.push(`${count}${name}`)
    left -= count * Number(size ?? 0)
  }
  if (left || !parts.length) parts.push(`${plain(quantity(left.toFixed(2)))}${goods.unit_name}`)
  return (compare(total, 0) < 0 ? '-' : '') + parts.join('')
}

const levelOf = (pick: (row: Stock) => Quantity) => (row: Stock & { goods: StoredGoods }, level: StockLevel) => {
  const { stock_max, stock_min, stock_safe } = row.goods
  const has = pick(row)
  if (level === 'U') return compare(has, stock_max) > 0
  if (level === 'L') return compare(has, stock_min) < 0
  if (level === 'S') return compare(has, stock_safe) < 0
  return compare(has, 0) > 0 === (level === 'H')
}

/** Adds the goods and their specification to each row of a table. */
function withGoods<T extends { item_sku_id: number }>(shop: Shop, rows: T[]) {
  const skus = new Map(shop.goods.flatMap((goods) => goods.sku.map((sku) => [sku.item_sku_id, { goods, sku }] as const)))
  return rows.flatMap((row) => (skus.has(row.item_sku_id) ? { ...row, ...skus.get(row.item_sku_id)! } : []))
}
type WithGoods<T extends { item_sku_id: number }> = ReturnType<typeof withGoods<T>>[number]

/**
 * Returns what a line of any stock document shows of its goods and their stock. If no warehouse is chosen yet, that is the
 * stock of all warehouses. All quantities are in base units.
 */
export function stockDetails(shop: Shop, { item_sku_id, warehouse_id }: { item_sku_id: number; warehouse_id: number }) {
  const goods = goodsOf(shop, item_sku_id)!
  const sku = goods.sku.find((row) => row.item_sku_id === item_sku_id)!
  const held = stockOf(shop, item_sku_id).filter((row) => !warehouse_id || row.warehouse_id === warehouse_id)
  const stock = sum(held, (row) => row.stock)
  return {
    item_id: goods.item_id,
    item_sku_id,
    item_title: goods.title,
    item_sn: goods.item_sn,
    sku_name: skuName(sku),
    sku_sn: sku.sku_sn,
    barcode: sku.barcode,
    unit1_barcode: sku.unit1_barcode,
    unit2_barcode: sku.unit2_barcode,
    item_cover: goods.images,
    images: goods.images,
    thumb: sku.thumb ?? goods.images[0] ?? '',
    status: goods.is_deleted || sku.del_status === 2 ? (-1 as const) : goods.status,
    unit_id: goods.unit_id,
    unit_name: goods.unit_name,
    unit_info: stockUnits(shop, goods, sku),
    cost_price: money(goods.cost_price),
    shelf_life: goods.shelf_life ?? 0,
    stock,
    stock_sale: subtract(
      stock,
      sum(held, (row) => row.locked),
    ),
    stock_safe: quantity(goods.stock_safe),
    transit_number: comingTo(shop, { item_sku_id, warehouse_id }),
  }
}

/** Returns the units that stock is counted in. For weighed goods, these include their boxes. */
function stockUnits(shop: Shop, goods: StoredGoods, sku: Sku): GoodsUnit[] {
  const units: GoodsUnit[] = pricedUnits(shop, goods, sku)
  const { unit_type, assist_unit_id: unit_id, assist_unit_name: name, assist_bsoperation: bsoperation } = goods
  return unit_type === UnitType.auxiliary && name && bsoperation
    ? [...units, { unit_id, type_unit: AUXILIARY_UNIT, name, bsoperation, price: roundMoney(multiply(units[0].price, bsoperation)) }]
    : units
}

/**
 * Returns what is on its way into a warehouse, or into any if none is chosen yet: goods-in documents that wait, transfers that
 * have left, and purchases.
 */
function comingTo(
  { stockDocs, transfers, purchases }: Shop,
  { item_sku_id, warehouse_id }: { item_sku_id: number; warehouse_id: number },
): Quantity {
  const isHere = (id: number | '') => !warehouse_id || Number(id) === warehouse_id
  const waiting = stockDocs.filter((doc) => doc.status === StockStatus.waiting && doc.way === 'in' && isHere(doc.warehouse_id))
  const left = transfers.filter((transfer) => transfer.status === TransferStatus.underWay && isHere(transfer.in_warehouse_id))
  const lines: { item_sku_id: number; total: Quantity }[] = [...waiting, ...left].flatMap(
    (doc) => doc.lines as { item_sku_id: number; total: Quantity }[],
  )
  const bought = purchases
    .filter((row) => (row.status === PurchaseStatus.approved || row.status === PurchaseStatus.partlyIn) && isHere(row.warehouse_id))
    .flatMap((row) => row.lines.filter((line) => line.item_sku_id === item_sku_id && compare(line.total, line.arrived) > 0))
  return add(
    sum(lines, (line) => (line.item_sku_id === item_sku_id ? line.total : undefined)),
    sum(bought, (line) => subtract(line.total, line.arrived)),
  )
}

function inventoryRow(shop: Shop, row: Stock): Inventory {
  const details = stockDetails(shop, row)
  return {
    ...details,
    inventory_id: row.inventory_id,
    warehouse_id: row.warehouse_id,
    warehouse_name: warehouseName(shop, row.warehouse_id),
    stock_convert: inUnits(goodsOf(shop, row.item_sku_id)!, details.stock),
    stock_sale_convert: inUnits(goodsOf(shop, row.item_sku_id)!, details.stock_sale),
    price: row.price,
  }
}

const inventoryList: Handlers<typeof stockApi>['inventoryList'] = ({ type: _type, time: _time, ...query }, { shop }) => {
  const isAsked = ({ goods }: { goods: StoredGoods }) => !goods.is_deleted || Number(query.status) === -1
  const found = filterRows(withGoods(shop, shop.stock).filter(isAsked), query, {
    search: (row, text) => matchesText(row.goods, text),
    name: (row, text) => matchesText(row.goods, text),
    warehouse_id: by('warehouse_id'),
    category_id: inCategory(shop),
    brand_id: (row, id) => !Number(id) || row.goods.brand_id === Number(id),
    supplier_id: (row, id) => !Number(id) || row.goods.supplier_list.some((supplier) => supplier.supplier_id === Number(id)),
    status: ({ goods, sku }, status) =>
      !Number(status) || (goods.is_deleted || sku.del_status === 2 ? -1 : goods.status) === Number(status),
    inventory: levelOf((row) => row.stock),
    available_inventory: levelOf((row) => subtract(row.stock, row.locked)),
    stock: (row, only) => !only || compare(row.stock, 0) > 0,
    nothingStockHide: (row, hide) => !hide || String(hide) === 'false' || compare(row.stock, 0) !== 0,
  })
  const summary = {
    total_stock: sum(found, (row) => row.stock),
    total_money: roundMoney(sum(found, (row) => multiply(row.price, row.stock))),
  }
  return new Answer(
    page(found, query).list.map((row) => inventoryRow(shop, row)),
    { count: found.length, summary },
  )
}

const DAY = 86_400_000

const batchRow = (
  { goods, sku, inventory_batch_id, stock_batch_sn, production_time, maturity_time, stock }: WithGoods<Batch>,
  now: string,
): InventoryBatch => ({
  inventory_batch_id,
  item_id: goods.item_id,
  item_sku_id: sku.item_sku_id,
  stock_batch_sn,
  production_time,
  maturity_time,
  shelf_life: goods.shelf_life ?? 0,
  willing_time: maturity_time ? Math.round((Date.parse(maturity_time) - Date.parse(now.slice(0, 10))) / DAY) : undefined,
  stock,
  unit_name: goods.unit_name,
  item_title: goods.title,
  sku_name: skuName(sku),
  sku_sn: sku.sku_sn,
  images: goods.images,
})

const getBatchItemList: Handlers<typeof stockApi>['getBatchItemList'] = ({ item_id: _item, ...query }, { shop, now }) => {
  const found = filterRows(withGoods(shop, shop.batches), query, {
    item_sku_id: by('item_sku_id'),
    warehouse_id: by('warehouse_id'),
    no_show_zero: (row, hide) => !hide || compare(row.stock, 0) > 0,
  }).sort((a, b) => Number(hasExpired(a, now)) - Number(hasExpired(b, now)) || byMaturity(a, b))
  return barePage(found, query, (row) => batchRow(row, now))
}

// ——— one specification ———

function skuStock(shop: Shop, item_sku_id: number, warehouse_id = 0): SkuStock {
  const goods = goodsOf(shop, item_sku_id)
  const rows = stockOf(shop, item_sku_id).filter((row) => !warehouse_id || row.warehouse_id === warehouse_id)
  if (!goods) throw new Refusal('商品不存在或已删除')
  const { thumb, item_title, sku_sn, barcode, sku_name, unit_name } = stockDetails(shop, { item_sku_id, warehouse_id })
  return {
    thumb,
    item_title,
    sku_sn,
    barcode,
    sku_name,
    unit_name,
    all_stock: sum(rows, (row) => row.stock),
    all_stock_sale: sum(rows, (row) => subtract(row.stock, row.locked)),
    stock_max: quantity(goods.stock_max),
    stock_min: quantity(goods.stock_min),
    stock_safe: quantity(goods.stock_safe),
  }
}

const typeOf = { in: 0, out: 1 } as const

const inventoryInfo: Handlers<typeof stockApi>['inventoryInfo'] = ({ warehouse_id, item_sku_id, ...query }, { shop }) => {
  const moves = movesOf(shop, item_sku_id).filter((move) => move.warehouse_id === warehouse_id)
  const stock_list = page(moves, query).list.map(({ stock_sn, stock_item_id, way, add_time, buyer_id, total, price }) => ({
    stock_sn,
    stock_item_id,
    type: typeOf[way],
    add_time,
    total,
    price: money(price),
    buyer_name: staffName(shop, buyer_id),
    warehouse_name: warehouseName(shop, warehouse_id),
  }))
  return { item: skuStock(shop, item_sku_id, warehouse_id), stock_list, item_count: moves.length }
}

const distributedInventory: Handlers<typeof stockApi>['distributedInventory'] = ({ item_sku_id }, { shop }) => ({
  item: skuStock(shop, item_sku_id),
  list: stockOf(shop, item_sku_id).map(({ inventory_id, warehouse_id, stock, locked }) => ({
    inventory_id,
    warehouse_name: warehouseName(shop, warehouse_id),
    all_stock_sale: subtract(stock, locked),
    all_stock: stock,
  })),
})

// ——— batches ———

const batchList: Handlers<typeof stockApi>['batchList'] = ({ production_time: _made, maturity_time: _ends, ...query }, { shop, now }) => {
  const found = filterRows(withGoods(shop, shop.batches), query, {
    search: (row, text) => matchesText(row.goods, text) || row.stock_batch_sn.toLowerCase().includes(text.trim().toLowerCase()),
    warehouse_id: by('warehouse_id'),
    category_id: inCategory(shop),
    production_time_start: since('production_time'),
    production_time_end: until('production_time'),
    maturity_time_start: since('maturity_time'),
    maturity_time_end: until('maturity_time'),
    shelf_life: (row, days) => (row.goods.shelf_life ?? 0) === Number(days),
    stock: (row, only) => !only || compare(row.stock, 0) > 0,
  }).sort(byMaturity)
  return barePage(found, query, (row) => batchRow(row, now))
}

const batchInfo: Handlers<typeof stockApi>['batchInfo'] = ({ inventory_batch_id, ...query }, { shop, now }) => {
  const [batch] = withGoods(
    shop,
    shop.batches.filter((row) => row.inventory_batch_id === inventory_batch_id),
  )
  if (!batch) throw new Refusal('批次不存在')
  const moves = movesOf(shop, batch.item_sku_id).flatMap(({ stock_sn, stock_item_id, way, add_time, batches = [] }) =>
    batches
      .filter((part) => part.inventory_batch_id === inventory_batch_id)
      .map((part) => ({ stock_sn, stock_item_id, type: typeOf[way], created: add_time, stock_total: part.total })),
  )
  return { info: batchRow(batch, now), ...page(moves, query) }
}

export const inventoryHandlers = {
  ...withRight(STOCK, { inventoryList, inventoryInfo, distributedInventory }),
  ...withRight('inventory_batch', { batchList, batchInfo }),
  // Staff who handle orders choose the batches that go out, so they need them, too.
  ...withRight([...STOCK, ...SALES], { getBatchItemList }),
}
