import { compare, multiply, quantity, subtract } from '@/common/money'
import * as transferApi from '@/features/stock/transfer.api'
import { TransferStatus, type Transfer } from '@/features/stock/transfer.api'
import { goodsOf, unitsIn } from '../goods/records'
import { log, needStatus, type ActionContext } from '../ledger/documents'
import { arrivingLines, enteredLines, move, moveNow, plan, stockDoc, undoMove, type EnteredLine } from '../ledger/stock'
import { staffName, warehouseName } from '../names'
import { by, filterRows, search, since } from '../filters'
import { documentHandlers } from '../tableHandlers'
import { createRoutes, done, page, Refusal, withRight, type Handlers, type ServerRoute } from '../handlers'
import { canHandleWarehouse } from '../staff/scopes'
import { nextId, type Shop } from '../world'
import { byDate, lineRow } from './documents'
import type { StoredTransfer } from './tables'

const transfers = documentHandlers('transfer', { open: 1 })
const { find, refOf } = transfers

const rowOf = (shop: Shop, { lines: _lines, ...row }: StoredTransfer): Transfer => ({
  ...row,
  out_warehouse_name: warehouseName(shop, row.out_warehouse_id),
  in_warehouse_name: warehouseName(shop, row.in_warehouse_id),
  buyer_name: staffName(shop, row.buyer_id),
})

const linesOf = ({ world, shop }: Pick<ActionContext, 'world' | 'shop'>, sent: (EnteredLine & { transfer_item_id?: number })[]) =>
  enteredLines(shop, sent).map((line, index) => ({ ...line, transfer_item_id: sent[index].transfer_item_id ?? nextId(world) }))

/** The seed calls these handlers, too, so that its transfers go through the same steps as in the app. */
export const transferHandlers: Handlers<typeof transferApi> = {
  transferList(query, { shop }) {
    const until = (day: 'add_time' | 'in_stock_time') => (row: Transfer, end: string) => row[day].slice(0, 10) <= end.slice(0, 10)
    const found = filterRows(
      shop.transfers.toSorted(byDate).map((row) => rowOf(shop, row)),
      query,
      {
        transfer_sn: search('transfer_sn'),
        status: (row, status) => row.status === Number(status),
        out_warehouse_id: by('out_warehouse_id'),
        in_warehouse_id: by('in_warehouse_id'),
        buyer_id: by('buyer_id'),
        out_start_time: since('add_time'),
        out_end_time: until('add_time'),
        in_start_time: since('in_stock_time'),
        in_end_time: until('in_stock_time'),
      },
    )
    return page(found.reverse(), query).list
  },
  transferInfo(query, call) {
    const { shop } = call
    const transfer = find(shop, query)
    const { out_warehouse_id, lines } = transfer
    return {
      transfer: rowOf(shop, transfer),
      transfer_item: lines.map(({ arrived, transfer_item_id, ...line }) => {
        const row = lineRow(shop, out_warehouse_id, line)
        return {
          ...row,
          // Staff who may not handle the sending warehouse don't see its stock.
          stock: canHandleWarehouse(call, out_warehouse_id) ? row.stock : undefined,
          transfer_item_id,
          ...(arrived !== undefined && { in_stock_total: arrived, diff_total: subtract(row.total, arrived) }),
        }
      }),
      transfer_log: transfers.logs(shop, transfer).map(({ true_name: manage_name, ...row }) => ({ ...row, manage_name })),
    }
  },
  addTransfer({ basic, image, item_info }, call) {
    const { shop } = call
    const [out_warehouse_id, in_warehouse_id] = [basic.out_warehouse_id, basic.in_warehouse_id].map(Number)
    if (!warehouseName(shop, out_warehouse_id) || !warehouseName(shop, in_warehouse_id)) throw new Refusal('请选择仓库')
    if (out_warehouse_id === in_warehouse_id) throw new Refusal('调出仓库和调入仓库不能相同')
    const notMoved = { add_time: '', out_stock_sn: '', in_stock_time: '', in_stock_sn: '' }
    transfers.add(
      call,
      {
        ...notMoved,
        out_warehouse_id,
        in_warehouse_id,
        buyer_id: Number(basic.buyer_id),
        remark: basic.remark,
        lines: linesOf(call, item_info),
      },
      image,
    )
    return done('新增成功')
  },
  editTransfer({ transfer_sn, item_info }, call) {
    transfers.change(call, { transfer_sn }, { lines: linesOf(call, item_info) }, '修改调拨商品')
    return done('修改成功')
  },
  editTransferRemark({ transfer_id, remark }, { shop }) {
    const transfer = find(shop, { transfer_id })
    needStatus(transfer, TransferStatus.waiting, TransferStatus.underWay)
    transfer.remark = remark.slice(0, 200)
    return done('修改成功')
  },
  cancelTransfer(query, call) {
    transfers.change(call, query, { status: TransferStatus.refused }, '拒绝调拨')
    return done('操作成功')
  },
  transferOutStock(query, call) {
    const transfer = find(call.shop, query)
    needStatus(transfer, TransferStatus.waiting)
    const lines = transfer.lines.map(({ transfer_item_id: _id, arrived: _arrived, ...line }) => ({
      ...line,
      warehouse_id: transfer.out_warehouse_id,
    }))
    const [{ stock_sn, add_time }] = moveNow(call, 'out', lines, {
      reason: 'transfer',
      source: refOf(transfer),
      buyer_id: transfer.buyer_id,
    })
    Object.assign(transfer, { status: 2, out_stock_sn: stock_sn, add_time })
    log(call, refOf(transfer), '调拨出库')
    return done('出库成功')
  },
  transferInvalid(query, call) {
    const transfer = find(call.shop, query)
    needStatus(transfer, TransferStatus.underWay)
    undoMove(call, stockDoc(call.shop, transfer.out_stock_sn)!)
    transfer.status = TransferStatus.voided
    log(call, refOf(transfer), '作废调拨单，商品退回原仓库')
    return done('操作成功')
  },
  transferInStock({ transfer_sn, item_list }, call) {
    const { shop } = call
    const transfer = find(shop, { transfer_sn })
    needStatus(transfer, TransferStatus.underWay)
    const arrived = transfer.lines.map(({ transfer_item_id }) => item_list.find((row) => row.transfer_item_id === transfer_item_id)?.total)
    if (!arrived.every((total) => total !== undefined && compare(total, 0) >= 0)) throw new Refusal('请填写每个商品的入库数量')
    const left = stockDoc(shop, transfer.out_stock_sn)!
    const lines = left.lines.flatMap((line, index) => {
      const units = unitsIn(goodsOf(shop, line.item_sku_id)!, line.entered?.type_unit ?? 1)
      return arrivingLines(shop, line, multiply(quantity(arrived[index]), units))
    })
    const doc = plan(call, 'in', {
      reason: 'transfer',
      warehouse_id: transfer.in_warehouse_id,
      source: refOf(transfer),
      buyer_id: transfer.buyer_id,
      lines,
    })
    move(call, doc)
    transfer.lines.forEach((line, index) => (line.arrived = quantity(arrived[index])))
    Object.assign(transfer, { status: 3, in_stock_sn: doc.stock_sn, in_stock_time: doc.add_time })
    log(call, refOf(transfer), '调拨入库')
    return done('入库成功')
  },
  transferVoucherList: transfers.vouchers,
  addTransferVoucher: transfers.addVoucher,
}
export const transferRoutes: ServerRoute[] = createRoutes(transferApi, withRight('stock_allot', transferHandlers))
