import { compare, isZero, money, quantity, subtract, sum, type Quantity } from '@/common/money'
import type { ShipForm } from '@/features/shipping/shipping.api'
import { ShipMode, Progress, OrderStatus } from '@/features/order/status'
import { salesWarehouses } from '../goods/records'
import { groupBy, log, type ActionContext } from '../ledger/documents'
import { hold, move, needStock, needUnexpired, plan, stockAt, stockDoc, undoMove } from '../ledger/stock'
import { createIndex } from '../tableIndex'
import { readAmount } from '../order/checks'
import type { PricedLine } from '../order/prices'
import { customerRef, holdsOf, isSplit, needOrderStatus, openTotal, orderRef } from '../order/refs'
import type { StoredLine, StoredOrder } from '../order/tables'
import { needRow, Refusal } from '../handlers'
import { nextId, type Shop } from '../world'
import { billOf } from './bills'
import type { ShipmentLine, StoredShipment } from './tables'

const shipmentsBy = createIndex<StoredShipment>((row) => [row.order_id])
export const shipmentsOf = (shop: Shop, { order_id }: Pick<StoredOrder, 'order_id'>) => [...shipmentsBy(shop.shipments, order_id)]
export const activeShipments = (shop: Shop, order: StoredOrder) => shipmentsOf(shop, order).filter((row) => !row.is_cancel)

/** Returns how much of a line has yet to go out, in the unit of the line. */
export function remainingTotal(shop: Shop, order: StoredOrder, line: StoredLine): Quantity {
  return line.is_out
    ? quantity(0)
    : subtract(
        line.total,
        sum(partsOf(activeShipments(shop, order), line), (part) => part.total),
      )
}

const partsOf = (shipments: StoredShipment[], { order_item_id }: Pick<PricedLine, 'order_item_id'>) =>
  shipments.flatMap((row) => row.lines).filter((part) => part.order_item_id === order_item_id)

/** A quantity of goods to take out of a warehouse. */
export interface OutRow extends ShipmentLine {
  warehouse_id: number
}

/**
 * Returns all that is left of some lines. The goods come from the warehouse where they are set aside, or all from `warehouse_id`.
 * Lines of a split order that are marked as short are left out.
 */
export const remainingRows = (shop: Shop, order: StoredOrder, lines = order.lines, warehouse_id?: number): OutRow[] =>
  lines
    .filter((line) => line.mark_status !== 2 || !isSplit(order))
    .map((line) => ({
      order_item_id: line.order_item_id,
      warehouse_id: warehouse_id ?? line.warehouse_id,
      total: remainingTotal(shop, order, line),
      unit_total: openTotal(line),
    }))
    .filter((row) => !isZero(row.unit_total))

/**
 * Like `remainingRows`, for users who take out many documents at once. Refuses documents with nothing left, and goods that the
 * chosen warehouse lacks while another has them, even if the shop allows negative stock.
 */
export function needRemainingRows(shop: Shop, order: StoredOrder, lines: StoredLine[], warehouse_id?: number): OutRow[] {
  const rows = remainingRows(shop, order, lines, warehouse_id)
  if (!rows.length) throw new Refusal(lines.every((line) => isZero(openTotal(line))) ? '商品已全部出库' : '未出库的商品已标记缺货')
  for (const { order_item_id, unit_total } of warehouse_id ? rows : []) {
    const { item_sku_id, item_title } = lines.find((line) => line.order_item_id === order_item_id)!
    const hasIt = (place: { warehouse_id: number }) =>
      compare(stockAt(shop, { warehouse_id: place.warehouse_id, item_sku_id })?.stock, unit_total) >= 0
    const other = hasIt({ warehouse_id: warehouse_id! }) ? undefined : salesWarehouses(shop).find(hasIt)
    if (other) throw new Refusal(`${item_title}在所选仓库库存不足，可从${other.name}出库`)
  }
  return rows
}

/** Takes out goods that staff have chosen. Unlike `putOut`, it refuses expired goods unless their batch was chosen. */
export function putOutChosen(context: ActionContext, order: StoredOrder, rows: OutRow[]): StoredShipment[] {
  needUnexpired(
    context,
    rows.map((row) => ({
      ...row,
      item_sku_id: order.lines.find((line) => line.order_item_id === row.order_item_id)?.item_sku_id ?? 0,
      total: row.unit_total,
    })),
  )
  return putOut(context, order, rows)
}

/**
 * Takes goods of a reviewed order out of stock, with one shipment for each warehouse and, in a split order, for each shipping
 * bill. If the shop has no separate step for shipping, the goods count as shipped at once.
 */
export function putOut(
  context: ActionContext,
  order: StoredOrder,
  rows = remainingRows(context.shop, order),
  is_ship: StoredShipment['is_ship'] = context.shop.orderSettings.process.ship === 1 ? -1 : 1,
): StoredShipment[] {
  needOrderStatus(order, OrderStatus.delivery)
  const { shop, world } = context
  if (!rows.length) throw new Refusal('请填写出库数量')
  const lineOf = ({ order_item_id }: ShipmentLine) => needRow(order.lines, 'order_item_id', order_item_id, '订单商品已变更，请刷新后重试')
  for (const row of rows) {
    const line = lineOf(row)
    if (compare(row.total, 0) < 0 || compare(row.unit_total, 0) <= 0) throw new Refusal(`${line.item_title}的出库数量必须大于0`)
    if (compare(row.total, remainingTotal(shop, order, line)) > 0) throw new Refusal(`${line.item_title}的出库数量大于剩余数量`)
    if (line.mark_status === 2 && isSplit(order)) throw new Refusal(`${line.item_title}已标记缺货`)
  }
  const goodsOf = (row: OutRow) => ({
    item_sku_id: lineOf(row).item_sku_id,
    total: row.unit_total,
    inventory_batch_id: row.inventory_batch_id,
  })
  needStock(
    shop,
    rows.map((row) => ({ ...goodsOf(row), warehouse_id: row.warehouse_id })),
  )

  const groups = groupBy(rows, (row) => `${row.warehouse_id}/${billOf(shop, order, lineOf(row))?.ship_bill_id}`)
  const made = [...groups.values()].map((group): StoredShipment => {
    const doc = plan(context, 'out', {
      reason: 'sale',
      warehouse_id: group[0].warehouse_id,
      source: orderRef(order),
      partner: customerRef(order),
      lines: group.map(goodsOf),
    })
    move(context, doc)
    const lines = group.map(({ order_item_id, total, unit_total, inventory_batch_id }) => ({
      order_item_id,
      total,
      unit_total,
      inventory_batch_id,
    }))
    return {
      order_ship_id: nextId(world),
      order_id: order.order_id,
      stock_id: doc.stock_id,
      is_cancel: 0,
      is_ship,
      is_complete: -1,
      ship_type: '',
      cod_money: money(0),
      returned: [],
      lines,
      logistics: [],
    }
  })
  shop.shipments.push(...made)
  updateFromShipments(context, order)
  log(context, orderRef(order), order.stock_status === Progress.all ? '订单出库' : '订单部分出库')
  return made
}

/** Returns how much of a line has gone out and been shipped, according to the shipments of its order. */
export function shippingStateOf<L extends PricedLine>(shipments: StoredShipment[], line: L) {
  const [gone, sent] = [shipments, shipments.filter((row) => row.is_ship === 1)].map((rows) => partsOf(rows, line))
  const isAll = (parts: ShipmentLine[]) =>
    parts.length > 0 &&
    (compare(
      sum(parts, (part) => part.total),
      line.total,
    ) >= 0 ||
      compare(
        sum(parts, (part) => part.unit_total),
        line.unit_total,
      ) >= 0)
  return {
    out_total: sum(gone, (part) => part.unit_total),
    ship_total: sum(sent, (part) => part.unit_total),
    is_out: isAll(gone),
    is_shipped: isAll(sent),
  }
}

/** Updates an order's lines, the goods set aside for it, and its status from its shipments. */
export function updateFromShipments(context: ActionContext, order: StoredOrder): void {
  const { shop, now } = context
  const { completed } = shop.orderSettings.process
  const out = activeShipments(shop, order)
  for (const line of order.lines) Object.assign(line, shippingStateOf(out, line))
  hold(context, orderRef(order), order.status > 0 ? holdsOf(order.lines) : [])
  order.stock_status = stockStatus(order.lines)
  order.ship_status = shipStatus(order.lines)
  if (order.status < OrderStatus.delivery) return
  const isReceived = completed !== 1 || out.every((row) => row.is_complete === 1)
  const status = order.ship_status !== Progress.all ? OrderStatus.delivery : isReceived ? OrderStatus.completed : OrderStatus.shipped
  Object.assign(order, { status, complated: status === OrderStatus.completed ? order.complated || now : '' })
}

const progress = (lines: StoredLine[], isDone: (line: StoredLine) => unknown, begun: (line: StoredLine) => Quantity): Progress =>
  lines.length && lines.every(isDone) ? Progress.all : lines.some((line) => !isZero(begun(line))) ? Progress.partly : Progress.none
export const stockStatus = (lines: StoredLine[]) =>
  progress(
    lines,
    (line) => line.is_out,
    (line) => line.out_total,
  )
export const shipStatus = (lines: StoredLine[]) =>
  progress(
    lines,
    (line) => line.is_shipped,
    (line) => line.ship_total,
  )

/** How goods are sent: the form without the ids of what is sent. Only `ship_type` is required. */
export type ShippingDetails = Partial<Omit<ShipForm, 'order_id' | 'ship_bill_id' | 'order_ship_id' | 'ship_type'>> & {
  ship_type: 1 | 2 | 3
}

export function ship(
  context: ActionContext,
  order: StoredOrder,
  shipments: StoredShipment[],
  details: ShippingDetails = { ship_type: 3 },
): void {
  needOrderStatus(order, OrderStatus.delivery)
  const waiting = shipments.filter((row) => !row.is_cancel && row.is_ship === -1)
  if (!waiting.length) throw new Refusal('没有待发货的商品')
  const parcels = checkedParcels(context, details)
  for (const row of waiting) {
    const { stock_sn } = stockDoc(context.shop, row.stock_id)!
    row.logistics = parcels.map((express_sn, index) => ({
      order_ship_logistics_id: nextId(context.world),
      stock_sn,
      logistics_type: parcels.length < 2 ? 1 : index ? 3 : 2,
      ship_time: details.ship_time || context.now,
      express_name: details.ship_type === 3 ? '自配' : (details.express_name ?? ''),
      company_sn: details.ship_type === 3 ? '' : (details.company_sn ?? ''),
      express_sn,
      is_subscribe: details.ship_type !== 3 && Number(details.is_subscribe) === 1 && express_sn ? 1 : 0,
      shipper_id: details.shipper_id ?? '',
      deliver_name: details.deliver_name || context.staff.true_name,
      deliver_mobile: details.deliver_mobile || context.staff.mobile,
      deliver_remark: details.deliver_remark ?? '',
      deliver_img: details.deliver_img ?? [],
      receiver_province: order.receiver_province,
      receiver_city: order.receiver_city,
      receiver_district: order.receiver_district,
      receiver_address: order.receiver_address,
    }))
    Object.assign(row, { is_ship: 1, ship_type: details.ship_type, cod_money: row === waiting[0] ? money(details.cod_money) : money(0) })
  }
  if (details.ship_type === 3 && order.ship_mode === ShipMode.delivery) createDeliveryTask(context, waiting, details)
  updateFromShipments(context, order)
  log(context, orderRef(order), order.ship_status === Progress.all ? '订单发货' : '订单部分发货')
}

/** Creates the delivery task of the shop's own driver, with an invented position on the way to the customer. */
function createDeliveryTask(
  { world, shop, staff, now }: ActionContext,
  loaded: StoredShipment[],
  { deliver_name, deliver_mobile }: ShippingDetails,
): void {
  const delivery_task_id = nextId(world)
  const place = { latitude: 28.15 + (delivery_task_id % 90) / 1000, longitude: 112.93 + (delivery_task_id % 110) / 1000 }
  const driver = {
    manage_name: deliver_name || staff.true_name,
    manage_mobile: deliver_mobile || staff.mobile,
    car_number: `湘A·D${10000 + (delivery_task_id % 89999)}`,
  }
  const [{ order_id }] = loaded
  const shipments = loaded.map((row) => row.order_ship_id)
  shop.deliveryTasks.push({ delivery_task_id, order_id, shipments, created: now, delivery_status: 1, track_status: 1, ...place, ...driver })
}

/**
 * Checks how goods are sent, and returns the waybill number of each parcel, '' if it has none. For waybills made from a template
 * (`ship_type` 1), the numbers are generated like a carrier's.
 */
function checkedParcels(
  { world, shop }: ActionContext,
  { ship_type, express_sheet_id, express_name, express_sn, quantity: count = 1, cod_money, insure_money }: ShippingDetails,
): string[] {
  readAmount(cod_money, '代收货款金额')
  readAmount(insure_money, '保价金额')
  if (ship_type === 3) return ['']
  if (ship_type === 2) {
    if (!express_name) throw new Refusal('请选择物流公司，自己送货请选“自配”')
    return [express_sn?.trim() ?? '']
  }
  needRow(shop.waybills, 'express_sheet_id', express_sheet_id, '请选择面单模板')
  if (!Number.isInteger(Number(count)) || Number(count) < 1 || Number(count) > 50) throw new Refusal('请填写正确的包裹数')
  return Array.from({ length: Number(count) }, () => `SF${String(1_500_000_000 + nextId(world) * 7)}`)
}

/** Marks shipments as received by the customer. */
export function receive(context: ActionContext, order: StoredOrder, shipments: StoredShipment[], image?: string): void {
  needOrderStatus(order, OrderStatus.delivery, OrderStatus.shipped)
  const arrived = shipments.filter((row) => !row.is_cancel && row.is_ship === 1 && row.is_complete === -1)
  if (!arrived.length) throw new Refusal('没有待收货的商品')
  for (const row of arrived) Object.assign(row, { is_complete: 1, image })
  // A delivery task is finished when all its shipments have been received. Another task for the same customer may still be under way.
  const isThere = (id: number) => activeShipments(context.shop, order).every((row) => row.order_ship_id !== id || row.is_complete === 1)
  for (const task of context.shop.deliveryTasks)
    if (task.order_id === order.order_id && task.shipments.every(isThere)) Object.assign(task, { delivery_status: 3, track_status: 2 })
  updateFromShipments(context, order)
  log(context, orderRef(order), '确认收货')
}

/** Voids a shipment that hasn't been shipped yet, and puts its goods back into stock. */
export function voidShipment(context: ActionContext, order: StoredOrder, shipment: StoredShipment): void {
  if (shipment.is_cancel) throw new Refusal('该出库单已作废')
  if (shipment.is_ship === 1) throw new Refusal('该出库单已发货，不能作废')
  returnToStock(context, order, shipment)
  updateFromShipments(context, order)
  log(context, orderRef(order), '作废出库单')
}

/** Voids all shipments of a voided order, and puts their goods back into stock. */
export function voidShipments(context: ActionContext, order: StoredOrder): void {
  for (const shipment of activeShipments(context.shop, order)) returnToStock(context, order, shipment)
  updateFromShipments(context, order)
}

function returnToStock(context: ActionContext, { lines }: StoredOrder, shipment: StoredShipment): void {
  undoMove(context, stockDoc(context.shop, shipment.stock_id)!)
  Object.assign(shipment, { is_cancel: 1, former: lines })
}
