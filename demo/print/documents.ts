import { sum, yuan, type Money } from '@/common/money'
import * as returnPrintApi from '@/features/chargeback/print.api'
import type { PrintLine } from '@/features/print/record'
import * as stockPrintApi from '@/features/stock/print.api'
import type { StockLine } from '@/features/stock/stockLine'
import { findReturn, returnRef } from '../chargeback/returns'
import { leftOf, lineRows, record, refunded } from '../chargeback/routes'
import { stockDoc } from '../ledger/stock'
import { log } from '../ledger/documents'
import { warehouseName } from '../names'
import { Answer, createRoutes, done, withRight, type Call, type Handlers, type ServerRoute } from '../handlers'
import { PUTIN, PUTOUT, SALES } from '../session/rights'
import { stockDocuments } from '../stock/documents'
import { replenishHandlers } from '../stock/replenishments'
import { transferHandlers } from '../stock/transfers'
import { soldLines } from './orders'
import { checkCloudPrinters } from './printers'
import { printedAddress, customerHead, headOf, printLine } from './records'

const given = async <D>(reply: Answer<D> | D | Promise<Answer<D> | D>): Promise<D> => {
  const answer = await reply
  return answer instanceof Answer ? answer.data : answer
}

const totalOf = (lines: { total_fee?: Money }[]) => sum(lines, (line) => line.total_fee)
const goodsLines = (call: Call, lines: StockLine[]): PrintLine[] => lines.map((line) => printLine(call.shop, line, line.stock_total))

/** Returns what is printed for goods that came in or went out. */
function stockPrint(way: 'in' | 'out', stock_sn: string, call: Call) {
  const { stock, stock_item } = stockDocuments(way).info({ stock_sn }, call)
  const { partner, source, stock_id } = stockDoc(call.shop, stock_sn)!
  const order = source?.kind === 'order' && call.shop.orders.find((row) => row.order_id === source.id)
  const shipment = call.shop.shipments.find((row) => row.stock_id === stock_id)
  // Customers get this sheet, so it shows what they pay and not what the goods cost the shop.
  const lines = order && shipment ? soldLines(call.shop, order, shipment) : goodsLines(call, stock_item)
  const total_fee = totalOf(lines)
  return {
    stock: {
      ...(partner?.kind === 'customer' && customerHead(call, order || { wholesaler_id: partner.id })),
      ...headOf(call, '', total_fee),
      ...stock,
      ...(order && { user_name: order.receiver_name, user_mobile: order.receiver_mobile, user_address: printedAddress(order) }),
      total_fee: yuan(total_fee),
    },
    stock_item: lines,
  }
}

const TRANSFER = { 1: '待出库', 2: '待入库', 3: '已完成', [-1]: '已取消', [-2]: '已作废' }

const { printPutoutStorageInfo, transferPrintInfo, replenishPrintInfo, ...putin }: Handlers<typeof stockPrintApi> = {
  stockPrintInfo: ({ stock_sn }, call) => stockPrint('in', stock_sn, call),
  batchStockPrintInfo: ({ stock_sn }, call) => stock_sn.map((sn) => stockPrint('in', sn, call)),
  printPutoutStorageInfo: ({ stock_sn }, call) => stockPrint('out', stock_sn, call),
  async transferPrintInfo(query, call) {
    const { transfer, transfer_item } = await given(transferHandlers.transferInfo(query, call))
    return {
      transfer: { ...headOf(call, '', totalOf(transfer_item)), ...transfer, status_name: TRANSFER[transfer.status] },
      transfer_item: goodsLines(call, transfer_item),
    }
  },
  async replenishPrintInfo({ replen_sn }, call) {
    const { replenish, replenish_item } = await given(replenishHandlers.replenishInfo({ type: 'detail', replen_sn }, call))
    const total_fee = totalOf(replenish_item)
    return {
      replenish: {
        ...headOf(call, '', total_fee),
        ...replenish,
        true_name: replenish.buyer_name,
        total_fee: yuan(total_fee),
        other_price: '0.00',
      },
      replenish_item: goodsLines(call, replenish_item),
    }
  },
}

export function printedReturn(call: Call, return_order_id: number) {
  const found = findReturn(call.shop, return_order_id)
  const row = record(call.shop, found)
  const arrived = call.shop.stockDocs.find(
    ({ source, way }) => way === 'in' && source?.kind === 'return' && source.id === row.return_order_id,
  )
  return {
    ...headOf(call, '退货单', row.total_fee),
    ...row,
    ...customerHead(call, found),
    return_money: row.total_fee,
    total_payed: refunded(call.shop, found),
    unpaid_money: leftOf(call.shop, found),
    item_total: sum(found.lines, (line) => line.entered!.total),
    salesman_name: row.manage_name,
    warehouse_name: warehouseName(call.shop, arrived?.warehouse_id),
    item_info: lineRows(call.shop, found).map((line) => printLine(call.shop, { ...line, item_sku_id: Number(line.item_sku_id) })),
  }
}

const returns: Handlers<typeof returnPrintApi> = {
  returnOrderPrintInfo: ({ return_order_id }, call) => printedReturn(call, return_order_id),
  returnOrderCloudPrint({ return_order_id, printer_id }, call) {
    checkCloudPrinters(call.shop, 'returnOrder', printer_id)
    log(call, returnRef(findReturn(call.shop, return_order_id)), '打印退货单')
    return done('打印任务已发送')
  },
  addReturnPrintLog({ return_order_id }, call) {
    log(call, returnRef(findReturn(call.shop, return_order_id)), '打印退货单')
    return done('操作成功')
  },
}

export const stockPrintRoutes: ServerRoute[] = createRoutes(stockPrintApi, {
  ...withRight(PUTIN, putin),
  ...withRight(PUTOUT, { printPutoutStorageInfo }),
  ...withRight('stock_allot', { transferPrintInfo }),
  ...withRight('stock_replenish', { replenishPrintInfo }),
})

export const returnPrintRoutes: ServerRoute[] = createRoutes(returnPrintApi, withRight(SALES, returns))
