import { compare, isZero, multiply } from '@/common/money'
import { baseUnits } from '@/common/units'
import { manageDocuments } from '@/features/document/manageDocuments'
import type { EnteredKind } from '@/features/document/kind'
import { blankHead, type StockHead } from './stockIn'
import { atCost, offerOf, sentLine } from './stockLine'
import { goodsInStock } from './stockOut'
import { addTransfer, type TransferLine } from './transfer.api'
import { storedTransfer } from './stored'

/** `warehouse_id` is the warehouse that the goods leave. */
interface TransferHead extends StockHead {
  in_warehouse_id: number | ''
  in_warehouse_name: string
}

export const sentTransferLine = (line: TransferLine) => ({ ...sentLine(line), transfer_item_id: line.transfer_item_id })

/** Returns an error message for the first line with more than the available stock. `undefined`: there is enough. */
export function shortLine(lines: TransferLine[]): string | undefined {
  const short = lines.find((line) => line.stock !== undefined && compare(line.stock, multiply(line.total, baseUnits(line))) < 0)
  return (
    short && `商品:${short.item_title} 规格:${short.sku_name} ${short.stock_batch_sn ? `批次号: ${short.stock_batch_sn}` : ''} 库存不足`
  )
}

const transfer: EnteredKind<TransferHead, TransferLine> = {
  ...storedTransfer,
  entry: {
    route: 'pages/stock/stock-allot/stock-allot-add/index',
    right: 'stock_allot',
    blank: () => ({ ...blankHead(), in_warehouse_id: '', in_warehouse_name: '' }),
    goods: goodsInStock,
    offers: (goods) => [offerOf(goods)],
    lines: atCost,
    edits: { unit: true, batch: 'held', isOutgoing: true },
    problem({ warehouse_id, in_warehouse_id, buyer_id }, lines) {
      if (!warehouse_id) return '请选择出库仓库！'
      if (!in_warehouse_id) return '请选择入库仓库！'
      if (!buyer_id) return '请选择经办人！'
      if (!lines.length) return '请选择商品！'
      const empty = lines.find((line) => isZero(line.total))
      if (empty) return `商品 (${empty.item_title}) 数量不能为空`
    },
    send: ({ warehouse_id: out_warehouse_id, in_warehouse_id, buyer_id, buyer_name, remark, image }, lines) =>
      addTransfer({
        basic: { remark, buyer_id, buyer_name, out_warehouse_id, in_warehouse_id },
        image,
        item_info: lines.map(sentTransferLine),
      }),
  },
}

export const transfers = manageDocuments(transfer)
