import { manageDocuments } from '@/features/document/manageDocuments'
import type { OpenDocument } from '@/features/document/openDocuments'
import type { EnteredKind } from '@/features/document/kind'
import type { BatchFields } from '@/features/document/lines/line'
import { useUserStore } from '@/features/session/user.store'
import { addPutinStock, stockItemList } from './putin.api'
import { atCost, offerOf, sentLine, type StockLine } from './stockLine'
import { storedPutin } from './stored'

/** The fields that all stock documents have besides their lines. */
export interface StockHead {
  warehouse_id: number | ''
  warehouse_name: string
  buyer_id: number | ''
  buyer_name: string
  remark: string
  image: string[]
}

export function blankHead(): StockHead {
  const { manage_id = '', true_name = '' } = useUserStore().manageInfo.info ?? {}
  return { warehouse_id: '', warehouse_name: '', buyer_id: manage_id, buyer_name: true_name, remark: '', image: [] }
}

const NO_BATCH: BatchFields = {
  inventory_batch_id: undefined,
  stock_batch_sn: undefined,
  production_time: undefined,
  maturity_time: undefined,
}

/**
 * Changes the warehouse of a document. The stock and the batches in its lines belong to the old warehouse, so they are removed
 * and the stock is loaded again.
 */
export function changeWarehouse(
  doc: OpenDocument<any, StockLine>,
  { warehouse_id, name }: { warehouse_id: number | ''; name: string },
): void {
  if (warehouse_id !== doc.head.warehouse_id)
    doc.goods = doc.goods.map((line) => ({ ...line, stock: undefined, stock_safe: undefined, ...(line.inventory_batch_id && NO_BATCH) }))
  Object.assign(doc.head, { warehouse_id, warehouse_name: name })
  if (warehouse_id) void loadMissingStock(doc)
}

/** Number of parallel requests. A browser sends only six at a time, so 300 at once would block whatever the user does next. */
const MAX_PARALLEL_REQUESTS = 4

async function loadMissingStock(doc: OpenDocument<any, StockLine>): Promise<void> {
  const { warehouse_id } = doc.head
  const linesWithoutStock = doc.goods.filter((line) => line.stock === undefined)
  while (linesWithoutStock.length && !doc.isClosed && doc.head.warehouse_id === warehouse_id)
    await Promise.allSettled(linesWithoutStock.splice(0, MAX_PARALLEL_REQUESTS).map((line) => loadStock(doc, line)))
}

/** Loads the stock that the document's warehouse has of a line's goods. */
async function loadStock(doc: OpenDocument<any, StockLine>, { item_sku_id, sku_sn }: StockLine): Promise<void> {
  const { warehouse_id } = doc.head
  const { data } = await stockItemList({ warehouse_id, search: sku_sn, page: 1, limit: 100 }, { hideMsg: true })
  const found = data.list.find((row) => row.item_sku_id === item_sku_id)
  if (!found || doc.head.warehouse_id !== warehouse_id) return
  const { stock, stock_safe, transit_number } = found
  doc.goods = doc.goods.map((line) => (line.item_sku_id === item_sku_id ? { ...line, stock, stock_safe, transit_number } : line))
}

interface PutinHead extends StockHead {
  intype: number | ''
  supplier_id: number | ''
  supplier_name: string
}

const stockIn: EnteredKind<PutinHead, StockLine> = {
  ...storedPutin,
  entry: {
    route: 'pages/stock/stock-putin/putin-add/index',
    right: 'add_putinstorage',
    hasDraftsPage: true,
    blank: () => ({ ...blankHead(), intype: '', supplier_id: '', supplier_name: '' }),
    // Suppliers also deliver goods that nobody has linked to them.
    goods: ({ supplier_id, warehouse_id }) => ({
      list: stockItemList,
      query: { supplier_id, warehouse_id },
      allGoods: supplier_id ? { warehouse_id } : undefined,
    }),
    offers: (goods) => [offerOf(goods)],
    lines: atCost,
    edits: { price: true, unit: true, batch: 'any' },
    problem({ warehouse_id, buyer_id, intype }, lines) {
      if (!warehouse_id) return '请选择入库仓库!'
      if (!buyer_id) return '请选择经办人!'
      if (intype === '') return '请选择入库类型!'
      if (!lines.length) return '请选择商品!'
    },
    send: ({ supplier_id, warehouse_id, intype, buyer_id, remark, image }, lines) =>
      addPutinStock({ basic: { supplier_id, warehouse_id, intype, buyer_id, remark }, image, item_info: lines.map(sentLine) }),
  },
}

export const putin = manageDocuments(stockIn)
