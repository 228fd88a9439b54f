import {
  add,
  compare,
  divide,
  isZero,
  money,
  multiply,
  plain,
  quantity,
  roundTo,
  subtract,
  sum,
  type Money,
  type Quantity,
} from '@/common/money'
import { AUXILIARY_UNIT } from '@/common/units'
import type { ShortStock } from '@/kit/request'
import { StockStatus } from '@/features/stock/putin.api'
import { REASONS, type ReasonFor, type StockWay } from '@/features/stock/reasons'
import { goodsOf, skuName, unitsIn } from '../goods/records'
import { createIndex } from '../tableIndex'
import { Refusal } from '../handlers'
import { canHandleWarehouse } from '../staff/scopes'
import { nextId, type Shop } from '../world'
import { createNumber, groupBy, needStatus, refKey, type ActionContext, type Ref } from './documents'

/** A document for goods that came into or left one warehouse, or are waiting to. Nothing else changes the stock. */
export interface StockDoc {
  stock_id: number
  stock_sn: string
  way: StockWay
  /** the reason, see `REASONS` */
  intype: number
  status: StockStatus
  warehouse_id: number
  buyer_id: number
  created: string
  /** when the goods moved */
  add_time: string
  remark: string
  /** the document that it was created for, and the customer or supplier of that */
  source?: Ref
  partner?: Ref
  receiver?: { user_name: string; user_mobile: string; user_address: string }
  /** Its goods have been put back. */
  isUndone?: boolean
  lines: StockDocLine[]
}

export interface StockDocLine extends BatchOfLine {
  stock_item_id: number
  item_sku_id: number
  /** base units */
  total: Quantity
  /**
   * per base unit: the price paid for goods that come in, the cost of goods that go out. Goods that come in without a price get
   * the average cost.
   */
  price?: Money
  /** Purchases only: what the supplier gets per base unit, 0 for gifts. `price` may also contain freight and other costs. */
  paid?: Money
  entered?: EnteredAmounts
  /** how much was added to or taken from each batch; set once the goods have moved */
  batches?: { inventory_batch_id: number; total: Quantity }[]
}

/** The batch that a line names: an existing one by its id, or a new one by its number and dates. */
interface BatchOfLine {
  inventory_batch_id?: number
  stock_batch_sn?: string
  production_time?: string
  maturity_time?: string
}

/** A line as it was entered. */
export interface EnteredAmounts {
  type_unit: number
  total: Quantity
  price?: Money
  total_fee?: Money
}

/** Goods set aside for a document. */
export interface Hold {
  warehouse_id: number
  item_sku_id: number
  total: Quantity
}

export interface Stock {
  inventory_id: number
  warehouse_id: number
  item_sku_id: number
  /** sum of the moved goods, and sum of the holds */
  stock: Quantity
  locked: Quantity
  /** what a base unit has cost on average */
  price: Money
}

/** Goods of one specification in one warehouse that share a batch number and dates. */
export interface Batch {
  inventory_batch_id: number
  warehouse_id: number
  item_sku_id: number
  stock_batch_sn: string
  production_time: string
  maturity_time: string
  stock: Quantity
}

type StockPlace = { warehouse_id: number; item_sku_id: number }
const placeKey = ({ warehouse_id, item_sku_id }: StockPlace) => `${warehouse_id}/${item_sku_id}`
const stockBy = createIndex<Stock>((row) => [placeKey(row), row.item_sku_id])
const batchesBy = createIndex<Batch>((row) => [placeKey(row), row.inventory_batch_id])

/** Returns the stock of a specification in a warehouse. `undefined`: the warehouse never had any. */
export const stockAt = ({ stock }: Shop, place: StockPlace): Stock | undefined => stockBy(stock, placeKey(place))[0]

/** What each warehouse has of a specification. */
export const stockOf = ({ stock }: Shop, item_sku_id: number) => stockBy(stock, item_sku_id)

/** Sorts batches by expiry date; those without one come last. */
export const byMaturity = (a: Pick<Batch, 'maturity_time'>, b: Pick<Batch, 'maturity_time'>) =>
  (a.maturity_time || '9').localeCompare(b.maturity_time || '9')

export const hasExpired = ({ maturity_time }: Pick<Batch, 'maturity_time'>, now: string) =>
  Boolean(maturity_time) && maturity_time < now.slice(0, 10)

/** Returns the batches of a specification in a warehouse, sorted by expiry date. */
export const batchesAt = ({ batches }: Shop, place: StockPlace) => [...batchesBy(batches, placeKey(place))].sort(byMaturity)

function findOrCreateStock({ world, shop }: Pick<ActionContext, 'world' | 'shop'>, place: StockPlace): Stock {
  const row = stockAt(shop, place)
  if (row) return row
  const { warehouse_id, item_sku_id } = place
  const fresh = {
    inventory_id: nextId(world),
    warehouse_id,
    item_sku_id,
    stock: quantity(0),
    locked: quantity(0),
    price: money(goodsOf(shop, item_sku_id)?.cost_price),
  }
  shop.stock.push(fresh)
  return fresh
}

// ——— documents ———

const docsBy = createIndex<StockDoc>((doc) => [doc.stock_id, doc.stock_sn])
/** Finds a document by its id or its number. */
export const stockDoc = ({ stockDocs }: Shop, key: number | string): StockDoc | undefined => docsBy(stockDocs, key)[0]

type NewLine = Omit<StockDocLine, 'stock_item_id'>
type Draft<W extends StockWay> = { reason: ReasonFor<W>; lines: NewLine[] } & Pick<
  StockDoc,
  'warehouse_id' | 'source' | 'partner' | 'receiver'
> &
  Partial<Pick<StockDoc, 'buyer_id' | 'remark'>>

/** A line as a phone sends it. */
export type EnteredLine = Omit<BatchOfLine, 'inventory_batch_id'> & { inventory_batch_id?: number | '' } & Partial<EnteredAmounts> & {
    item_sku_id: number
    unit_total?: Quantity
  }

/**
 * Checks lines as a phone sends them, and converts their quantities to base units. `byWeight`: the price of goods counted in
 * boxes is per base unit, as for customers, and not per box.
 */
export function enteredLines(shop: Shop, lines: EnteredLine[], byWeight = false): NewLine[] {
  if (!lines.length) throw new Refusal('请选择商品')
  return lines.map(
    ({
      item_sku_id,
      type_unit = 1,
      total,
      unit_total,
      price,
      total_fee,
      inventory_batch_id,
      stock_batch_sn,
      production_time,
      maturity_time,
    }) => {
      const goods = goodsOf(shop, item_sku_id)
      if (!goods) throw new Refusal('商品不存在或已删除')
      const size = unitsIn(goods, type_unit)
      if (!size) throw new Refusal(`${goods.title}没有该单位`)
      const units = type_unit === AUXILIARY_UNIT && !isZero(unit_total) ? quantity(unit_total) : multiply(total, size)
      if (compare(units, 0) <= 0) throw new Refusal(`${goods.title}的数量必须大于0`)
      const hasPrice = price !== undefined && String(price) !== ''
      const usual = multiply(price, byWeight && type_unit === AUXILIARY_UNIT ? units : total)
      // If the user entered the subtotal, the price was calculated from it and rounded, so the two may differ by half a cent a unit.
      const fee = total_fee === undefined || String(total_fee) === '' ? usual : total_fee
      if (hasPrice && (compare(price, 0) < 0 || Math.abs(Number(fee) - Number(usual)) > 0.005 * Number(units) + 0.0051))
        throw new Refusal(`${goods.title}的金额不正确`)
      return {
        item_sku_id,
        total: units,
        ...(hasPrice && { price: roundTo(divide(fee, units), 4) }),
        entered: { type_unit, total: quantity(total), ...(hasPrice && { price: money(price), total_fee: money(fee) }) },
        ...(inventory_batch_id && { inventory_batch_id }),
        ...(stock_batch_sn && { stock_batch_sn }),
        ...(production_time && { production_time: toIsoDate(production_time) }),
        ...(maturity_time && { maturity_time: toIsoDate(maturity_time) }),
      }
    },
  )
}

/** "2027-3-5" as "2027-03-05", so that days can be compared. */
export const toIsoDate = (text: string) => text.slice(0, 10).replace(/\b\d\b/g, '0$&')

/** Stock moves in steps of 0.01, because no shop could count smaller remainders: a quarter of a box of 12.5 kg is 3.13 kg. */
const roundStock = (total: Quantity) => roundTo(total, 2)

/** Creates a stock document. Its goods wait until `move` is called. */
export function plan<W extends StockWay>(context: ActionContext, way: W, { reason, lines, ...draft }: Draft<W>): StockDoc {
  const stock_id = nextId(context.world)
  const { intype } = (REASONS[way] as Record<ReasonFor<W>, { intype: number }>)[reason]
  const doc: StockDoc = {
    stock_id,
    stock_sn: createNumber(way, context, stock_id),
    way,
    intype,
    status: StockStatus.waiting,
    created: context.now,
    add_time: '',
    buyer_id: context.staff.manage_id,
    remark: '',
    ...draft,
    lines: [],
  }
  setLines(context, doc, lines)
  context.shop.stockDocs.push(doc)
  return doc
}

/** Replaces the lines of a document that still waits. */
export function setLines(
  { world, shop }: Pick<ActionContext, 'world' | 'shop'>,
  doc: StockDoc,
  lines: (NewLine & { stock_item_id?: number })[],
): void {
  needStatus(doc, StockStatus.waiting)
  doc.lines = lines.map((line) => ({
    ...line,
    total: roundStock(line.total),
    ...(doc.way === 'out' && namedBatch(shop, doc.warehouse_id, line)),
    stock_item_id: line.stock_item_id || nextId(world),
  }))
}

/**
 * Finds the batch whose number or dates the user entered. The goods leave this batch. Only if it runs out and the shop allows
 * negative stock, the rest is taken from others.
 */
function namedBatch(shop: Shop, warehouse_id: number, line: NewLine): Pick<StockDocLine, 'inventory_batch_id'> | undefined {
  const { item_sku_id, inventory_batch_id, batches, ...entered } = line
  const names = (['stock_batch_sn', 'production_time', 'maturity_time'] as const).filter((name) => entered[name])
  if (inventory_batch_id || batches || !names.length || shop.info.is_stock_batch_status !== 1) return
  const found = batchesAt(shop, { warehouse_id, item_sku_id }).find((batch) => names.every((name) => batch[name] === entered[name]))
  if (!found) throw new Refusal(`${goodsOf(shop, item_sku_id)!.title}没有批次${names.map((name) => entered[name]).join(' ')}`)
  return { inventory_batch_id: found.inventory_batch_id }
}

export function cancel(doc: StockDoc): void {
  needStatus(doc, StockStatus.waiting)
  doc.status = StockStatus.cancelled
}

/** Refuses goods that a warehouse, or the chosen batch, doesn't have, unless the shop allows negative stock. */
export function needStock(shop: Shop, lines: (Hold & Pick<StockDocLine, 'inventory_batch_id'>)[]): void {
  const named = lines.filter((line) => line.inventory_batch_id)
  const batchOf = (line: (typeof lines)[number]) =>
    batchesBy(shop.batches, placeKey(line)).find((row) => row.inventory_batch_id === line.inventory_batch_id)
  if (!named.every(batchOf)) throw new Refusal('批次已变更，请重新选择')
  if (shop.info.exceed_inventory_stockout === 1) return
  const short = new Map<number, ShortStock>()
  const check = ([line, ...others]: typeof lines, left: Quantity | undefined, where = '') => {
    if (
      compare(
        left,
        sum([line, ...others], (row) => roundStock(row.total)),
      ) >= 0
    )
      return
    const goods = goodsOf(shop, line.item_sku_id)!
    const sku = goods.sku.find((row) => row.item_sku_id === line.item_sku_id)!
    const error_msg = compare(left, 0) > 0 ? `${where}库存不足，仅剩${plain(left)}${goods.unit_name}` : `${where}已无库存`
    short.set(line.item_sku_id, { item_title: goods.title, item_sku: skuName(sku), item_sku_sn: sku.sku_sn, error_msg })
  }
  for (const rows of groupBy(named, batchOf).values()) check(rows, batchOf(rows[0])!.stock, '该批次')
  for (const rows of groupBy(lines, placeKey).values()) check(rows, stockAt(shop, rows[0])?.stock)
  if (short.size) throw new Refusal([...short.values()])
}

// ——— movements ———

/** Moves the goods of a waiting document into or out of its warehouse. Refuses staff who may not handle the warehouse. */
export function move(context: ActionContext, doc: StockDoc): void {
  if (!canHandleWarehouse(context, doc.warehouse_id)) throw new Refusal('没有该仓库的权限')
  book(context, doc)
}

function book(context: ActionContext, doc: StockDoc): void {
  needStatus(doc, StockStatus.waiting)
  const { warehouse_id } = doc
  if (doc.way === 'out')
    needStock(
      context.shop,
      doc.lines.map((line) => ({ ...line, warehouse_id })),
    )
  // Lines that name a batch come first, so that the other lines don't use up its goods.
  for (const line of doc.lines.toSorted((a, b) => Number(!a.inventory_batch_id) - Number(!b.inventory_batch_id))) {
    const row = findOrCreateStock(context, { warehouse_id, item_sku_id: line.item_sku_id })
    if (doc.way === 'out') {
      line.price = row.price
      // Goods go out at cost, so a price that the user entered is dropped.
      if (line.entered) line.entered = { type_unit: line.entered.type_unit, total: line.entered.total }
    } else {
      line.price ??= row.price
      row.price = averageCost(row, line.price, line.total)
    }
    // Lines of undone documents and of counts may already say which batches they belong to.
    line.batches ??=
      doc.way === 'in'
        ? assignToBatch(context, row, line, doc.intype === REASONS.in.gain.intype)
        : chooseBatches(context, row, line, doc.intype === REASONS.out.sale.intype)
    const sign = doc.way === 'in' ? 1 : -1
    row.stock = add(row.stock, multiply(line.total, sign))
    for (const { inventory_batch_id, total } of line.batches) {
      const [batch] = batchesBy(context.shop.batches, inventory_batch_id)
      batch.stock = add(batch.stock, multiply(total, sign))
    }
  }
  Object.assign(doc, { status: 1, add_time: context.now })
}

/** Returns the new average cost. If there was no stock, or less than none, only the new goods count. */
function averageCost({ stock, price }: Stock, paid: Money, total: Quantity): Money {
  if (compare(stock, 0) <= 0) return paid
  return roundTo(divide(add(multiply(price, stock), multiply(paid, total)), add(stock, total)), 4)
}

type Shares = NonNullable<StockDocLine['batches']>

/**
 * Returns how much of a line to add to its batch, which is created if needed. If goods went out beyond stock before, the new ones
 * first make up for these, and only the rest is added. Counted goods are always added in full.
 */
function assignToBatch({ world, shop }: ActionContext, place: Stock, line: StockDocLine, isCounted: boolean): Shares {
  const { inventory_batch_id, stock_batch_sn = '', production_time = '', maturity_time = '' } = line
  if (shop.info.is_stock_batch_status !== 1 || (!inventory_batch_id && !stock_batch_sn && !production_time && !maturity_time)) return []
  const named = inventory_batch_id ? batchesBy(shop.batches, inventory_batch_id)[0] : undefined
  const wanted = named ?? { stock_batch_sn, production_time, maturity_time }
  const isSameBatch = (row: Batch) =>
    row.stock_batch_sn === wanted.stock_batch_sn &&
    row.production_time === wanted.production_time &&
    row.maturity_time === wanted.maturity_time
  let batch = batchesBy(shop.batches, placeKey(place)).find(isSameBatch)
  if (!batch) {
    const { warehouse_id, item_sku_id } = place
    const id = nextId(world)
    batch = {
      inventory_batch_id: id,
      warehouse_id,
      item_sku_id,
      ...wanted,
      stock_batch_sn: wanted.stock_batch_sn || `PC${id}`,
      stock: quantity(0),
    }
    shop.batches.push(batch)
  }
  Object.assign(line, { inventory_batch_id: batch.inventory_batch_id, stock_batch_sn: batch.stock_batch_sn })
  const missing = isCounted
    ? quantity(0)
    : subtract(
        sum(batchesAt(shop, place), (row) => row.stock),
        place.stock,
      )
  const total = compare(missing, 0) > 0 ? subtract(line.total, missing) : line.total
  return compare(total, 0) > 0 ? [{ inventory_batch_id: batch.inventory_batch_id, total }] : []
}

/** Refuses to sell expired goods unless their batch was chosen. Shops without batches aren't checked, because nobody could choose one. */
export function needUnexpired(
  { shop, now }: Pick<ActionContext, 'shop' | 'now'>,
  lines: (Hold & Pick<StockDocLine, 'inventory_batch_id'>)[],
): void {
  if (shop.info.is_stock_batch_status !== 1) return
  for (const rows of groupBy(
    lines.filter((line) => !line.inventory_batch_id),
    placeKey,
  ).values()) {
    const expired = sum(
      batchesAt(shop, rows[0]).filter((batch) => hasExpired(batch, now)),
      (batch) => (compare(batch.stock, 0) > 0 ? batch.stock : undefined),
    )
    const fresh = subtract(stockAt(shop, rows[0])?.stock, expired)
    if (
      isZero(expired) ||
      compare(
        fresh,
        sum(rows, (row) => row.total),
      ) >= 0
    )
      continue
    const { title, unit_name } = goodsOf(shop, rows[0].item_sku_id)!
    throw new Refusal(
      `${title}未过期的库存仅剩${plain(compare(fresh, 0) > 0 ? fresh : quantity(0))}${unit_name}，如需出库过期商品，请先选择批次`,
    )
  }
}

/**
 * Returns how much to take from each batch: first from the chosen one, then from those that expire first. When goods are sold,
 * expired batches come last.
 */
function chooseBatches({ shop, now }: ActionContext, place: Stock, { inventory_batch_id, total }: StockDocLine, isSold: boolean): Shares {
  const rank = (batch: Batch) => (batch.inventory_batch_id === inventory_batch_id ? 0 : isSold && hasExpired(batch, now) ? 2 : 1)
  const shares: Shares = []
  let left = total
  for (const batch of batchesAt(shop, place).sort((a, b) => rank(a) - rank(b))) {
    if (compare(left, 0) <= 0) break
    if (compare(batch.stock, 0) <= 0) continue
    const part = compare(batch.stock, left) < 0 ? batch.stock : left
    shares.push({ inventory_batch_id: batch.inventory_batch_id, total: part })
    left = subtract(left, part)
  }
  return shares
}

/** Turns a line that left one warehouse into lines that come into another, one for each batch. `total` limits how much arrives. */
export function arrivingLines(
  { batches }: Shop,
  { item_sku_id, price, batches: shares = [], total: all }: StockDocLine,
  total = all,
): NewLine[] {
  const lines: NewLine[] = []
  let left = total
  for (const share of shares) {
    const part = compare(share.total, left) < 0 ? share.total : left
    const [{ stock_batch_sn, production_time, maturity_time }] = batchesBy(batches, share.inventory_batch_id)
    if (compare(part, 0) > 0) lines.push({ item_sku_id, price, total: part, stock_batch_sn, production_time, maturity_time })
    left = subtract(left, part)
  }
  return compare(left, 0) > 0 ? [...lines, { item_sku_id, price, total: left }] : lines
}

/** Moves goods at once, with one document for each warehouse. If any goods are short, nothing is moved. */
export function moveNow<W extends StockWay>(
  context: ActionContext,
  way: W,
  lines: (NewLine & { warehouse_id: number })[],
  draft: Omit<Draft<W>, 'lines' | 'warehouse_id'>,
): StockDoc[] {
  if (way === 'out') needStock(context.shop, lines)
  return [...groupBy(lines, (line) => line.warehouse_id)].map(([warehouse_id, rows]) => {
    const doc = plan(context, way, { ...draft, warehouse_id, lines: rows } as Draft<W>)
    move(context, doc)
    return doc
  })
}

/**
 * Puts goods that have left back into their warehouse and batches, at the cost at which they left. Doesn't check who may handle
 * the warehouse, because users who void an order need no right to it.
 */
export function undoMove(context: ActionContext, doc: StockDoc): void {
  needStatus({ status: doc.isUndone || doc.status }, StockStatus.moved)
  const { warehouse_id, source, partner } = doc
  const lines = doc.lines.map((line) => ({ ...line, stock_item_id: 0 }))
  book(context, plan(context, 'in', { reason: 'undone', warehouse_id, source, partner, lines }))
  doc.isUndone = true
}

/** Sets aside goods for a document, in place of those set aside before. Without lines, it only releases these. */
export function hold(context: Pick<ActionContext, 'world' | 'shop'>, doc: Ref, lines: Hold[] = []): void {
  const { holds } = context.shop
  const change = (place: Hold, sign: number) => {
    const row = findOrCreateStock(context, place)
    row.locked = add(row.locked, multiply(place.total, sign))
  }
  holds[refKey(doc)]?.forEach((line) => change(line, -1))
  lines.forEach((line) => change(line, 1))
  if (lines.length) holds[refKey(doc)] = lines.map(({ warehouse_id, item_sku_id, total }) => ({ warehouse_id, item_sku_id, total }))
  else delete holds[refKey(doc)]
}

/** Returns all movements of a specification, newest first. */
export const movesOf = ({ stockDocs }: Shop, item_sku_id: number) =>
  stockDocs
    .filter((doc) => doc.status === StockStatus.moved)
    .flatMap((doc) => doc.lines.filter((line) => line.item_sku_id === item_sku_id).map((line) => ({ ...doc, ...line })))
    .reverse()
    .sort((a, b) => b.add_time.localeCompare(a.add_time))
