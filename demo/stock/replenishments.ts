import { add, compare, subtract, type Quantity } from '@/common/money'
import * as replenishApi from '@/features/stock/replenish.api'
import { ReplenishmentStatus, type Replenishment } from '@/features/stock/replenish.api'
import { goodsOf, matchesText } from '../goods/records'
import { log, needStatus, type ActionContext } from '../ledger/documents'
import { enteredLines, plan } from '../ledger/stock'
import { staffName, supplierName, warehouseName } from '../names'
import { by, filterRows, search, since, until } from '../filters'
import { documentHandlers } from '../tableHandlers'
import { barePage, createRoutes, done, Refusal, withRight, type Handlers, type ServerRoute } from '../handlers'
import type { Shop } from '../world'
import { byDate, lineRow } from './documents'
import { stockDetails } from './inventory'
import type { StoredReplenishment } from './tables'

const STATUS = { [-1]: '已取消', 0: '未生成', 1: '已生成' }
const replenishments = documentHandlers('replenish', { open: 0 })
const { find, refOf } = replenishments

const rowOf = (shop: Shop, { lines: _lines, operator_id: _operator, isAutomatic, ...row }: StoredReplenishment): Replenishment => ({
  ...row,
  status_name: STATUS[row.status],
  type_name: isAutomatic ? '智能补货' : '手动新增',
  warehouse_name: warehouseName(shop, row.warehouse_id),
  buyer_name: staffName(shop, row.buyer_id),
  supplier_name: supplierName(shop, row.supplier_id),
})

const create = (
  call: ActionContext,
  entered: Pick<StoredReplenishment, 'warehouse_id' | 'buyer_id' | 'supplier_id' | 'remark' | 'isAutomatic' | 'lines'>,
  image?: string[],
) => replenishments.add(call, { ...entered, operator_id: call.staff.manage_id, add_time: call.now }, image)

/**
 * Returns what a warehouse lacks to reach its safety levels, without what open replenishments already contain. Goods of which
 * these contain enough are listed, too, with a total of 0 or less.
 */
function missing(shop: Shop, warehouse_id: number) {
  const noted = new Map<number, Quantity>()
  for (const { status, warehouse_id: place, lines } of shop.replenishments)
    if (status === ReplenishmentStatus.open && place === warehouse_id)
      for (const { item_sku_id, total } of lines) noted.set(item_sku_id, add(noted.get(item_sku_id), total))
  return shop.stock.flatMap((row) => {
    if (row.warehouse_id !== warehouse_id) return []
    const { item_sku_id, stock, stock_safe, transit_number } = stockDetails(shop, row)
    const total = subtract(stock_safe, add(stock, transit_number))
    return compare(total, 0) > 0 ? { item_sku_id, total: subtract(total, noted.get(item_sku_id)) } : []
  })
}

export const replenishHandlers: Handlers<typeof replenishApi> = {
  replenishLish(query, { shop }) {
    const found = filterRows(
      shop.replenishments.toSorted(byDate).map((row) => ({ ...rowOf(shop, row), stored: row })),
      query,
      {
        replen_sn: search('replen_sn'),
        start_time: since('add_time'),
        end_time: until('add_time'),
        warehouse_id: by('warehouse_id'),
        status: (row, status) => Number(status) === -2 || row.status === Number(status),
        supplier_id: by('supplier_id'),
        item_title: ({ stored }, text) => stored.lines.some((line) => matchesText(goodsOf(shop, line.item_sku_id)!, text)),
        buyer_id: by('buyer_id'),
        operator_id: ({ stored }, id) => !Number(id) || stored.operator_id === Number(id),
      },
    )
    return barePage(found.reverse(), query, ({ stored: _stored, ...row }) => row)
  },
  replenishInfo(query, { shop }) {
    const found = find(shop, query)
    return {
      replenish: rowOf(shop, found),
      replenish_item: found.lines.map((line) => lineRow(shop, found.warehouse_id, line)),
      replenish_log: replenishments.logs(shop, found).map(({ true_name: buyer_name, ...row }) => ({ ...row, buyer_name })),
    }
  },
  autoAddReplenish({ warehouse_id }, call) {
    const { shop, staff } = call
    if (!warehouseName(shop, warehouse_id)) throw new Refusal('请选择仓库')
    const all = missing(shop, Number(warehouse_id))
    const lines = all.filter((line) => compare(line.total, 0) > 0)
    if (!lines.length) throw new Refusal(all.length ? '低于安全库存的商品已在未生成的补货单中' : '该仓库没有低于安全库存的商品')
    create(call, {
      warehouse_id: Number(warehouse_id),
      buyer_id: staff.manage_id,
      supplier_id: '',
      remark: '',
      isAutomatic: true,
      lines: enteredLines(shop, lines),
    })
    return done('生成成功')
  },
  addReplenish({ basic, image, item_info }, call) {
    const { warehouse_id, buyer_id, supplier_id, remark } = basic
    if (!warehouseName(call.shop, warehouse_id)) throw new Refusal('请选择仓库')
    if (!staffName(call.shop, buyer_id)) throw new Refusal('请选择经办人')
    create(
      call,
      {
        warehouse_id: Number(warehouse_id),
        buyer_id: Number(buyer_id),
        supplier_id,
        remark,
        isAutomatic: false,
        lines: enteredLines(call.shop, item_info),
      },
      image,
    )
    return done('新增成功')
  },
  editReplenishItem({ replen_sn, item_info }, call) {
    replenishments.change(call, { replen_sn }, { lines: enteredLines(call.shop, item_info) }, '修改补货商品')
    return done('修改成功')
  },
  editReplenishRemark({ replenish_id, remark }, { shop }) {
    const found = find(shop, { replenish_id })
    needStatus(found, ReplenishmentStatus.open)
    found.remark = remark.slice(0, 200)
    return done('修改成功')
  },
  replenishExamine(query, call) {
    const found = find(call.shop, query)
    needStatus(found, ReplenishmentStatus.open)
    const { warehouse_id, buyer_id, supplier_id, remark } = found
    const partner = supplier_id ? ({ kind: 'supplier', id: Number(supplier_id) } as const) : undefined
    const lines = found.lines.map((line) => ({ ...line, price: line.price ?? goodsOf(call.shop, line.item_sku_id)!.cost_price }))
    plan(call, 'in', { reason: 'replenish', warehouse_id, buyer_id, partner, source: refOf(found), remark, lines })
    found.status = ReplenishmentStatus.used
    log(call, refOf(found), '生成入库单')
    return done('生成成功')
  },
  cancelReplenish: replenishments.cancel,
  deleteReplenish: replenishments.remove,
  replenishVoucherList: (query, call) =>
    replenishments.vouchers(query, call).map(({ true_name, ...row }) => ({ ...row, wholesaler_name: true_name })),
  addReplenishVoucher: replenishments.addVoucher,
}
export const replenishRoutes: ServerRoute[] = createRoutes(replenishApi, withRight('stock_replenish', replenishHandlers))
