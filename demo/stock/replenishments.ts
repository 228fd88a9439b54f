import { add, compare, subtract } from '@/common/money'
import * as replenishApi from '@/features/stock/replenish.api'
import type { Replenishment } from '@/features/stock/replenish.api'
import { goodsOf, matchesText } from '../goods/records'
import { log, logsOf, needStatus, numberOf, type Entry, type Ref } from '../ledger/entry'
import { enteredLines, plan } from '../ledger/stock'
import { by, filterRows, search } from '../rest'
import { Answer, done, page, Refusal, serve, withRight, type Handlers, type Route } from '../serve'
import { nextId, type Shop } from '../world'
import { attachEntered, byDate, lineRow, vouchers } from './documents'
import { staffName, supplierName, warehouseName } from './names'
import { stockFacts } from './inventory'
import type { StoredReplenishment } from './tables'

const STATUS = { [-1]: '已取消', 0: '未生成', 1: '已生成' }
const refOf = ({ replenish_id: id }: StoredReplenishment): Ref => ({ kind: 'replenish', id })

function find({ replenishments }: Shop, { replen_sn, replenish_id }: { replen_sn?: string; replenish_id?: number }): StoredReplenishment {
  const found = replenishments.find((row) => (replen_sn ? row.replen_sn === replen_sn : row.replenish_id === Number(replenish_id)))
  if (!found) throw new Refusal('补货单不存在或已删除')
  return found
}

const rowOf = (shop: Shop, { lines: _lines, image: _image, operator_id: _operator, isAutomatic, ...row }: StoredReplenishment): Replenishment => ({
  ...row,
  status_name: STATUS[row.status],
  type_name: isAutomatic ? '智能补货' : '手动新增',
  warehouse_name: warehouseName(shop, row.warehouse_id),
  buyer_name: staffName(shop, row.buyer_id),
  supplier_name: supplierName(shop, row.supplier_id),
})

function create(call: Entry, own: Pick<StoredReplenishment, 'warehouse_id' | 'buyer_id' | 'supplier_id' | 'remark' | 'image' | 'isAutomatic' | 'lines'>): void {
  const { world, shop, now, staff } = call
  const replenish_id = nextId(world)
  const made: StoredReplenishment = { ...own, replenish_id, replen_sn: numberOf('replenish', call, replenish_id), status: 0, operator_id: staff.manage_id, created: now, add_time: now }
  shop.replenishments.push(made)
  log(call, refOf(made), '新增补货单')
  attachEntered(call, refOf(made), own.image)
}

/** What a warehouse lacks to its safety levels. */
function missing(shop: Shop, warehouse_id: number) {
  return shop.stock.flatMap((row) => {
    if (row.warehouse_id !== warehouse_id) return []
    const { item_sku_id, stock, stock_safe, transit_number } = stockFacts(shop, row)
    const total = subtract(stock_safe, add(stock, transit_number))
    return compare(total, 0) > 0 ? { item_sku_id, total } : []
  })
}

const files = vouchers('replenish', 'replenish_id', (shop, replenish_id) => find(shop, { replenish_id }))

export const replenishHandlers: Handlers<typeof replenishApi> = {
  replenishLish(query, { shop }) {
    const found = filterRows(shop.replenishments.toSorted(byDate).map((row) => ({ ...rowOf(shop, row), stored: row })), query, {
      replen_sn: search('replen_sn'),
      start_time: (row, start) => row.add_time >= start,
      end_time: (row, end) => row.add_time <= end,
      warehouse_id: by('warehouse_id'),
      status: (row, status) => Number(status) === -2 || row.status === Number(status),
      supplier_id: by('supplier_id'),
      item_title: ({ stored }, text) => stored.lines.some((line) => matchesText(goodsOf(shop, line.item_sku_id)!, text)),
      buyer_id: by('buyer_id'),
      operator_id: ({ stored }, id) => !Number(id) || stored.operator_id === Number(id),
    })
    return new Answer(page(found.reverse(), query).list.map(({ stored: _stored, ...row }) => row), { count: found.length })
  },
  replenishInfo(query, { shop }) {
    const found = find(shop, query)
    return {
      replenish: rowOf(shop, found),
      replenish_item: found.lines.map((line) => lineRow(shop, found.warehouse_id, line)),
      replenish_log: logsOf(shop, refOf(found)).map(({ created, true_name, remark }) => ({ created, buyer_name: true_name, content: remark })),
    }
  },
  autoAddReplenish({ warehouse_id }, call) {
    const { shop, staff } = call
    if (!warehouseName(shop, warehouse_id)) throw new Refusal('请选择仓库')
    const lines = missing(shop, Number(warehouse_id))
    if (!lines.length) throw new Refusal('该仓库没有低于安全库存的商品')
    create(call, { warehouse_id: Number(warehouse_id), buyer_id: staff.manage_id, supplier_id: '', remark: '', image: [], isAutomatic: true, lines: enteredLines(shop, lines) })
    return done('生成成功')
  },
  addReplenish({ basic, image, item_info }, call) {
    const { warehouse_id, buyer_id, supplier_id, remark } = basic
    if (!warehouseName(call.shop, warehouse_id)) throw new Refusal('请选择仓库')
    if (!staffName(call.shop, buyer_id)) throw new Refusal('请选择经办人')
    create(call, { warehouse_id: Number(warehouse_id), buyer_id: Number(buyer_id), supplier_id, remark, image, isAutomatic: false, lines: enteredLines(call.shop, item_info) })
    return done('新增成功')
  },
  editReplenishItem({ replen_sn, item_info }, call) {
    const found = find(call.shop, { replen_sn })
    needStatus(found, 0)
    found.lines = enteredLines(call.shop, item_info)
    log(call, refOf(found), '修改补货商品')
    return done('修改成功')
  },
  editRemark({ replenish_id, remark }, { shop }) {
    const found = find(shop, { replenish_id })
    needStatus(found, 0)
    found.remark = remark.slice(0, 200)
    return done('修改成功')
  },
  replenishExamine(query, call) {
    const found = find(call.shop, query)
    needStatus(found, 0)
    const { warehouse_id, buyer_id, supplier_id, remark } = found
    const partner = supplier_id ? ({ kind: 'supplier', id: Number(supplier_id) } as const) : undefined
    const lines = found.lines.map((line) => ({ ...line, price: line.price ?? goodsOf(call.shop, line.item_sku_id)!.cost_price }))
    plan(call, 'in', { why: 'replenish', warehouse_id, buyer_id, partner, source: refOf(found), remark, lines })
    found.status = 1
    log(call, refOf(found), '生成入库单')
    return done('生成成功')
  },
  cancelReplenish(query, call) {
    const found = find(call.shop, query)
    needStatus(found, 0)
    found.status = -1
    log(call, refOf(found), '取消补货单')
    return done('取消成功')
  },
  deleteReplenish(query, { shop }) {
    const found = find(shop, query)
    if (found.status !== -1) throw new Refusal('只能删除已取消的补货单')
    shop.replenishments = shop.replenishments.filter((row) => row !== found)
    return done('删除成功')
  },
  replenishVoucherList: (query, call) => files.list(query, call).map(({ true_name, ...row }) => ({ ...row, wholesaler_name: true_name })),
  addReplenishVoucher: files.add,
}
export const replenishRoutes: Route[] = serve(replenishApi, withRight('stock_replenish', replenishHandlers))
