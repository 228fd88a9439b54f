import { documentLines } from '@/common/lines'
import { compare, plain, quantity, subtract, sum, type Quantity } from '@/common/money'
import { documentEntries } from '@/features/document/entries'
import type { Copy } from '@/features/document/copies'
import type { EnteredKind } from '@/features/document/kind'
import type { BatchFields, DocumentLine } from '@/features/document/lines/line'
import { useUserStore } from '@/features/session/user.store'
import { choose } from '@/kit/dialog'
import type { RequestOptions } from '@/kit/request'
import { waitFor } from '@/kit/toast'
import { addCheckInventoryInfo, getBatchItemList, distributedInventory, inventoryList, type Inventory } from '../stock.api'
import { storedCount } from '../stored'

export interface CountHead {
  warehouse_id: number | ''
  warehouse_name: string
  /** The counts that were reviewed when this one began, by their numbers. */
  reviewed?: string
}

/** Counted goods, or in shops that keep batches, one batch of them. `stock` is what the books said at that moment. */
export interface CountLine extends DocumentLine {
  inventory_id?: number
  item_id: number
  item_sku_id: number
  warehouse_id: number
  stock: Quantity
}

/** Counts go by the unit that the stock is kept in. */
const lineOf = ({ unit_info: _units, ...goods }: Inventory): CountLine => ({ ...goods, price: undefined, total: quantity(0) })

/** A batch, or the goods that came in without one. */
export type Counted = BatchFields & Pick<CountLine, 'stock'>

type Place = Pick<CountLine, 'inventory_id' | 'item_id' | 'item_sku_id' | 'warehouse_id' | 'stock'>

/** The batches that a warehouse has of a specification, and what lies there without one. */
export async function batchesOf(place: Place, request?: RequestOptions): Promise<Counted[]> {
  const { item_id, item_sku_id, warehouse_id } = place
  const [{ data }, all] = await Promise.all([getBatchItemList({ item_id, item_sku_id, warehouse_id }, request), stockOf(place, request)])
  return [
    ...data,
    {
      stock: subtract(
        all,
        sum(data, (batch) => batch.stock),
      ),
    },
  ]
}

/** What lies in its warehouse by now. */
async function stockOf({ inventory_id, item_id, item_sku_id, warehouse_id, stock }: Place, request?: RequestOptions): Promise<Quantity> {
  const { list } = (await distributedInventory({ item_id, item_sku_id, warehouse_id }, request)).data
  return list.find((row) => row.inventory_id === inventory_id)?.all_stock ?? stock
}

export const batchLine = (
  goods: Inventory,
  { inventory_batch_id, stock_batch_sn, production_time, maturity_time, shelf_life, stock }: Counted,
): CountLine => ({
  ...lineOf(goods),
  inventory_batch_id,
  stock_batch_sn,
  production_time,
  maturity_time,
  shelf_life,
  stock,
})

/** What the books say of a line at this moment. */
async function book(line: CountLine, request?: RequestOptions): Promise<Quantity> {
  if (!line.inventory_id) return line.stock
  if (useUserStore().isShowBatch !== 1) return stockOf(line, request)
  const { item_id, item_sku_id, warehouse_id, inventory_batch_id } = line
  const batches = inventory_batch_id
    ? (await getBatchItemList({ item_id, item_sku_id, warehouse_id }, request)).data
    : await batchesOf(line, request)
  return quantity(batches.find((batch) => batch.inventory_batch_id === inventory_batch_id)?.stock)
}

const stockCount: EnteredKind<CountHead, CountLine> = {
  ...storedCount,
  entry: {
    route: 'pages/stock/stock-check/check-add/index',
    right: 'stock_check',
    blank: () => ({ warehouse_id: '', warehouse_name: '' }),
    goods: ({ warehouse_id, warehouse_name }) =>
      warehouse_name ? { list: inventoryList, query: { warehouse_id, type: 1 } } : '请选择仓库',
    offers: (goods) => [lineOf(goods)],
    keyOf: ({ item_sku_id, inventory_batch_id = '' }) => `${item_sku_id}/${inventory_batch_id}`,
    lines: documentLines<CountLine>(),
    edits: { zero: true },
    book,
    problem({ warehouse_name }, lines) {
      if (!warehouse_name) return '请选择仓库'
      if (!lines.length) return '请选择盘点商品'
    },
    send({ warehouse_id }, lines) {
      const batches = lines.map(({ inventory_batch_id, item_id, item_sku_id, stock, total }) => ({
        inventory_batch_id,
        item_id,
        item_sku_id,
        stock,
        total,
      }))
      return addCheckInventoryInfo({ warehouse_id, item_info: useUserStore().isShowBatch === 1 ? batches : lines })
    },
  },
}

export const counts = documentEntries(stockCount)

/** A browser sends six questions at a time: of 200, the last would run out of time while they wait. */
const AT_ONCE = 18

async function askedOf<T>(lines: CountLine[], ask: (line: CountLine) => Promise<T>): Promise<T[]> {
  const answers: T[] = []
  while (answers.length < lines.length)
    answers.push(...(await Promise.all(lines.slice(answers.length, answers.length + AT_ONCE).map((line) => ask(line)))))
  return answers
}

/** Counted goods, held against the books of another warehouse. What lies there may be missing from them. */
export const countedIn = (lines: CountLine[], { warehouse_id, name }: { warehouse_id: number; name: string }): Promise<CountLine[]> =>
  askedOf(lines, async (line) => {
    const { item_id, item_sku_id } = line
    const { list } = (await distributedInventory({ item_id, item_sku_id, warehouse_id })).data
    const { inventory_id, all_stock: stock = quantity(0) } = list.find((row) => row.warehouse_name === name) ?? {}
    return { ...line, warehouse_id, inventory_id, stock, awaitsBooks: undefined }
  })

/**
 * Lines that were counted without a network are held against the books now. Where goods have moved meanwhile, only the
 * user knows which figure he counted against. False when he doesn't say.
 */
export async function holdAgainstBooks(copy: Copy<CountHead, CountLine>): Promise<boolean> {
  const due = copy.goods.filter((line) => line.awaitsBooks)
  if (!due.length) return true
  const figures = await waitFor(askedOf(due, book))
  const isAfter =
    due.some((line, index) => compare(line.stock, figures[index])) &&
    (await choose({
      message: '清点时网络已断开，期间有出入库，实盘数是出入库之前还是之后清点的？',
      cancelText: '之前',
      confirmText: '之后',
    }))
  if (isAfter === undefined) return false
  const settled = new Map(
    due.map((line, index) => [line, { ...line, awaitsBooks: undefined, stock: isAfter ? figures[index] : line.stock }]),
  )
  copy.goods = copy.goods.map((line) => settled.get(line) ?? line)
  return true
}

/** What a count says of the books. */
export function difference(total: Quantity, book: Quantity): { label: string; text: string; tone: string } {
  const order = compare(total, book)
  if (!order) return { label: '盘平:', text: '0', tone: 'text-ink' }
  return order > 0
    ? { label: '盘盈:', text: plain(subtract(total, book)), tone: 'text-brand' }
    : { label: '盘亏:', text: plain(subtract(book, total)), tone: 'text-money' }
}
