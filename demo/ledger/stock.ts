import { add, compare, divide, isZero, money, multiply, quantity, roundMoney, sum, type Money, type Quantity } from '@/common/money'
import { Refusal } from '../serve'
import { nextId, type Shop } from '../world'
import { groupBy, isSame, numberOf, type Entry, type Ref } from './entry'

/** Why goods came in or went out, by the numbers that the app shows them under. */
const WHY = {
  in: { purchase: 0, return: 1, other: 2, gain: 3, transfer: 4, replenish: 5, batch: 6, undone: 7 },
  out: { sale: 0, loss: 1, transfer: 2, other: 3, purchaseReturn: 4, damage: 5 },
} as const

/** Goods that came in or went out of one warehouse, or wait for it. Stock changes by nothing else. */
export interface StockDoc {
  stock_id: number
  stock_sn: string
  way: 'in' | 'out'
  intype: number
  /** -1 cancelled, 0 waits, 1 done */
  status: -1 | 0 | 1
  warehouse_id: number
  buyer_id: number
  created: string
  /** when the goods moved */
  add_time: string
  /** the document that it was made for, and whom that concerns */
  source?: Ref
  partner?: Ref
  lines: StockLine[]
}

export interface StockLine {
  item_sku_id: number
  /** base units */
  total: Quantity
  /** of a base unit: paid when it comes in, its cost when it goes out */
  price?: Money
  inventory_batch_id?: number
}

/** Goods set aside for a document. */
export interface Hold {
  doc: Ref
  warehouse_id: number
  item_sku_id: number
  total: Quantity
}

export interface Stock {
  inventory_id: number
  warehouse_id: number
  item_sku_id: number
  /** what the moved goods come to, and what the holds do */
  stock: Quantity
  locked: Quantity
  /** what a base unit has cost on average */
  price: Money
}

/** Goods of one specification in one warehouse that came with the same dates. */
export interface Batch {
  inventory_batch_id: number
  warehouse_id: number
  item_sku_id: number
  stock_batch_sn: string
  production_time: string
  maturity_time: string
  stock: Quantity
}

export function stockIn({ world, shop }: Pick<Entry, 'world' | 'shop'>, warehouse_id: number, item_sku_id: number): Stock {
  let row = shop.stock.find((other) => other.warehouse_id === warehouse_id && other.item_sku_id === item_sku_id)
  if (!row) shop.stock.push((row = { inventory_id: nextId(world), warehouse_id, item_sku_id, stock: quantity(0), locked: quantity(0), price: money(0) }))
  return row
}

type Draft<W extends 'in' | 'out'> = Pick<StockDoc, 'warehouse_id' | 'source' | 'partner' | 'lines'> & { why: keyof (typeof WHY)[W] }

/** A document whose goods wait until `move`. */
export function plan<W extends 'in' | 'out'>(entry: Entry, way: W, { why, ...draft }: Draft<W>): StockDoc {
  const stock_id = nextId(entry.world)
  const intype = (WHY[way] as Record<string, number>)[why as string]
  const doc: StockDoc = { stock_id, stock_sn: numberOf(way, entry, stock_id), way, intype, status: 0, buyer_id: entry.staff.manage_id, created: entry.now, add_time: '', ...draft }
  entry.shop.stockDocs.push(doc)
  return doc
}

export function move(entry: Entry, doc: StockDoc): void {
  const by = doc.way === 'in' ? 1 : -1
  for (const line of doc.lines) {
    const row = stockIn(entry, doc.warehouse_id, line.item_sku_id)
    const after = add(row.stock, multiply(line.total, by))
    if (doc.way === 'out' || isZero(line.price)) line.price = row.price
    // Goods that went out beyond stock have no cost to share.
    else row.price = compare(row.stock, 0) <= 0 ? line.price! : roundMoney(divide(add(multiply(row.price, row.stock), multiply(line.price, line.total)), after))
    row.stock = after
    const batch = entry.shop.batches.find((other) => other.inventory_batch_id === line.inventory_batch_id)
    if (batch) batch.stock = add(batch.stock, multiply(line.total, by))
  }
  Object.assign(doc, { status: 1, add_time: entry.now })
}

/** Goods move at once, in one document for each warehouse. */
export function moveNow<W extends 'in' | 'out'>(entry: Entry, way: W, lines: (StockLine & { warehouse_id: number })[], draft: Omit<Draft<W>, 'lines' | 'warehouse_id'>): void {
  for (const [warehouse_id, rows] of groupBy(lines, (line) => line.warehouse_id)) {
    move(entry, plan(entry, way, { ...draft, warehouse_id, lines: rows } as Draft<W>))
  }
}

/** What is set aside for a document from now on; nothing frees it all. */
export function hold(entry: Pick<Entry, 'world' | 'shop'>, doc: Ref, lines: Omit<Hold, 'doc'>[] = []): void {
  const { shop } = entry
  const change = ({ warehouse_id, item_sku_id, total }: Omit<Hold, 'doc'>, by: number) => {
    const row = stockIn(entry, warehouse_id, item_sku_id)
    row.locked = add(row.locked, multiply(total, by))
  }
  for (const row of shop.holds) if (isSame(row.doc, doc)) change(row, -1)
  lines.forEach((line) => change(line, 1))
  shop.holds = [...shop.holds.filter((row) => !isSame(row.doc, doc)), ...lines.map((line) => ({ doc, ...line }))]
}

/** What happened to one specification: the newest first. */
export const movesOf = ({ stockDocs }: Shop, item_sku_id: number) =>
  stockDocs.filter((doc) => doc.status === 1).flatMap(({ lines, ...doc }) => lines.filter((line) => line.item_sku_id === item_sku_id).map((line) => ({ ...doc, ...line }))).reverse()

/** Takes a movement back: the goods return to the warehouse and the batch that they left, or leave where they came. */
export function undo(entry: Entry, { way, warehouse_id, source, partner, lines }: StockDoc): void {
  const draft = { warehouse_id, source, partner, lines: lines.map((line) => ({ ...line })) }
  move(entry, way === 'out' ? plan(entry, 'in', { ...draft, why: 'undone' }) : plan(entry, 'out', { ...draft, why: 'other' }))
}

/** Lists what a warehouse is short of, unless the shop lets goods go out beyond its stock. */
export function needStock(entry: Entry, warehouse_id: number, lines: StockLine[]): void {
  const { shop } = entry
  if (shop.info.exceed_inventory_stockout === 1) return
  const short = [...groupBy(lines, (line) => line.item_sku_id)].flatMap(([item_sku_id, rows]) => {
    const { stock } = stockIn(entry, warehouse_id, item_sku_id)
    if (compare(stock, sum(rows, (row) => row.total)) >= 0) return []
    const goods = shop.goods.find((row) => row.sku.some((sku) => sku.item_sku_id === item_sku_id))!
    const sku = goods.sku.find((row) => row.item_sku_id === item_sku_id)!
    return [{ item_title: goods.title, item_sku: sku.mulspec1_value ?? '', item_sku_sn: sku.sku_sn, error_msg: `库存不足，仅剩${Number(stock)}` }]
  })
  if (short.length) throw new Refusal(short)
}
