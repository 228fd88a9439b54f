import { divide, multiply, roundMoney } from '@/common/money'
import { AUXILIARY_UNIT } from '@/common/units'
import { StockStatus, type PutinForm, type StockListQuery } from '@/features/stock/putin.api'
import type { PutoutRecord, GoodsReceiver } from '@/features/stock/putout.api'
import { REASONS, reasonsFor, type MoveReason, type StockWay } from '@/features/stock/reasons'
import type { StockLine } from '@/features/stock/stockLine'
import { goodsOf, unitsIn } from '../goods/records'
import { attachVoucher, needStatus, snOf } from '../ledger/documents'
import { cancel, enteredLines, move, plan, setLines, type EnteredLine, type StockDoc, type StockDocLine } from '../ledger/stock'
import { customerById, staffName, supplierName, warehouseName } from '../names'
import { by, filterRows, search, since, until } from '../filters'
import { documentHandlers } from '../tableHandlers'
import { barePage, done, Refusal, type Call } from '../handlers'
import type { Shop } from '../world'
import { stockDetails } from './inventory'

const STATUS = { in: { [-1]: '已取消', 0: '待入库', 1: '已入库' }, out: { [-1]: '已取消', 0: '待审核', 1: '已审核' } }

/** A goods-in or goods-out document as its list and its page show it. */
function stockRecord(shop: Shop, doc: StockDoc): PutoutRecord {
  const { stock_id, stock_sn, way, status, intype, warehouse_id, buyer_id, created, add_time, partner, source, remark, receiver } = doc
  return {
    stock_id,
    stock_sn,
    status,
    intype,
    warehouse_id,
    buyer_id,
    created,
    add_time,
    status_name: STATUS[way][status],
    intype_name: reasonsFor(way).find((reason) => reason.intype === intype)!.name,
    warehouse_name: warehouseName(shop, warehouse_id),
    buyer_name: staffName(shop, buyer_id),
    supplier_name: partner?.kind === 'supplier' ? supplierName(shop, partner.id) : '',
    wholesaler_name: partner?.kind === 'customer' ? (customerById(shop, partner.id)?.name ?? '') : '',
    other_sn: (source && snOf(shop, source)) ?? '',
    remark: remark ?? '',
    user_name: receiver?.user_name ?? '',
    user_mobile: receiver?.user_mobile ?? '',
    user_address: receiver?.user_address ?? '',
  }
}

/** Returns a line of the ledger as screens show it: in the unit that it was entered in, with the details of its goods. */
export function lineRow(
  shop: Shop,
  warehouse_id: number,
  line: Omit<StockDocLine, 'stock_item_id'> & { stock_item_id?: number },
): StockLine {
  const { item_sku_id, stock_item_id, entered, total, price: cost, batches = [] } = line
  const { type_unit = 1 } = entered ?? {}
  const size = unitsIn(goodsOf(shop, item_sku_id)!, type_unit)
  const details = stockDetails(shop, { item_sku_id, warehouse_id })
  const unit = details.unit_info.find((other) => other.type_unit === type_unit)
  const price = entered?.price ?? roundMoney(multiply(cost ?? details.cost_price, size))
  // If all goods of the line are from a single batch, show this one, even if nobody chose it.
  const batch = batches.length === 1 ? shop.batches.find((other) => other.inventory_batch_id === batches[0].inventory_batch_id)! : line
  const { inventory_batch_id, stock_batch_sn = '', production_time = '', maturity_time = '' } = batch
  return {
    ...details,
    ...(unit && { unit_id: unit.unit_id, unit_name: unit.name }),
    stock_item_id,
    type_unit,
    total: entered?.total ?? total,
    stock_total: type_unit === AUXILIARY_UNIT ? (entered?.total ?? total) : total,
    price,
    inventory_batch_id,
    stock_batch_sn,
    production_time,
    maturity_time,
    total_fee: entered?.total_fee ?? roundMoney(multiply(price, divide(total, size))),
    item_cover: details.item_cover.join(),
  }
}

/** Sorts documents by date, oldest first. The tables may have another order, because the seed adds older documents later. */
export const byDate = (a: { created: string }, b: { created: string }) => (a.created < b.created ? -1 : Number(a.created > b.created))

type Form = {
  basic: Omit<PutinForm, 'intype'> & { intype: number | string } & Partial<GoodsReceiver>
  image: string[]
  item_info: EnteredLine[]
}

/** The endpoints that goods-in and goods-out have in common. */
export function stockDocuments(way: StockWay) {
  const word = way === 'in' ? '入库' : '出库'
  const docs = documentHandlers(way, { open: 0, isOf: (doc) => doc.way === way })
  const { find } = docs

  return {
    list(query: StockListQuery, { shop }: Call) {
      const rows = shop.stockDocs
        .filter((doc) => doc.way === way)
        .map((doc) => ({ ...stockRecord(shop, doc), doc }))
        .sort(byDate)
      const day = query.time_type === 1 ? 'add_time' : 'created'
      const found = filterRows(rows, query, {
        time_type: () => true,
        start_time: since(day),
        end_time: until(day),
        order_sn: (row, text) =>
          search('stock_sn', 'other_sn')(row, text) ||
          row.doc.lines.some((line) => goodsOf(shop, line.item_sku_id)?.title.includes(text.trim())),
        status: (row, status) => row.status === Number(status),
        intype: (row, kind) => row.intype === Number(kind),
        warehouse_id: by('warehouse_id'),
        buyer_id: by('buyer_id'),
        supplier_id: (row, id) => !Number(id) || (row.doc.partner?.kind === 'supplier' && row.doc.partner.id === Number(id)),
        wholesaler_id: (row, id) => !Number(id) || (row.doc.partner?.kind === 'customer' && row.doc.partner.id === Number(id)),
      }).reverse()
      return barePage(found, query, ({ doc: _doc, ...row }) => row)
    },
    info(query: { stock_sn: string }, { shop }: Call) {
      const doc = find(shop, query)
      return { stock: stockRecord(shop, doc), stock_item: doc.lines.map((line) => lineRow(shop, doc.warehouse_id, line)) }
    },
    add({ basic, image, item_info }: Form, call: Call) {
      const { supplier_id, intype, buyer_id, remark, user_name = '', user_mobile = '', user_address = '' } = basic
      const warehouse_id = Number(basic.warehouse_id)
      if (!call.shop.warehouses.some((row) => row.warehouse_id === warehouse_id && !row.is_disable)) throw new Refusal(`请选择${word}仓库`)
      const chosen = Object.entries<MoveReason>(REASONS[way]).find(([, row]) => row.byHand && String(row.intype) === String(intype))
      if (!chosen) throw new Refusal(`请选择${word}类型`)
      const partner = supplier_id ? ({ kind: 'supplier', id: Number(supplier_id) } as const) : undefined
      const receiver = { user_name, user_mobile, user_address }
      const { stock_id } = plan(call, way, {
        reason: chosen[0] as 'other',
        warehouse_id,
        buyer_id: Number(buyer_id),
        partner,
        receiver,
        remark,
        lines: enteredLines(call.shop, item_info),
      })
      if (image.length) attachVoucher(call, { kind: way, id: stock_id }, '', image)
      return done('新增成功')
    },
    edit({ stock_sn, item_info }: { stock_sn: string; item_info: EnteredLine[] }, call: Call) {
      setLines(call, find(call.shop, { stock_sn }), enteredLines(call.shop, item_info))
      return done('修改成功')
    },
    editRemark({ stock_id, remark }: { stock_id: number; remark: string }, { shop }: Call) {
      const doc = find(shop, { stock_id })
      needStatus(doc, StockStatus.waiting)
      doc.remark = String(remark).slice(0, 200)
      return done('修改成功')
    },
    examine(query: { stock_sn: string }, call: Call) {
      move(call, find(call.shop, query))
      return done(`${word}成功`)
    },
    cancel(query: { stock_sn: string }, { shop }: Call) {
      cancel(find(shop, query))
      return done('取消成功')
    },
    remove: docs.remove,
    vouchers: { list: docs.vouchers, add: docs.addVoucher },
  }
}
