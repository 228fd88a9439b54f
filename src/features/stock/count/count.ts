import { lineArithmetic } from '@/common/lineArithmetic'
import { compare, plain, quantity, subtract, sum, type Quantity } from '@/common/money'
import { manageDocuments } from '@/features/document/manageDocuments'
import type { OpenDocument } from '@/features/document/openDocuments'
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
  /** Numbers of the counts that were already approved when this one started, joined by commas. */
  reviewed?: string
}

/** Counted goods, or one batch of them in shops that use batches. `stock` is the recorded stock at the time of counting. */
export interface CountLine extends DocumentLine {
  inventory_id?: number
  item_id: number
  item_sku_id: number
  warehouse_id: number
  stock: Quantity
}

/** Creates a line in the unit that the stock is kept in. Goods can't be counted in other units. */
const lineOf = ({ unit_info: _units, ...goods }: Inventory): CountLine => ({ ...goods, price: undefined, total: quantity(0) })

/** A batch, or the goods that came in without one. */
export type Counted = BatchFields & Pick<CountLine, 'stock'>

type Place = Pick<CountLine, 'inventory_id' | 'item_id' | 'item_sku_id' | 'warehouse_id' | 'stock'>

/** Returns a warehouse's batches of a specification. Without a limit, some servers return only the first ten. */
const loadBatches = async ({ item_id, item_sku_id, warehouse_id }: Place, request?: RequestOptions) =>
  (await getBatchItemList({ item_id, item_sku_id, warehouse_id, limit: 9999 }, request)).data

/** Returns a warehouse's batches of a specification, and as the last entry its stock without a batch. */
export async function batchesOf(place: Place, request?: RequestOptions): Promise<Counted[]> {
  const [batches, all] = await Promise.all([loadBatches(place, request), stockOf(place, request)])
  return [
    ...batches,
    {
      stock: subtract(
        all,
        sum(batches, (batch) => batch.stock),
      ),
    },
  ]
}

/** Returns the current stock in the given warehouse, or the last known stock if the server doesn't list it. */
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

/** Returns the recorded stock of a line at this moment. */
async function loadBookQuantity(line: CountLine, request?: RequestOptions): Promise<Quantity> {
  if (!line.inventory_id) return line.stock
  if (useUserStore().isShowBatch !== 1) return stockOf(line, request)
  const batches = await (line.inventory_batch_id ? loadBatches : batchesOf)(line, request)
  return quantity(batches.find((batch) => batch.inventory_batch_id === line.inventory_batch_id)?.stock)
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
    lines: lineArithmetic<CountLine>(),
    edits: { allowsZero: true },
    loadBookQuantity,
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

export const counts = manageDocuments(stockCount)

/** Number of parallel requests. A browser sends only six at a time, so the last of 200 would time out while waiting. */
const MAX_PARALLEL_REQUESTS = 18

async function loadForLines<T>(lines: CountLine[], load: (line: CountLine) => Promise<T>): Promise<T[]> {
  const results: T[] = []
  while (results.length < lines.length)
    results.push(...(await Promise.all(lines.slice(results.length, results.length + MAX_PARALLEL_REQUESTS).map((line) => load(line)))))
  return results
}

/** Returns counted lines with the recorded stock of another warehouse instead. It is 0 for goods that this warehouse has no record of. */
export const withWarehouseStock = (
  lines: CountLine[],
  { warehouse_id, name }: { warehouse_id: number; name: string },
): Promise<CountLine[]> =>
  loadForLines(lines, async (line) => {
    const { item_id, item_sku_id } = line
    const { list } = (await distributedInventory({ item_id, item_sku_id, warehouse_id })).data
    const { inventory_id, all_stock: stock = quantity(0) } = list.find((row) => row.warehouse_name === name) ?? {}
    return { ...line, warehouse_id, inventory_id, stock, awaitsBooks: undefined }
  })

/**
 * Compares lines that were counted without a network with the recorded stock. If that has changed meanwhile, asks the user
 * whether they counted before or after the change. Returns false if the user cancels.
 */
export async function compareWithRecordedStock(doc: OpenDocument<CountHead, CountLine>): Promise<boolean> {
  const countedOffline = doc.goods.filter((line) => line.awaitsBooks)
  if (!countedOffline.length) return true
  const recordedStock = await waitFor(loadForLines(countedOffline, loadBookQuantity))
  const isAfter =
    countedOffline.some((line, index) => compare(line.stock, recordedStock[index])) &&
    (await choose({
      message: '清点时网络已断开，期间有出入库，实盘数是出入库之前还是之后清点的？',
      cancelText: '之前',
      confirmText: '之后',
    }))
  if (isAfter === undefined) return false
  const compared = new Map(
    countedOffline.map((line, index) => [line, { ...line, awaitsBooks: undefined, stock: isAfter ? recordedStock[index] : line.stock }]),
  )
  doc.goods = doc.goods.map((line) => compared.get(line) ?? line)
  return true
}

/** Returns the difference between the counted and the recorded stock, as it is shown. */
export function difference(total: Quantity, book: Quantity): { label: string; text: string; tone: string } {
  const order = compare(total, book)
  if (!order) return { label: '盘平:', text: '0', tone: 'text-ink' }
  return order > 0
    ? { label: '盘盈:', text: plain(subtract(total, book)), tone: 'text-brand' }
    : { label: '盘亏:', text: plain(subtract(book, total)), tone: 'text-money' }
}
