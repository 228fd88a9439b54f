import { manageDocuments } from '@/features/document/manageDocuments'
import type { EnteredKind } from '@/features/document/kind'
import { addStockOut, type GoodsReceiver } from './putout.api'
import { inventoryList } from './stock.api'
import { blankHead, type StockHead } from './stockIn'
import { atCost, offerOf, sentLine, type StockLine } from './stockLine'
import { storedPutout } from './stored'

interface PutoutHead extends StockHead, GoodsReceiver {
  intype: string
  intype_name: string
}

/**
 * Returns the goods list for documents that take goods out of a warehouse: what it has in stock. A string is a message for the
 * user: a warehouse has to be chosen first.
 */
export const goodsInStock = ({ warehouse_id }: StockHead) =>
  warehouse_id ? { list: inventoryList, query: { warehouse_id, stock: 1 } } : '请选择仓库'

const stockOut: EnteredKind<PutoutHead, StockLine> = {
  ...storedPutout,
  entry: {
    route: 'pages/stock/stock-putout/putout-add/index',
    right: 'add_putoutstorage',
    hasDraftsPage: true,
    blank: () => ({ ...blankHead(), intype: '', intype_name: '', user_name: '', user_mobile: '', user_address: '' }),
    goods: goodsInStock,
    offers: (goods) => [offerOf(goods)],
    lines: atCost,
    edits: { unit: true, batch: 'any', isOutgoing: true },
    problem({ warehouse_id, buyer_id, intype }, lines) {
      if (!warehouse_id) return '请选择出库仓库！'
      if (!buyer_id) return '请选择经办人!'
      if (!intype) return '请选择出库类型!'
      if (!lines.length) return '请选择商品!'
    },
    send({ image, ...head }, lines) {
      const { user_name, user_mobile, user_address } = head
      // The receiver is sent twice, because the server may read these fields or those that orders use.
      const receiver = { receiver_name: user_name, receiver_mobile: user_mobile, receiver_address: user_address }
      return addStockOut({ basic: { ...head, ...receiver, supplier_id: '' }, image, item_info: lines.map(sentLine) })
    },
  },
}

export const putout = manageDocuments(stockOut)
