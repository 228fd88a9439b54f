import {
  add,
  compare,
  divide,
  isZero,
  money,
  multiply,
  quantity,
  roundMoney,
  roundTo,
  subtract,
  sum,
  yuan,
  type Money,
  type Quantity,
} from '@/common/money'
import { AUXILIARY_UNIT } from '@/common/units'
import { ReturnOrderType, ReturnStatus, type NewReturn, type ReturnShipment } from '@/features/chargeback/chargeback.api'
import { OrderStatus } from '@/features/order/status'
import { goodsOf, unitsIn } from '../goods/records'
import { createNumber, log, type ActionContext, type Ref } from '../ledger/documents'
import { bookingDay, discountOf, firstCharge, offset, setCharge, unpaidOf } from '../ledger/money'
import { enteredLines, moveNow, type EnteredLine } from '../ledger/stock'
import { findOrder } from '../order/checks'
import { customerRef, orderRef } from '../order/refs'
import type { StoredLine, StoredOrder } from '../order/tables'
import { needRow, Refusal } from '../handlers'
import { nextId, type Shop } from '../world'
import type { StoredReturn, StoredReturnLine } from './tables'

/** Operations on a customer's return. Each one throws a `Refusal` for what the records don't allow, before it changes anything. */

export const returnRef = ({ return_order_id: id }: Pick<StoredReturn, 'return_order_id'>): Ref => ({ kind: 'return', id })
export const amountOf = ({ lines }: Pick<StoredReturn, 'lines'>): Money => sum(lines, (line) => line.entered!.total_fee)

export const findReturn = (shop: Shop, id: unknown): StoredReturn => needRow(shop.returns, 'return_order_id', id, '退货单不存在')

function needStatus({ status }: StoredReturn, ...allowed: StoredReturn['status'][]): void {
  if (!allowed.includes(status)) throw new Refusal('退货单状态已变更，请刷新后重试')
}

/** Returns how many base units of an order line are on returns that aren't void. `except`: the return that is being changed. */
export const returnedTotal = ({ returns }: Shop, { order_item_id }: Pick<StoredLine, 'order_item_id'>, except?: StoredReturn): Quantity =>
  sum(
    returns
      .filter((row) => row.status > 0 && row !== except)
      .flatMap((row) => row.lines.filter((line) => line.order_item_id === order_item_id)),
    (line) => line.total,
  )

/** Returns how many base units of an order line can still be returned: what has gone out, without the goods of other returns. */
export const returnable = (shop: Shop, line: StoredLine, except?: StoredReturn): Quantity =>
  subtract(line.out_total, returnedTotal(shop, line, except))

/** Returns whether an order has been shipped and has goods that can still be returned. */
export const canReturn = (shop: Shop, { status, lines }: StoredOrder) =>
  status >= OrderStatus.shipped && lines.some((line) => compare(returnable(shop, line), 0) > 0)

// ——— the orders that the goods come from ———

const isOf = ({ lines }: StoredOrder, { order_item_id }: StoredReturnLine) => lines.some((line) => line.order_item_id === order_item_id)

/** Returns the orders that the goods of a return come from. They are found by its lines, because a return need not name an order. */
export const ordersOf = ({ orders }: Shop, { lines }: Pick<StoredReturn, 'lines'>) =>
  orders.filter((order) => lines.some((line) => isOf(order, line)))
export const returnsOf = ({ returns }: Shop, order: StoredOrder) =>
  returns.filter((row) => row.status > 0 && row.lines.some((line) => isOf(order, line)))

/** Updates the returns that are listed in the orders of a return. */
function updateOrderReturns(shop: Shop, row: StoredReturn): void {
  for (const order of ordersOf(shop, row)) {
    const own = returnsOf(shop, order)
    order.return_order_sn = own.map((each) => each.return_order_sn)
    order.return_order = own.map(({ return_order_sn, return_order_id }) => ({ return_order_sn, return_order_id }))
  }
}

const returnedLines = (shop: Shop, order: StoredOrder, except?: StoredReturn) =>
  returnsOf(shop, order).flatMap((row) => (row === except ? [] : row.lines.filter((line) => isOf(order, line))))
const feeOf = (line: StoredReturnLine) => money(line.entered!.total_fee)

/** Returns how much of an order's money can still be refunded: all its returns together never exceed what it has cost. */
const refundable = (shop: Shop, order: StoredOrder, except?: StoredReturn): Money =>
  subtract(order.total_payed, add(discountOf(shop, orderRef(order)), sum(returnedLines(shop, order, except), feeOf)))

/** Returns what the returned goods of an order are worth, as far as they have arrived. */
export const returnedMoney = (shop: Shop, order: StoredOrder): Money =>
  sum(
    returnsOf(shop, order).filter((row) => row.status >= ReturnStatus.received),
    (row) =>
      sum(
        row.lines.filter((line) => isOf(order, line)),
        feeOf,
      ),
  )

/** Returns what an order's goods have cost: its total without freight and without discounts on the payment. */
function goodsFee(shop: Shop, order: StoredOrder): Money {
  const fee = subtract(order.total_payed, add(order.ship_money, discountOf(shop, orderRef(order))))
  return compare(fee, 0) > 0 ? fee : money(0)
}

/** Splits an amount in proportion to `weights`. The rounded parts add up to the amount. */
function splitAmount(amount: Money, weights: Money[]): Money[] {
  const all = Number(sum(weights, (weight) => weight))
  let [reached, given] = [money(0), money(0)]
  return weights.map((weight) => {
    reached = add(reached, weight)
    const before = given
    given = roundMoney(divide(multiply(amount, Number(reached)), all))
    return subtract(given, before)
  })
}

/** Returns what the customer pays for each line of an order, after reductions and discounts. */
export const lineFees = (shop: Shop, order: StoredOrder): Money[] => splitAmount(goodsFee(shop, order), order.lines.map(priceOf))

/**
 * Returns the goods of an order that can still be returned, with their share of what was paid for them. If all goods are
 * returned at these amounts, one after the other, the refunds add up to the exact price.
 */
export function proposeReturn(shop: Shop, order: StoredOrder): { line: StoredLine; left: Quantity; fee: Money }[] {
  const paid = goodsFee(shop, order)
  const goods = sum(order.lines, priceOf)
  const share = (line: StoredLine, total: Quantity) =>
    divide(multiply(divide(multiply(paid, Number(priceOf(line))), Number(goods)), total), pricedTotal(line))
  const rounding = sum(returnedLines(shop, order), (row) => {
    const difference = subtract(
      share(
        order.lines.find((line) => line.order_item_id === row.order_item_id)!,
        row.total,
      ),
      feeOf(row),
    )
    return Math.abs(Number(difference)) < 0.02 ? difference : undefined
  })
  const open = order.lines.map((line) => ({ line, left: returnable(shop, line) })).filter(({ left }) => compare(left, 0) > 0)
  const shares = open.map(({ line, left }) => share(line, left))
  const all = sum(shares, (each) => each)
  const most = refundable(shop, order)
  const due = roundMoney(add(all, rounding))
  const fees = splitAmount(compare(due, most) > 0 ? most : due, shares)
  return open.map((row, index) => ({ ...row, fee: fees[index] }))
}
/** Gifts cost nothing, even if their line has an amount. */
const priceOf = (line: StoredLine): Money => (line.is_gift === 1 ? money(0) : line.total_fee)
/**
 * Returns the base units that the price of a line is for. Once all of a line is out, that is what has gone out, because weighed
 * goods may differ from the order.
 */
export const pricedTotal = ({ is_out, out_total, unit_total }: StoredLine): Quantity =>
  is_out || compare(out_total, unit_total) > 0 ? out_total : unit_total

const notSent = { shiped: '0000-00-00 00:00:00', express_name: '', express_sn: '' }

type SentLine = EnteredLine & { order_item_id?: number; return_order_item_id?: number; remark?: string }

function checkedLines(
  { world, shop }: ActionContext,
  sent: SentLine[],
  { order_id, wholesaler_id }: Pick<StoredReturn, 'order_id' | 'wholesaler_id'>,
  former?: StoredReturn,
): StoredReturnLine[] {
  const lines = enteredLines(shop, sent, true).map(({ item_sku_id, total, entered }, index): StoredReturnLine => {
    const { order_item_id, remark, return_order_item_id } = sent[index]
    return {
      return_order_item_id: return_order_item_id ?? nextId(world),
      order_item_id,
      item_sku_id,
      total,
      entered: { price: money(0), total_fee: money(0), ...entered! },
      remark,
      stocked: quantity(0),
    }
  })
  if (order_id && lines.some((line) => !line.order_item_id)) throw new Refusal('只能退该订单的商品')
  const orders = ordersOf(shop, { lines })
  const isKnown = (line: StoredReturnLine) =>
    orders.some((order) => isOf(order, line) && order.wholesaler_id === wholesaler_id && (!order_id || order.order_id === order_id))
  if (!lines.every((line) => !line.order_item_id || isKnown(line))) throw new Refusal('订单商品已变更，请刷新后重试')
  for (const order of orders) {
    for (const line of order.lines) {
      const total = sum(
        lines.filter((row) => row.order_item_id === line.order_item_id),
        (row) => row.total,
      )
      const left = returnable(shop, line, former)
      if (compare(total, 0) > 0 && compare(total, left) > 0)
        throw new Refusal(`${line.item_title}最多还可退${Number(left)}${goodsOf(shop, line.item_sku_id)?.unit_name ?? ''}`)
    }
    const left = refundable(shop, order, former)
    if (
      compare(
        sum(
          lines.filter((line) => isOf(order, line)),
          feeOf,
        ),
        left,
      ) > 0
    )
      throw new Refusal(`退货金额不能大于订单剩余可退金额${yuan(left)}元`)
  }
  return lines
}

export function createReturn(
  context: ActionContext,
  { item_info, ...form }: Omit<NewReturn, 'item_info'> & { item_info: SentLine[] },
): StoredReturn {
  const { world, shop, now } = context
  needRow(shop.customers, 'wholesaler_id', form.wholesaler_id, '请选择客户')
  const order = form.order_id ? returnableOrder(shop, form.order_id) : undefined
  const head = { ...form, wholesaler_id: Number(form.wholesaler_id), order_id: order?.order_id ?? ('' as const) }
  const return_order_id = nextId(world)
  const made: StoredReturn = {
    ...head,
    return_order_id,
    return_order_sn: createNumber('return', context, shop.returns.length + 1),
    type: order ? 2 : 1,
    return_order_type: shop.info.is_stock_status === 1 ? ReturnOrderType.withGoods : ReturnOrderType.moneyOnly,
    status: ReturnStatus.review,
    created: now,
    ...notSent,
    lines: checkedLines(context, item_info, head),
  }
  shop.returns.push(made)
  updateOrderReturns(shop, made)
  log(context, returnRef(made), '新增退货单')
  return made
}

export function returnableOrder(shop: Shop, order_id: unknown): StoredOrder {
  const order = findOrder(shop, order_id)
  if (!canReturn(shop, order)) throw new Refusal('该订单没有可退的商品')
  return order
}

/** Replaces all lines of a return. At least one line must be left. */
export function editLines(context: ActionContext, row: StoredReturn, sent: SentLine[]): void {
  needStatus(row, ReturnStatus.review)
  if (sent.some((line) => line.return_order_item_id && !row.lines.some((held) => held.return_order_item_id === line.return_order_item_id)))
    throw new Refusal('退货商品已变更，请刷新后重试')
  row.lines = checkedLines(context, sent, row, row)
  updateOrderReturns(context.shop, row)
  log(context, returnRef(row), '修改退货商品')
}

export function change(context: ActionContext, row: StoredReturn, last: 10 | 40, fields: Partial<StoredReturn>, remark: string): void {
  if (row.status < 0 || row.status > last) throw new Refusal('退货单状态已变更，请刷新后重试')
  Object.assign(row, fields)
  log(context, returnRef(row), remark)
}

function step(context: ActionContext, row: StoredReturn, from: StoredReturn['status'], to: StoredReturn['status'], remark: string): void {
  needStatus(row, from)
  row.status = to
  log(context, returnRef(row), remark)
}

export const review = (context: ActionContext, row: StoredReturn) =>
  step(context, row, ReturnStatus.review, ReturnStatus.sending, '审核退货单')
export const complete = (context: ActionContext, row: StoredReturn) =>
  step(context, row, ReturnStatus.received, ReturnStatus.completed, '完成退货单')

export function refuse(context: ActionContext, row: StoredReturn): void {
  step(context, row, ReturnStatus.review, ReturnStatus.void, '作废退货单')
  updateOrderReturns(context.shop, row)
}

export function sendBack(context: ActionContext, row: StoredReturn): void {
  needStatus(row, ReturnStatus.sending, ReturnStatus.underWay)
  step(context, row, row.status, row.status === ReturnStatus.underWay ? ReturnStatus.sending : ReturnStatus.review, '退回退货单')
  Object.assign(row, notSent)
}

export function send(context: ActionContext, row: StoredReturn, { shiped, express_name, express_sn }: ReturnShipment): void {
  step(context, row, ReturnStatus.sending, ReturnStatus.underWay, '退货单发货')
  Object.assign(row, { shiped: shiped || context.now, express_name, express_sn })
}

/** Marks a return as received. From now on it lowers what the customer owes, first for the orders that the goods come from. */
export function receive(context: ActionContext, row: StoredReturn): void {
  step(context, row, ReturnStatus.underWay, ReturnStatus.received, '退货单收货')
  const partner = customerRef(row)
  setCharge(context, partner, returnRef(row), multiply(amountOf(row), -1), bookingDay(context, row))
  for (const order of ordersOf(context.shop, row)) offset(context, partner, returnRef(row), orderRef(order))
}

/** Returns when a return lowered the customer's debt. Returns worth 0 never did: these keep their own dates. */
export function arrivalOf(shop: Shop, row: StoredReturn): Pick<StoredReturn, 'created' | 'accounting_date'> {
  const charged = firstCharge(shop, returnRef(row))
  return charged ? { created: charged.created, accounting_date: charged.date } : row
}

export const leftToRefund = (shop: Shop, row: StoredReturn): Money => multiply(unpaidOf(shop, returnRef(row)), -1)

// ——— back into stock ———

/** Converts base units to the unit of a line. Weighed goods stay in base units, because they come back by weight. */
export const inLineUnit = (
  { entered, total: all }: { entered?: { type_unit: number; total: Quantity }; total: Quantity },
  total: Quantity,
): Quantity => (entered!.type_unit === AUXILIARY_UNIT ? total : roundTo(divide(multiply(total, entered!.total), all), 2))

export const unstockedTotal = (line: StoredReturnLine): Quantity => subtract(line.total, line.stocked)

export function putReturnIn(
  context: ActionContext,
  row: StoredReturn,
  warehouse_id: number,
  sent: (EnteredLine & { return_order_item_id?: number })[],
): void {
  const { shop } = context
  needStatus(row, ReturnStatus.received, ReturnStatus.completed)
  if (row.return_order_type === ReturnOrderType.moneyOnly) throw new Refusal('该退货单无需入库')
  if (!shop.warehouses.some((place) => place.warehouse_id === warehouse_id && place.is_disable !== 1)) throw new Refusal('请选择仓库')
  const held = sent.map((line) => {
    const found = row.lines.find(
      ({ return_order_item_id, item_sku_id }) => return_order_item_id === line.return_order_item_id && item_sku_id === line.item_sku_id,
    )
    if (!found) throw new Refusal('退货商品已变更，请刷新后重试')
    return found
  })
  const boxes = ({ item_sku_id, total }: EnteredLine) => roundTo(divide(total, unitsIn(goodsOf(shop, item_sku_id)!, 4)), 2)
  const coming = enteredLines(
    shop,
    sent.map((line, index) =>
      held[index].entered!.type_unit === AUXILIARY_UNIT
        ? { ...line, type_unit: AUXILIARY_UNIT, unit_total: line.total, total: boxes(line) }
        : line,
    ),
  )
  for (const line of row.lines) {
    const total = sum(
      coming.filter((_, index) => held[index] === line),
      (each) => each.total,
    )
    if (compare(total, unstockedTotal(line)) > 0)
      throw new Refusal(`${goodsOf(shop, line.item_sku_id)!.title}最多还可入库${Number(inLineUnit(line, unstockedTotal(line)))}`)
  }
  moveNow(
    context,
    'in',
    coming.map((line) => ({ ...line, warehouse_id })),
    { reason: 'return', source: returnRef(row), partner: customerRef(row) },
  )
  coming.forEach(({ total }, index) => (held[index].stocked = add(held[index].stocked, total)))
  log(context, returnRef(row), '退货入库')
}

export function stockState({ return_order_type, status, lines }: StoredReturn): 1 | 2 | 3 | 4 {
  if (return_order_type === ReturnOrderType.moneyOnly || status < 0) return 4
  if (lines.every((line) => isZero(unstockedTotal(line)))) return 3
  return lines.some((line) => !isZero(line.stocked)) ? 2 : 1
}
