import { add, compare, isZero, money, multiply, quantity, roundMoney, subtract, sum, type Money, type Quantity } from '@/common/money'
import { getTotal } from '@/common/units'
import type { OrderStatus, Progress } from '@/features/order/order'
import { goodsAmountOf, reductionOf, taxOn, taxRate, type PricedLine } from './order/prices'
import type { ShipBill, StoredLine, StoredOrder } from './order/tables'
import { Refusal, type Call } from './serve'
import { nextId, type Shop } from './world'

/**
 * The only code that moves stock, money and statuses, gives numbers and writes logs. Every operation refuses what the
 * records don't allow before it changes anything.
 */
export type Entry = Pick<Call, 'world' | 'shop' | 'staff' | 'now'>

/** "DD-20240305-0012": the letters tell the kind of document, and scanners go by them. */
export function numberOf(prefix: 'DD' | 'FH' | 'RK' | 'CK', { now }: Entry, serial: number): string {
  return `${prefix}-${now.slice(0, 10).replaceAll('-', '')}-${String(serial).padStart(4, '0')}`
}

function log({ shop, staff, now }: Entry, { order_id }: StoredOrder, remark: string): void {
  shop.orderLogs.push({ order_id, created: now, true_name: staff.true_name, remark })
}

// ——— stock ———

/** Puts goods into stock, or takes them out below 0. */
export function moveStock({ shop, now }: Entry, warehouse_id: number, item_sku_id: number, total: Quantity, document_sn: string): void {
  const row = stockRow(shop, warehouse_id, item_sku_id)
  row.stock = add(row.stock, total)
  shop.movements.push({ warehouse_id, item_sku_id, total, document_sn, created: now })
}

function stockRow(shop: Shop, warehouse_id: number, item_sku_id: number) {
  let row = shop.stock.find((other) => other.warehouse_id === warehouse_id && other.item_sku_id === item_sku_id)
  if (!row) shop.stock.push((row = { warehouse_id, item_sku_id, stock: quantity(0), locked: quantity(0) }))
  return row
}

const minus = (total: Quantity): Quantity => subtract(quantity(0), total)

/** Sets goods aside for a line, or gives them free again. */
function lock(shop: Shop, line: StoredLine, total: Quantity): void {
  const row = stockRow(shop, line.warehouse_id, line.item_sku_id)
  row.locked = add(row.locked, total)
}

/** Finds a warehouse for each line and sets its goods aside. Where nothing may go out beyond stock, all must be there. */
function setAside(shop: Shop, lines: PricedLine[], id: () => number): StoredLine[] {
  const short: object[] = []
  const stored = lines.map((line): StoredLine => {
    const rows = shop.stock.filter((row) => row.item_sku_id === line.item_sku_id)
    const free = rows.map((row) => subtract(row.stock, row.locked))
    const best = free.reduce((found, left, index) => (compare(left, free[found]) > 0 ? index : found), 0)
    const left = free[best] ?? quantity(0)
    const isShort = compare(left, line.unit_total) < 0
    if (isShort && shop.info.exceed_inventory_stockout !== 1) {
      const error_msg = compare(left, 0) > 0 ? `库存不足，仅剩${Number(left)}` : '已售罄'
      short.push({ item_title: line.item_title, item_sku: line.sku_name, item_sku_sn: line.sku_sn, error_msg })
    }
    const warehouse_id = rows[best]?.warehouse_id ?? shop.warehouses[0].warehouse_id
    const set = { ...line, order_item_id: id(), warehouse_id, mark_status: isShort ? 2 : 1 } as StoredLine
    lock(shop, set, set.unit_total)
    return set
  })
  if (!short.length) return stored
  release(shop, stored)
  throw new Refusal(short)
}

const release = (shop: Shop, lines: StoredLine[]) => lines.forEach((line) => lock(shop, line, subtract(line.out_total, line.unit_total)))

// ——— money ———

/** Sums the order up anew, and with it what its customer owes. */
function total(shop: Shop, order: StoredOrder): void {
  const goods = order.lines.filter((line) => line.is_gift !== 1)
  const amount = goodsAmountOf(goods)
  order.count_item = new Set(order.lines.map((line) => line.item_id)).size
  order.order_reduction_money = reductionOf(shop, amount)?.reduction_money ?? money(0)
  order.tax_rate = order.is_invoice ? taxRate(shop, order.invoice_type) : '0.00'
  order.item_have_tax = shop.orderSettings.invoice.item_have_tax
  order.tax_fee = taxOn(shop, amount, order.tax_rate)
  const taxed = order.item_have_tax === 1 ? amount : add(amount, order.tax_fee)
  const payed = subtract(add(taxed, order.ship_money), add(order.discount_money, order.order_reduction_money, order.coupon_money, order.integral_money))
  if (compare(payed, 0) < 0) throw new Refusal('订单金额不能为负数')
  order.total_payed = payed
  order.paid_money = sum(shop.receipts.filter((row) => row.order_id === order.order_id), (row) => row.money)
  order.unpaid_money = order.status < 0 ? money(0) : subtract(payed, order.paid_money)
  order.finance_status = isZero(payed) ? 4 : compare(order.paid_money, payed) >= 0 ? 3 : compare(order.paid_money, 0) > 0 ? 2 : 1
  if ('presell_paid' in order.order_presell) {
    const isBegun = compare(order.paid_money, 0) > 0
    Object.assign(order.order_presell, { presell_paid: order.paid_money, deposit_status: isBegun ? 2 : 1, final_pay_status: order.finance_status >= 3 ? 3 : 1 })
  }
  settle(shop, order.wholesaler_id)
}

/** What a customer owes, and since when. */
function settle(shop: Shop, wholesaler_id: number): void {
  const customer = shop.customers.find((row) => row.wholesaler_id === wholesaler_id)
  if (!customer) return
  const debt = shop.openingDebts[wholesaler_id]
  const opening = debt && !isZero(debt.money) ? debt : undefined
  const open = shop.orders.filter((row) => row.wholesaler_id === wholesaler_id && compare(row.unpaid_money, 0) > 0)
  const since = [...(opening ? [opening.since] : []), ...open.map((row) => row.accounting_date)]
  customer.use_credit_money = add(opening?.money ?? money(0), ...open.map((row) => row.unpaid_money))
  customer.owed_since = since.sort()[0] ?? ''
}

/** What a customer owed before his first order here. */
export function openDebt(shop: Shop, wholesaler_id: number, money: Money, since: string): void {
  shop.openingDebts[wholesaler_id] = { money, since }
  settle(shop, wholesaler_id)
}

/** What a customer has paid beyond the amount due becomes his deposit. */
function giveBack(entry: Entry, order: StoredOrder, due: Money): void {
  const surplus = subtract(order.paid_money, due)
  if (compare(surplus, 0) <= 0) return
  const customer = entry.shop.customers.find((row) => row.wholesaler_id === order.wholesaler_id)
  if (customer) customer.advance = add(customer.advance, surplus)
  receive(entry, order, subtract(money(0), surplus), 1)
}

/** Books money received for an order, or given back below 0. */
export function receive(entry: Entry, order: StoredOrder, amount: Money, payment_method_id: number): void {
  const { world, shop, now } = entry
  if (compare(amount, order.unpaid_money) > 0) throw new Refusal('收款金额不能大于待收金额')
  shop.receipts.push({ receipt_id: nextId(world), order_id: order.order_id, wholesaler_id: order.wholesaler_id, money: amount, payment_method_id, created: now })
  total(shop, order)
  log(entry, order, compare(amount, 0) < 0 ? `退回货款${Number(subtract(money(0), amount))}元` : `收款${Number(amount)}元`)
}

// ——— orders ———

export type OrderHead = Omit<StoredOrder, 'order_id' | 'order_sn' | 'order_serial_number' | 'lines' | 'created' | 'status'>

export function createOrder(entry: Entry, head: OrderHead, lines: PricedLine[]): StoredOrder {
  const { world, shop, now } = entry
  const order_serial_number = (shop.orders.at(-1)?.order_serial_number ?? 0) + 1
  const order: StoredOrder = {
    ...head,
    order_id: nextId(world),
    order_sn: numberOf('DD', entry, order_serial_number),
    order_serial_number,
    created: now,
    status: 10,
    lines: [],
  }
  fill(entry, order, lines)
  shop.orders.push(order)
  settle(shop, order.wholesaler_id)
  log(entry, order, '新增订单')
  return order
}

/** Gives an order new content. Its lines get new ids, so that whoever still edits the former ones is told. */
function fill(entry: Entry, order: StoredOrder, lines: PricedLine[]): void {
  const { world, shop } = entry
  const before = order.lines
  release(shop, before)
  try {
    order.lines = setAside(shop, lines, () => nextId(world))
    total(shop, order)
  } catch (error) {
    if (order.lines !== before) release(shop, order.lines)
    order.lines = before
    before.forEach((line) => lock(shop, line, subtract(line.unit_total, line.out_total)))
    if (before.length) total(shop, order)
    throw error
  }
  split(entry, order)
}

export function editLines(entry: Entry, order: StoredOrder, lines: PricedLine[]): void {
  needStatus(order, 10)
  fill(entry, order, lines)
  log(entry, order, '修改订单商品')
  giveBack(entry, order, order.total_payed)
}

/** Lines join an open order; the same goods are added up at the newer price. */
export function mergeOrder(entry: Entry, order: StoredOrder, added: PricedLine[], { discount_money, receiver_remark }: { discount_money: Money; receiver_remark: string }): void {
  needStatus(order, 10)
  const isSame = (a: PricedLine, b: PricedLine) =>
    a.item_sku_id === b.item_sku_id && a.type_unit === b.type_unit && a.is_bargain === b.is_bargain && a.is_gift === b.is_gift
  const joined = added.map((line) => {
    const held = order.lines.find((row) => isSame(row, line))
    if (!held) return line
    const unit_total = add(held.unit_total, line.unit_total)
    const total_fee = line.is_gift === 1 ? line.total_fee : add(line.total_fee, roundMoney(multiply(line.price, getTotal(held))))
    return { ...line, total: add(held.total, line.total), unit_total, total_fee, remark: line.remark || held.remark }
  })
  const before = order.discount_money
  order.discount_money = add(before, discount_money)
  try {
    fill(entry, order, [...order.lines.filter((held) => !added.some((line) => isSame(held, line))), ...joined])
  } catch (error) {
    order.discount_money = before
    total(entry.shop, order)
    throw error
  }
  order.receiver_remark = [order.receiver_remark, receiver_remark].filter(Boolean).join('；')
  log(entry, order, '合并新订单的商品')
  giveBack(entry, order, order.total_payed)
}

/** Changes fields of an order's head; amounts follow. */
export function changeOrder(entry: Entry, order: StoredOrder, change: Partial<StoredOrder>, remark: string): void {
  const before = { ...order }
  Object.assign(order, change)
  try {
    total(entry.shop, order)
  } catch (error) {
    Object.assign(order, before)
    throw error
  }
  log(entry, order, remark)
  giveBack(entry, order, order.total_payed)
}

/** Cuts an order into the parts that are shipped together, one for each split value of its goods. */
function split(entry: Entry, order: StoredOrder): void {
  const { shop } = entry
  if (shop.info.order_split_status === 1) {
    const split_type = Number(shop.info.order_split_type[0])
    for (const line of order.lines) Object.assign(line, { split_type, ...splitValue(shop, line, split_type) })
  }
  cutBills(entry, order)
}

function cutBills(entry: Entry, order: StoredOrder): void {
  const { world, shop, now } = entry
  shop.shipBills = shop.shipBills.filter((bill) => bill.order_id !== order.order_id)
  if (shop.info.order_split_status !== 1) return void (order.mark_status = -1)
  const bills: ShipBill[] = []
  for (const { split_type = 0, split_value = 0, split_value_name = '', mark_status } of order.lines) {
    const bill = bills.find((row) => row.split_type === split_type && row.split_value === split_value)
    if (bill) bill.mark_status = bill.mark_status === 2 ? 2 : mark_status
    else {
      const ship_bill_id = nextId(world)
      const ship_bill_sn = numberOf('FH', entry, ship_bill_id)
      bills.push({ ship_bill_id, ship_bill_sn, order_id: order.order_id, split_type, split_value, split_value_name, mark_status, created: now })
    }
  }
  shop.shipBills.push(...bills)
  order.mark_status = order.lines.some((line) => line.mark_status === 2) ? 2 : 1
}

/** Has somebody else deliver a short line. */
export function reassign(entry: Entry, order: StoredOrder, line: StoredLine, mark: Required<Pick<StoredLine, 'split_type' | 'split_value' | 'split_value_name'>>): void {
  const { shop } = entry
  if (shop.info.order_split_status !== 1 || line.mark_status !== 2) throw new Refusal('该商品不缺货，无需改派')
  const open = subtract(line.unit_total, line.out_total)
  line.mark_status = 1
  if (mark.split_type === 1) {
    lock(shop, line, minus(open))
    line.warehouse_id = mark.split_value
    lock(shop, line, open)
    const { stock, locked } = stockRow(shop, line.warehouse_id, line.item_sku_id)
    if (compare(stock, locked) < 0) line.mark_status = 2
  }
  Object.assign(line, mark)
  cutBills(entry, order)
  log(entry, order, `${line.item_title}改派至${mark.split_value_name}`)
}

function splitValue(shop: Shop, line: StoredLine, type: number): { split_value: number; split_value_name: string } {
  const goods = shop.goods.find((row) => row.item_id === line.item_id)!
  const named = (id: number | undefined, name: string | undefined) => ({ split_value: id ?? 0, split_value_name: name ?? '未分配' })
  const supplier = goods.supplier_list.find((row) => row.is_default) ?? goods.supplier_list[0]
  if (type === 1) return named(line.warehouse_id, shop.warehouses.find((row) => row.warehouse_id === line.warehouse_id)?.name)
  if (type === 2) return named(supplier?.supplier_id, supplier?.supplier_name)
  if (type === 3) return named(goods.brand_id, shop.brands.find((row) => row.brand_id === goods.brand_id)?.name)
  if (type === 4) return named(goods.category_id, shop.categories.find((row) => row.category_id === goods.category_id)?.name)
  const values = shop.orderSettings.custom_value_list
  const value = values.find((row) => goods.split_type === 5 && row.split_type_id === goods.split_value) ?? values.find((row) => row.is_default)
  return named(value?.split_type_id, value?.type_value)
}

// ——— an order's way through the house ———

function needStatus(order: StoredOrder, ...allowed: OrderStatus[]): void {
  if (!allowed.includes(order.status)) throw new Refusal('订单状态已变更，请刷新后重试')
}

export function review(entry: Entry, order: StoredOrder): void {
  needStatus(order, 10)
  order.status = 20
  log(entry, order, '审核订单')
}

export function financeReview(entry: Entry, order: StoredOrder): void {
  needStatus(order, 20)
  order.status = 30
  log(entry, order, '财务审核订单')
}

export function sendBack(entry: Entry, order: StoredOrder): void {
  needStatus(order, 20, 30)
  if (order.stock_status !== 1) throw new Refusal('订单商品已出库，不能退回')
  order.status = 10
  log(entry, order, '退回订单')
}

/**
 * Ends an order: -20 the shop voids it, -10 its customer calls it off. Goods that went out come back into stock, money
 * received becomes the customer's deposit.
 */
export function voidOrder(entry: Entry, order: StoredOrder, status: -20 | -10 = -20): void {
  needStatus(order, 10, 50)
  const { shop } = entry
  release(shop, order.lines)
  for (const line of order.lines) {
    if (compare(line.out_total, 0) > 0) moveStock(entry, line.warehouse_id, line.item_sku_id, line.out_total, order.order_sn)
    line.out_total = line.ship_total = quantity(0)
  }
  giveBack(entry, order, money(0))
  for (const bill of shop.shipBills) if (bill.order_id === order.order_id) bill.mark_status = -1
  order.status = status
  order.stock_status = order.ship_status = 1
  order.is_can_return_order = -1
  total(shop, order)
  log(entry, order, status === -20 ? '作废订单' : '客户取消订单')
}

export function deleteOrders({ shop }: Entry, orders: StoredOrder[]): void {
  orders.forEach((order) => needStatus(order, -10, -20))
  const ids = orders.map((order) => order.order_id)
  shop.orders = shop.orders.filter((order) => !ids.includes(order.order_id))
  shop.shipBills = shop.shipBills.filter((bill) => !ids.includes(bill.order_id))
}

const progress = (lines: StoredLine[], done: (line: StoredLine) => Quantity): Progress =>
  lines.every((line) => compare(done(line), line.unit_total) >= 0) ? 3 : lines.some((line) => compare(done(line), 0) > 0) ? 2 : 1

/** Takes lines of a reviewed order out of stock. */
export function putOut(entry: Entry, order: StoredOrder, lines = order.lines): void {
  needStatus(order, 30)
  for (const line of lines) {
    const left = subtract(line.unit_total, line.out_total)
    lock(entry.shop, line, minus(left))
    moveStock(entry, line.warehouse_id, line.item_sku_id, minus(left), order.order_sn)
    line.out_total = line.unit_total
  }
  order.stock_status = progress(order.lines, (line) => line.out_total)
  log(entry, order, order.stock_status === 3 ? '订单出库' : '订单部分出库')
}

/** Sends off what has gone out of stock. */
export function ship(entry: Entry, order: StoredOrder, lines = order.lines): void {
  needStatus(order, 30)
  for (const line of lines) line.ship_total = line.out_total
  order.ship_status = progress(order.lines, (line) => line.ship_total)
  if (order.ship_status === 3) Object.assign(order, { status: 40, is_can_return_order: 1 })
  log(entry, order, order.ship_status === 3 ? '订单发货' : '订单部分发货')
}

export function complete(entry: Entry, order: StoredOrder): void {
  needStatus(order, 40)
  order.status = 50
  order.complated = entry.now
  log(entry, order, '确认收货')
}
