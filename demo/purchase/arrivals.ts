import { add, compare, divide, money, multiply, quantity, roundMoney, subtract, sum, type Money } from '@/common/money'
import { PurchaseStatus, type purchaseStockItem } from '@/features/purchase/purchase.api'
import { goodsOf, unitsIn } from '../goods/records'
import { log, needStatus, type ActionContext } from '../ledger/documents'
import { moveNow, toIsoDate } from '../ledger/stock'
import { warehouseName } from '../names'
import { Refusal } from '../handlers'
import type { Shop } from '../world'
import { costsOf, purchaseRef, supplierRef, undeliveredPrice, updatePurchaseCharge } from './debts'
import type { StoredPurchase } from './tables'

type Line = StoredPurchase['lines'][number]
/** Base units in the unit that a line was ordered in. */
export const unitSize = (shop: Shop, { item_sku_id, entered }: Line) => unitsIn(goodsOf(shop, item_sku_id)!, entered!.type_unit)!

const difference = (one: Money, other: Money) => Math.abs(Number(subtract(one, other)))

/**
 * Puts goods of a purchase into stock. They are valued at all that they have cost, including freight and the like, but the shop
 * owes the supplier only what the supplier asks for.
 */
export function putPurchaseIn(
  context: ActionContext,
  purchase: StoredPurchase,
  { warehouse_id, item_info, fee_allocation: costs, status }: Omit<Parameters<typeof purchaseStockItem>[0], 'purchase_sn'>,
): void {
  const { shop } = context
  if (purchase.status === PurchaseStatus.review) throw new Refusal('采购单还未审核，审核后才能入库')
  needStatus(purchase, PurchaseStatus.approved, PurchaseStatus.partlyIn)
  if (!warehouseName(shop, warehouse_id)) throw new Refusal('请选择入库仓库!')
  const rows = purchase.lines.flatMap((line) => {
    const delivered = item_info.find((row) => row.purchase_item_id === line.purchase_item_id)
    return delivered && compare(delivered.wait_total, 0) > 0
      ? [{ line, delivered, total: multiply(quantity(delivered.wait_total), unitSize(shop, line)) }]
      : []
  })
  // A delivery without goods is refused, unless it closes a purchase of which nothing more will come.
  if (!rows.length && !(status === 4 && purchase.status === PurchaseStatus.partlyIn)) throw new Refusal('请填写入库数量')

  const invoiced = sum(rows, ({ delivered }) => money(delivered.original_total_fee))
  for (const { line, delivered } of rows) {
    const usual = multiply(money(delivered.original_price), quantity(delivered.wait_total))
    const isWrong =
      [delivered.total_fee, delivered.original_total_fee].some((fee) => compare(money(fee), 0) < 0) ||
      difference(usual, money(delivered.original_total_fee)) > 0.005 * Number(delivered.wait_total) + 0.0051
    if (isWrong) throw new Refusal(`${goodsOf(shop, line.item_sku_id)!.title}的金额不正确`)
  }
  if (costs.length > 5 || costs.some((row) => row.settlement_type === 1 && compare(money(row.allocation_fee), 0) <= 0))
    throw new Refusal('分摊费用不正确')
  if (
    difference(
      sum(rows, ({ delivered }) => money(delivered.total_fee)),
      add(invoiced, costsOf(costs)),
    )
  )
    throw new Refusal('分摊后的金额与费用不符')

  const lines = rows.map(({ line, delivered, total }) => {
    const { inventory_batch_id, stock_batch_sn, production_time, maturity_time } = delivered
    return {
      item_sku_id: line.item_sku_id,
      warehouse_id: Number(warehouse_id),
      total,
      price: divide(money(delivered.total_fee), total),
      paid: line.is_gift === 1 ? money(0) : divide(money(delivered.original_total_fee), total),
      entered: {
        ...line.entered!,
        total: quantity(delivered.wait_total),
        price: money(delivered.price),
        total_fee: money(delivered.total_fee),
      },
      inventory_batch_id,
      stock_batch_sn,
      production_time: production_time && toIsoDate(production_time),
      maturity_time: maturity_time && toIsoDate(maturity_time),
    }
  })
  const [doc] = moveNow(context, 'in', lines, {
    reason: 'purchase',
    source: purchaseRef(purchase),
    partner: supplierRef(purchase),
    buyer_id: context.staff.manage_id,
  })
  for (const [index, { line, delivered, total }] of rows.entries()) {
    line.arrived = add(line.arrived, total)
    line.invoiced = add(line.invoiced, money(delivered.original_total_fee))
    line.lastArrival = { warehouse_id: doc.warehouse_id, inventory_batch_id: doc.lines[index].inventory_batch_id }
  }
  if (doc) purchase.arrivals.push({ stock_id: doc.stock_id, invoiced, costs })
  const isComplete = purchase.lines.every((line) => compare(line.arrived, line.total) >= 0)
  purchase.status = status === 4 || isComplete ? PurchaseStatus.allIn : PurchaseStatus.partlyIn
  updatePurchaseCharge(context, purchase)
  log(context, purchaseRef(purchase), purchase.status === PurchaseStatus.allIn ? '全部入库' : '部分入库')
}

/** Returns how much of a line has yet to arrive, in the unit that it was ordered in. */
export function undeliveredTotal(shop: Shop, { status }: StoredPurchase, line: Line) {
  const left = status === PurchaseStatus.allIn ? quantity(0) : subtract(line.total, line.arrived)
  return compare(left, 0) > 0 ? divide(left, unitSize(shop, line)) : quantity(0)
}

/** Returns the lines of a delivery with all that has yet to arrive, at the prices of the order. */
export function undeliveredLines(shop: Shop, purchase: StoredPurchase) {
  return purchase.lines.map((line) => {
    const wait_total = undeliveredTotal(shop, purchase, line)
    const fee = undeliveredPrice(line)
    const price = line.entered!.price ?? roundMoney(divide(fee, wait_total))
    return { purchase_item_id: line.purchase_item_id, wait_total, price, total_fee: fee, original_price: price, original_total_fee: fee }
  })
}
