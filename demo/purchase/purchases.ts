import { add, compare, divide, isZero, money, multiply, quantity, roundMoney, subtract, sum } from '@/common/money'
import * as purchaseApi from '@/features/purchase/purchase.api'
import type { ArrivingLine, Purchase, PurchaseLine, SentPurchaseLine } from '@/features/purchase/purchase.api'
import { goodsOf, matchesText, unitsIn } from '../goods/records'
import { log, logsOf, needStatus, numberOf, type Entry, type Ref } from '../ledger/entry'
import { charge, chargedFor, paidOf, unpaidOf } from '../ledger/money'
import { enteredLines, moveNow } from '../ledger/stock'
import { by, filterRows } from '../rest'
import { done, page, Refusal, serve, withRight, type Handlers, type Route } from '../serve'
import { byDate, lineRow } from '../stock/documents'
import { staffName, supplierName, warehouseName } from '../stock/names'
import { lastPurchasePrices } from '../stock/purchases'
import { nextId, type Shop } from '../world'
import type { StoredPurchase } from './tables'

const refOf = ({ purchase_id: id }: StoredPurchase): Ref => ({ kind: 'purchase', id })

function find({ purchases }: Shop, { purchase_sn, purchase_id }: { purchase_sn?: string; purchase_id?: number }): StoredPurchase {
  const found = purchases.find((row) => (purchase_sn ? row.purchase_sn === purchase_sn : row.purchase_id === purchase_id))
  if (!found) throw new Refusal('采购单不存在或已删除')
  return found
}

type Line = StoredPurchase['lines'][number]
const sizeOf = (shop: Shop, { item_sku_id, typed }: Line) => unitsIn(goodsOf(shop, item_sku_id)!, typed!.type_unit)!

function rowOf(shop: Shop, { lines, image: _image, ...row }: StoredPurchase): Purchase {
  const ref: Ref = { kind: 'purchase', id: row.purchase_id }
  const [payable_price, unpaid_price] = [chargedFor(shop, ref), unpaidOf(shop, ref)]
  return {
    ...row,
    supplier_name: supplierName(shop, row.supplier_id),
    buyer_name: staffName(shop, row.buyer_id),
    warehouse_name: warehouseName(shop, row.warehouse_id),
    total_fee: sum(lines, (line) => line.typed?.total_fee),
    payable_price,
    unpaid_price,
    pay_status: row.status === -1 ? -1 : isZero(paidOf(shop, ref)) ? 1 : isZero(unpaid_price) ? 3 : 2,
  }
}

function shownLine(shop: Shop, { warehouse_id }: StoredPurchase, { purchase_item_id, is_gift, arrived: _arrived, ...line }: Line): PurchaseLine {
  const goods = goodsOf(shop, line.item_sku_id)!
  return { ...lineRow(shop, Number(warehouse_id), line), purchase_item_id, is_gift, ...lastPurchasePrices(shop, goods, goods.sku.find((sku) => sku.item_sku_id === line.item_sku_id)!) }
}

const linesOf = ({ world, shop }: Entry, sent: SentPurchaseLine[]): Line[] =>
  enteredLines(shop, sent).map((line, index) => ({ ...line, purchase_item_id: sent[index].purchase_item_id ?? nextId(world), is_gift: sent[index].is_gift ?? -1, arrived: quantity(0) }))

type Arrival = Parameters<Handlers<typeof purchaseApi>['purchaseStockItem']>[0]

/** Goods come in and are owed for. */
function putIn(entry: Entry, found: StoredPurchase, { warehouse_id, item_info, status }: Omit<Arrival, 'purchase_sn'>): void {
  const { shop } = entry
  needStatus(found, 2, 3)
  if (!warehouseName(shop, warehouse_id)) throw new Refusal('请选择入库仓库!')
  const rows = found.lines.flatMap((line) => {
    const came = item_info.find((row) => row.purchase_item_id === line.purchase_item_id)
    return came && compare(came.wait_total, 0) > 0 ? [{ line, came, total: multiply(quantity(came.wait_total), sizeOf(shop, line)) }] : []
  })
  if (!rows.length) throw new Refusal('请填写入库数量')
  const lines = rows.map(({ line, came, total }) => {
    const { inventory_batch_id, stock_batch_sn, production_time, maturity_time } = came
    return { item_sku_id: line.item_sku_id, warehouse_id: Number(warehouse_id), total, price: divide(money(came.total_fee), total), typed: { ...line.typed!, total: quantity(came.wait_total), price: money(came.price), total_fee: money(came.total_fee) }, inventory_batch_id, stock_batch_sn, production_time, maturity_time }
  })
  const partner = { kind: 'supplier', id: found.supplier_id } as const
  moveNow(entry, 'in', lines, { why: 'purchase', source: refOf(found), partner, buyer_id: found.buyer_id })
  for (const { line, total } of rows) line.arrived = add(line.arrived, total)
  charge(entry, partner, refOf(found), roundMoney(add(chargedFor(shop, refOf(found)), sum(rows, ({ came }) => money(came.total_fee)))), entry.now.slice(0, 10))
  found.status = status
  log(entry, refOf(found), status === 4 ? '全部入库' : '部分入库')
}

const waiting = (shop: Shop, found: StoredPurchase): ArrivingLine[] =>
  found.lines.map((line) => {
    const size = sizeOf(shop, line)
    const left = found.status === 4 ? quantity(0) : divide(subtract(line.total, line.arrived), size)
    return { ...shownLine(shop, found, line), ruku_total: divide(line.arrived, size), wait_total: compare(left, 0) > 0 ? left : quantity(0) }
  })

export const purchaseHandlers: Handlers<typeof purchaseApi> = {
  purchaseList(query, { shop }) {
    const day = Number(query.time_type) === 2 ? 'accounting_date' : 'created'
    const found = filterRows(shop.purchases.toSorted(byDate).map((row) => ({ ...rowOf(shop, row), lines: row.lines })), query, {
      order_sn: (row, text) => row.purchase_sn.includes(text.trim()) || row.lines.some((line) => matchesText(goodsOf(shop, line.item_sku_id)!, text)),
      time_type: () => true,
      start_time: (row, start) => row[day] >= start,
      end_time: (row, end) => row[day] <= end,
      status: by('status'),
      supplier_id: by('supplier_id'),
      warehouse_id: by('warehouse_id'),
      manage_id: (row, id) => !Number(id) || row.buyer_id === Number(id),
    })
    const { list, count } = page(found.reverse(), query)
    return { list: list.map(({ lines: _lines, ...row }) => row), count }
  },
  purchaseInfo(query, { shop }) {
    const found = find(shop, query)
    return {
      purchase: rowOf(shop, found),
      purchase_item: found.lines.map((line) => shownLine(shop, found, line)),
      purchase_log: logsOf(shop, refOf(found)).map(({ created, true_name, remark }) => ({ created, true_name, content: remark })),
    }
  },
  purchaseStockInfo(query, { shop }) {
    const found = find(shop, query)
    return { purchase: rowOf(shop, found), purchase_item: waiting(shop, found) }
  },
  purchaseCreate({ basic, image, item_info }, call) {
    const { world, shop, now } = call
    if (!supplierName(shop, basic.supplier_id)) throw new Refusal('供应商不能为空')
    const purchase_id = nextId(world)
    const { accounting_date, remark, warehouse_id } = basic
    const made: StoredPurchase = {
      purchase_id, purchase_sn: numberOf('purchase', call, purchase_id), status: 1, supplier_id: Number(basic.supplier_id), buyer_id: Number(basic.buyer_id), warehouse_id, created: now, accounting_date, remark, image,
      lines: linesOf(call, item_info),
    }
    shop.purchases.push(made)
    log(call, refOf(made), '新增采购单')
    return done('新增成功')
  },
  purchaseEdit({ purchase_sn, item_info }, call) {
    const found = find(call.shop, { purchase_sn })
    needStatus(found, 1)
    found.lines = linesOf(call, item_info)
    log(call, refOf(found), '修改采购商品')
    return done('修改成功')
  },
  purchaseEditRemark({ purchase_sn, remark }, { shop }) {
    find(shop, { purchase_sn }).remark = remark.slice(0, 200)
    return done('修改成功')
  },
  purchaseExamine({ purchase_sn, status }, call) {
    const found = find(call.shop, { purchase_sn })
    needStatus(found, status === '2' ? 1 : 2)
    found.status = status === '2' ? 2 : 1
    log(call, refOf(found), status === '2' ? '审核采购单' : '撤销审核')
    return done('操作成功')
  },
  purchaseCancel(query, call) {
    const found = find(call.shop, query)
    needStatus(found, 1)
    found.status = -1
    log(call, refOf(found), '取消采购单')
    return done('取消成功')
  },
  purchaseDelete(query, { shop }) {
    const found = find(shop, query)
    needStatus(found, -1)
    shop.purchases = shop.purchases.filter((row) => row !== found)
    return done('删除成功')
  },
  purchaseStockItem({ purchase_sn, ...arrival }, call) {
    putIn(call, find(call.shop, { purchase_sn }), arrival)
    return done('入库成功')
  },
  purchaseBatchStock({ purchase_id: ids }, call) {
    const { shop } = call
    for (const purchase_id of ids) {
      const found = find(shop, { purchase_id })
      const item_info = waiting(shop, found).map((line) => ({ ...line, total_fee: roundMoney(multiply(line.price, line.wait_total)) }))
      putIn(call, found, { warehouse_id: found.warehouse_id || shop.warehouses[0].warehouse_id, status: 4, item_info })
    }
    return done('入库成功')
  },
}
const { purchaseCreate, ...others } = purchaseHandlers
export const purchaseRoutes: Route[] = serve(purchaseApi, { ...withRight('procurement_list', others), ...withRight('add_procurement', { purchaseCreate }) })
