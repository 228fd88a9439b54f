import type { SplitMark } from '@/features/split/order_split_settings.api'
import { hold } from '../ledger/stock'
import { createNumber, log, type ActionContext } from '../ledger/documents'
import { createIndex } from '../tableIndex'
import { holdsOf, isSplit, orderRef } from '../order/refs'
import type { StoredLine, StoredOrder } from '../order/tables'
import { needRow, Refusal } from '../handlers'
import { nextId, type Shop } from '../world'
import type { StoredShipBill } from './tables'

type Mark = Pick<SplitMark, 'split_type' | 'split_value'>
const isOnBill = (mark: Partial<Mark>, bill: Mark) => mark.split_type === bill.split_type && mark.split_value === bill.split_value

const billsBy = createIndex<StoredShipBill>((bill) => [bill.order_id])
const billsOf = (shop: Shop, { order_id }: Pick<StoredOrder, 'order_id'>) => billsBy(shop.shipBills, order_id)
export const linesOf = (order: StoredOrder, bill: StoredShipBill) => order.lines.filter((line) => isOnBill(line, bill))
export const billOf = (shop: Shop, order: StoredOrder, line: StoredLine) => billsOf(shop, order).find((bill) => isOnBill(line, bill))

export const findBill = (shop: Shop, id: unknown): StoredShipBill => needRow(shop.shipBills, 'ship_bill_id', id, '发货单不存在')

/**
 * Updates the shipping bills of an order: one for each split mark of its lines, or none if the shop doesn't split orders.
 * Existing bills keep their numbers. A bill whose lines were all reassigned stays, as a void one.
 */
export function updateShipBills(context: ActionContext, order: StoredOrder): void {
  const { world, shop, now } = context
  if (shop.info.order_split_status !== 1) {
    deleteBills(shop, billsOf(shop, order))
    return void (order.mark_status = -1)
  }
  for (const line of order.lines) {
    if (billOf(shop, order, line)) continue
    const { split_type = 0, split_value = 0, split_value_name = '' } = line
    const ship_bill_id = nextId(world)
    shop.shipBills.push({
      ship_bill_id,
      ship_bill_sn: createNumber('shipBill', context, ship_bill_id),
      order_id: order.order_id,
      split_type,
      split_value,
      split_value_name,
      created: now,
    })
  }
  deleteBills(
    shop,
    billsOf(shop, order).filter(
      (bill) => !linesOf(order, bill).length && !shop.reassigned.some((row) => row.ship_bill_id === bill.ship_bill_id),
    ),
  )
  updateMarkStatus(order)
}

function deleteBills(shop: Shop, bills: readonly StoredShipBill[]): void {
  if (bills.length) shop.shipBills = shop.shipBills.filter((bill) => !bills.includes(bill))
}

export const updateMarkStatus = (order: StoredOrder) =>
  void (order.mark_status = order.lines.some((line) => line.mark_status === 2) ? 2 : 1)

/** -1 = void, 1 = nothing is short, 2 = some goods are short */
export function markStatusOf(order: StoredOrder, bill: StoredShipBill): -1 | 1 | 2 {
  const lines = linesOf(order, bill)
  if (order.status < 0 || !lines.length) return -1
  return lines.some((line) => line.mark_status === 2) ? 2 : 1
}

/** Gives a line whose goods are short to another warehouse or supplier. */
export function reassign(
  context: ActionContext,
  order: StoredOrder,
  line: StoredLine,
  mark: Required<Pick<StoredLine, 'split_type' | 'split_value' | 'split_value_name'>>,
): void {
  const { shop } = context
  if (!isSplit(order) || line.mark_status !== 2) throw new Refusal('该商品不缺货，无需改派')
  const former = billOf(shop, order, line)
  if (former) shop.reassigned.push({ ship_bill_id: former.ship_bill_id, line: { ...line } })
  Object.assign(line, mark, { mark_status: 1 })
  if (mark.split_type === 1) {
    line.warehouse_id = mark.split_value
    hold(context, orderRef(order), holdsOf(order.lines))
    const row = shop.stock.find((other) => other.warehouse_id === line.warehouse_id && other.item_sku_id === line.item_sku_id)!
    if (Number(row.stock) < Number(row.locked)) line.mark_status = 2
  }
  updateShipBills(context, order)
  log(context, orderRef(order), `${line.item_title}改派至${mark.split_value_name}`)
}
