import { add, compare, isZero, money, multiply, plain, roundMoney, subtract, type Money } from '@/common/money'
import { pricedQuantity } from '@/common/units'
import { OrderStatus } from '@/features/order/status'
import { returnable } from '../chargeback/returns'
import { goodsOf } from '../goods/records'
import { createNumber, log, type ActionContext } from '../ledger/documents'
import { bookingDay, changeAccountingDate, pay, setCharge, updateOrderPayment } from '../ledger/money'
import { hold } from '../ledger/stock'
import { Refusal } from '../handlers'
import { updateShipBills } from '../shipping/bills'
import { activeShipments, shippingStateOf, updateFromShipments, voidShipments } from '../shipping/shipments'
import { nextId, type Shop } from '../world'
import { goodsAmountOf, reductionOf, taxFor, taxOn, type PricedLine } from './prices'
import { customerRef, holdsOf, needOrderStatus, orderRef } from './refs'
import type { StoredLine, StoredOrder } from './tables'
import { findWarehouses } from './warehouses'

/** Operations on an order. Each one throws a `Refusal` for what the records don't allow, before it changes anything. */

export type NewOrderHead = Omit<StoredOrder, 'order_id' | 'order_sn' | 'order_serial_number' | 'lines' | 'created' | 'status'>

const amountWithoutGifts = (lines: Pick<StoredLine, 'is_gift' | 'total_fee'>[]) => goodsAmountOf(lines.filter((line) => line.is_gift !== 1))

type Reduction = Pick<StoredOrder, 'order_reduction_money' | 'reduction_from'>

/**
 * Returns the reduction for an order's goods. An edited order keeps the reduction that it was granted, as long as the goods
 * still reach its minimum amount and today's offer isn't better.
 */
function reductionFor(shop: Shop, lines: PricedLine[], own?: Reduction): Reduction {
  const amount = amountWithoutGifts(lines)
  const { reduction_money = money(0), reduction_order_money = money(0) } = reductionOf(shop, amount) ?? {}
  return own && compare(amount, own.reduction_from) >= 0 && compare(own.order_reduction_money, reduction_money) >= 0
    ? { order_reduction_money: own.order_reduction_money, reduction_from: own.reduction_from }
    : { order_reduction_money: reduction_money, reduction_from: reduction_order_money }
}

/**
 * Returns the totals of an order. They depend only on the order itself, because its reduction and tax rate were agreed when it
 * was placed.
 */
function totalsOf(order: StoredOrder) {
  const amount = amountWithoutGifts(order.lines)
  const tax_fee = taxOn(amount, order)
  const taxed = order.item_have_tax === 1 ? amount : add(amount, tax_fee)
  const total_payed = subtract(
    add(taxed, order.ship_money),
    add(order.discount_money, order.order_reduction_money, order.coupon_money, order.integral_money),
  )
  if (compare(total_payed, 0) < 0) throw new Refusal('订单金额不能为负数')
  return { count_item: new Set(order.lines.map((line) => line.item_id)).size, tax_fee, total_payed }
}

/** Changes an order, and updates its totals, the goods set aside for it, and what the customer owes. */
export function changeOrder(context: ActionContext, order: StoredOrder, change: Partial<StoredOrder>, remark: string): void {
  const next = Object.assign({}, order, change)
  const isMoved = next.accounting_date !== order.accounting_date
  Object.assign(order, change, totalsOf(next))
  hold(context, orderRef(order), order.status > 0 ? holdsOf(order.lines) : [])
  const [customer, ref] = [customerRef(order), orderRef(order)]
  if (isMoved) changeAccountingDate(context, customer, ref, order.accounting_date)
  setCharge(context, customer, ref, order.status > 0 ? order.total_payed : money(0), bookingDay(context, order))
  updateOrderPayment(context.shop, order)
  log(context, orderRef(order), remark)
}

export function receivePayment(context: ActionContext, order: StoredOrder, amount: Money, payment_method_id: number): void {
  pay(context, customerRef(order), [orderRef(order)], { parts: [{ payment_method_id, money: amount }] })
}

export function createOrder(context: ActionContext, head: NewOrderHead, lines: PricedLine[]): StoredOrder {
  const { world, shop, now } = context
  const order_serial_number = (shop.orders.at(-1)?.order_serial_number ?? 0) + 1
  const order: StoredOrder = {
    ...head,
    order_id: nextId(world),
    order_sn: createNumber('order', context, order_serial_number),
    order_serial_number,
    created: now,
    status: OrderStatus.review,
    lines: [],
  }
  const agreed = { ...reductionFor(shop, lines), ...taxFor(shop, head.is_invoice, head.invoice_type) }
  changeOrder(context, order, { ...agreed, lines: findWarehouses(context, lines, []) }, '新增订单')
  shop.orders.push(order)
  splitOrder(context, order)
  return order
}

export function editLines(context: ActionContext, order: StoredOrder, lines: PricedLine[]): void {
  needOrderStatus(order, OrderStatus.review)
  replaceLines(context, order, lines, {}, '修改订单商品')
}

function replaceLines(context: ActionContext, order: StoredOrder, lines: PricedLine[], change: Partial<StoredOrder>, remark: string): void {
  const former = order.lines
  const shipments = activeShipments(context.shop, order)
  const next = lines.map((line) => ({ ...line, ...shippingStateOf(shipments, line) }))
  protectSentLines(context.shop, former, next)
  changeOrder(
    context,
    order,
    { ...change, ...reductionFor(context.shop, next, order), lines: findWarehouses(context, next, former) },
    remark,
  )
  splitOrder(context, order)
  updateSorting(context.shop, former, order.lines)
  updateFromShipments(context, order)
}

/**
 * Refuses to change what has already left the warehouse: such a line can't be removed, change its unit, or have less than what
 * went out.
 */
function protectSentLines(shop: Shop, former: StoredLine[], lines: PricedLine[]): void {
  for (const { order_item_id, item_sku_id, item_title, type_unit, unit_total, out_total } of former) {
    if (isZero(out_total)) continue
    const line = lines.find((row) => row.order_item_id === order_item_id)
    if (line?.item_sku_id !== item_sku_id) throw new Refusal(`${item_title}已出库，不能删除`)
    if (line.type_unit !== type_unit) throw new Refusal(`${item_title}已出库，不能更换单位`)
    // More weighed goods may have gone out than were ordered, so the ordered quantity is allowed, too.
    if (compare(line.unit_total, out_total) < 0 && compare(line.unit_total, unit_total) < 0)
      throw new Refusal(`${item_title}已出库${plain(out_total)}${goodsOf(shop, item_sku_id)?.unit_name ?? ''}，不能再少`)
  }
}

/**
 * Updates the sorting records of changed lines. A line with a new quantity must be sorted again. With only a new price, the
 * amount from before the sorting is computed anew, because undoing the sorting restores it.
 */
function updateSorting({ sorting: { sorted } }: Shop, former: StoredLine[], lines: StoredLine[]): void {
  for (const line of lines) {
    const [before, found] = [former.find((row) => row.order_item_id === line.order_item_id), sorted[line.order_item_id]]
    if (!before || !found) continue
    if (line.type_unit !== before.type_unit || compare(line.unit_total, before.unit_total)) delete sorted[line.order_item_id]
    else if (compare(line.price, before.price)) found.total_fee = roundMoney(multiply(line.price, pricedQuantity({ ...line, ...found })))
  }
}

/** Returns how a line's goods are to be prepared, as a text that can be compared. */
const wishesOf = ({ remark, field_list }: PricedLine) =>
  JSON.stringify([
    remark || '',
    Object.entries(field_list ?? {})
      .filter(([, value]) => String(value ?? ''))
      .sort(),
  ])

/** Adds lines to an order that is still in review. Lines with the same goods, prepared in the same way, are combined at the newer price. */
export function mergeOrder(
  context: ActionContext,
  order: StoredOrder,
  added: PricedLine[],
  {
    discount_money,
    receiver_remark,
    is_invoice,
    invoice_type,
    invoice,
  }: Pick<NewOrderHead, 'discount_money' | 'receiver_remark' | 'is_invoice' | 'invoice_type' | 'invoice'>,
): void {
  needOrderStatus(order, OrderStatus.review)
  const isSame = (a: PricedLine, b: PricedLine) =>
    a.item_sku_id === b.item_sku_id &&
    a.type_unit === b.type_unit &&
    a.is_bargain === b.is_bargain &&
    a.is_gift === b.is_gift &&
    wishesOf(a) === wishesOf(b)
  const all: PricedLine[] = [...order.lines]
  for (const line of added) {
    const index = all.findIndex((row) => isSame(row, line))
    const held = all[index]
    if (!held) {
      all.push(line)
      continue
    }
    const unit_total = add(held.unit_total, line.unit_total)
    const total_fee = line.is_gift === 1 ? line.total_fee : add(line.total_fee, roundMoney(multiply(line.price, pricedQuantity(held))))
    all[index] = {
      ...line,
      order_item_id: held.order_item_id,
      total: add(held.total, line.total),
      unit_total,
      total_fee,
    }
  }
  const remarks = [order.receiver_remark, receiver_remark].filter(Boolean).join('；')
  replaceLines(
    context,
    order,
    all,
    {
      discount_money: add(order.discount_money, discount_money),
      receiver_remark: remarks,
      ...(is_invoice && !order.is_invoice && { is_invoice, invoice_type, invoice, ...taxFor(context.shop, is_invoice, invoice_type) }),
    },
    '合并新订单的商品',
  )
}

/** Splits an order into shipping bills, one for each split value (like warehouse or brand) of its goods, if the shop does so. */
function splitOrder(context: ActionContext, order: StoredOrder): void {
  const { shop } = context
  if (shop.info.order_split_status === 1) {
    const split_type = Number(shop.info.order_split_type[0])
    for (const line of order.lines) if (!line.split_type) Object.assign(line, { split_type, ...splitValue(shop, line, split_type) })
  }
  updateShipBills(context, order)
}

function splitValue(shop: Shop, line: StoredLine, type: number): { split_value: number; split_value_name: string } {
  const goods = goodsOf(shop, line.item_sku_id)!
  const named = (id: number | undefined, name: string | undefined) => ({ split_value: id ?? 0, split_value_name: name ?? '未分配' })
  const supplier = goods.supplier_list.find((row) => row.is_default) ?? goods.supplier_list[0]
  if (type === 1) return named(line.warehouse_id, shop.warehouses.find((row) => row.warehouse_id === line.warehouse_id)?.name)
  if (type === 2) return named(supplier?.supplier_id, supplier?.supplier_name)
  if (type === 3) return named(goods.brand_id, shop.brands.find((row) => row.brand_id === goods.brand_id)?.name)
  if (type === 4) return named(goods.category_id, shop.categories.find((row) => row.category_id === goods.category_id)?.name)
  const values = shop.orderSettings.custom_value_list
  const value =
    values.find((row) => goods.split_type === 5 && row.split_type_id === goods.split_value) ?? values.find((row) => row.is_default)
  return named(value?.split_type_id, value?.type_value)
}

// ——— the status of an order ———

const step = (from: OrderStatus[], status: OrderStatus, remark: string) => (context: ActionContext, order: StoredOrder) => {
  needOrderStatus(order, ...from)
  order.status = status
  log(context, orderRef(order), remark)
  // An order that was sent back may have been reduced to what had already left. Then it counts as shipped at once.
  updateFromShipments(context, order)
}
export const review = step([OrderStatus.review], OrderStatus.financeReview, '审核订单')
export const financeReview = step([OrderStatus.financeReview], OrderStatus.delivery, '财务审核订单')
export const sendBack = step([OrderStatus.financeReview, OrderStatus.delivery], OrderStatus.review, '退回订单')

/**
 * Ends an order: -20 = the shop voids it, -10 = the customer cancels it. Goods that went out come back into stock, and money
 * received becomes the customer's deposit.
 */
export function voidOrder(
  context: ActionContext,
  order: StoredOrder,
  status: typeof OrderStatus.void | typeof OrderStatus.cancelled = OrderStatus.void,
): void {
  needOrderStatus(order, OrderStatus.review, OrderStatus.completed)
  if (order.lines.some((line) => compare(returnable(context.shop, line), line.out_total) < 0)) throw new Refusal('该订单有退货单，不能作废')
  changeOrder(context, order, { status }, status === OrderStatus.void ? '作废订单' : '客户取消订单')
  voidShipments(context, order)
}

export function deleteOrders({ shop }: ActionContext, orders: StoredOrder[]): void {
  orders.forEach((order) => needOrderStatus(order, OrderStatus.cancelled, OrderStatus.void))
  const ids = orders.map((order) => order.order_id)
  for (const { order_id, order_sn } of orders) shop.deletedOrders[order_id] = order_sn
  shop.orders = shop.orders.filter((order) => !ids.includes(order.order_id))
  shop.shipBills = shop.shipBills.filter((bill) => !ids.includes(bill.order_id))
}
