import { add, compare, divide, multiply, quantity, roundTo, subtract, type Quantity } from '@/common/money'
import { AUXILIARY_UNIT, baseUnits } from '@/common/units'
import type { Logistics, SentOut, Shipment, ShippedLine, WaitingLine } from '@/features/shipping/shipping.api'
import { OrderStatus } from '@/features/order/status'
import { returnedTotal } from '../chargeback/returns'
import { batchesAt, hasExpired, stockAt, stockDoc, type Batch } from '../ledger/stock'
import { staffName, warehouseName } from '../names'
import { shownLine } from '../order/prices'
import { isSplit, openTotal } from '../order/refs'
import type { StoredLine, StoredOrder } from '../order/tables'
import { readJson } from '../requestParams'
import { needRow, Refusal, type Call } from '../handlers'
import type { Shop } from '../world'
import { remainingTotal, type OutRow } from './shipments'
import type { StoredShipment } from './tables'

/** Returns a line with the details of its goods. `unit_name` is the base unit here, not the unit of the line. */
export function goodsLine(shop: Shop, line: StoredLine) {
  const shown = shownLine(shop, line)
  return { ...shown, unit_name: shown.base_unit_name ?? shown.unit_name, item_cover: shown.images ?? [] }
}

/** Like `goodsLine`, for lists of goods to ship. Its units have no id or type: their position tells which one they are. */
export function movedLine(shop: Shop, line: StoredLine) {
  const { unit_info = [], ...shown } = goodsLine(shop, line)
  return {
    ...shown,
    unit_info: unit_info.map(({ name, bsoperation }) => ({ name, bsoperation })) as typeof unit_info,
    return_total: returnedTotal(shop, line),
  }
}

const batchFields = (shop: Shop, line: StoredLine, batch?: Batch) => ({
  shelf_life: shop.goods.find((row) => row.item_id === line.item_id)?.shelf_life || undefined,
  ...(batch && {
    inventory_batch_id: batch.inventory_batch_id,
    stock_batch_sn: batch.stock_batch_sn,
    production_time: batch.production_time,
    maturity_time: batch.maturity_time,
  }),
})

/**
 * Returns the lines that have yet to go out. For a single warehouse, these are the lines set aside there, then lines whose own
 * warehouse can't fill them while this one has some of the goods.
 */
export function waitingLines({ shop, now }: Call, order: StoredOrder, lines: StoredLine[], warehouse_id: unknown): WaitingLine[] {
  const asked = Number(warehouse_id)
  const heldIn = ({ item_sku_id }: StoredLine, place: number) => stockAt(shop, { warehouse_id: place, item_sku_id })?.stock ?? quantity(0)
  const left = order.status === OrderStatus.delivery ? lines.filter((line) => !line.is_out) : []
  const own = left.filter((line) => !asked || line.warehouse_id === asked)
  const helped = left.filter(
    (line) => !own.includes(line) && compare(heldIn(line, line.warehouse_id), openTotal(line)) < 0 && compare(heldIn(line, asked), 0) > 0,
  )
  /** how much of each batch the lines above use up */
  const taken = new Map<Batch, Quantity>()
  return [...own, ...helped].map((line) => {
    const place = asked || line.warehouse_id
    const open = remainingTotal(shop, order, line)
    // No batch is proposed if none has enough: the goods then come from several.
    const batch = batchesAt(shop, { warehouse_id: place, item_sku_id: line.item_sku_id }).find(
      (row) => compare(subtract(row.stock, taken.get(row)), openTotal(line)) >= 0 && !hasExpired(row, now),
    )
    if (batch) taken.set(batch, add(taken.get(batch), openTotal(line)))
    return {
      ...movedLine(shop, line),
      ...batchFields(shop, line, batch),
      ship_bill_item_id: billItemId(line),
      mark_status: isSplit(order) ? line.mark_status : -1,
      sum_total: roundTo(quantity(Number(line.total) - Number(open)), 2),
      max_total: open,
      stock: heldIn(line, place),
      warehouse_sale: line.warehouse_id,
    }
  })
}

/** A bill's lines have ids of their own. */
export const billItemId = ({ order_item_id }: Pick<StoredLine, 'order_item_id'>) => order_item_id + 5_000_000

/** Reads the lines that a phone sends to take goods out of a warehouse. Only weighed goods come with their base units (`unit_total`). */
export function sentRows(call: Call, order: StoredOrder, text: string, warehouse_id: unknown): OutRow[] {
  const { shop } = call
  const place = shop.warehouses.find((row) => row.warehouse_id === Number(warehouse_id) && !row.is_disable)
  if (!place) throw new Refusal('请选择出库仓库')
  const rows = readJson(text) as SentOut[]
  if (!Array.isArray(rows)) throw new Refusal('商品数据格式错误')
  return rows.map(({ order_item_id, total, unit_total, inventory_batch_id }) => {
    const line = needRow(order.lines, 'order_item_id', order_item_id, '订单商品已变更，请刷新后重试')
    const count = quantity(total)
    const isWeighed = line.type_unit === AUXILIARY_UNIT && Number(unit_total)
    // If all that is left goes out, take the exact base units from the line, because its count in a larger unit is rounded.
    const isRest = line.type_unit !== AUXILIARY_UNIT && compare(count, remainingTotal(shop, order, line)) === 0
    const worked = isRest ? openTotal(line) : multiply(count, baseUnits(goodsLine(shop, line)))
    const weight = isWeighed ? quantity(unit_total) : worked
    return {
      order_item_id,
      warehouse_id: place.warehouse_id,
      total: count,
      unit_total: weight,
      inventory_batch_id: inventory_batch_id || undefined,
    }
  })
}

const share = (line: StoredLine, units: Quantity) => roundTo(divide(units, baseUnits(line)), 2)

export function shipmentRecord(shop: Shop, order: StoredOrder, shipment: StoredShipment): Shipment {
  const doc = stockDoc(shop, shipment.stock_id)!
  const isShipped = shipment.is_ship === 1
  const order_ship_list = shipment.lines.map((part): ShippedLine => {
    const line = movedLine(
      shop,
      (shipment.former ?? order.lines).find((row) => row.order_item_id === part.order_item_id)!,
    )
    const none = quantity(0)
    return {
      ...line,
      ...batchFields(
        shop,
        line,
        shop.batches.find((row) => row.inventory_batch_id === part.inventory_batch_id),
      ),
      unit_number: part.total,
      unit_total: part.unit_total,
      // The app's names are misleading: `ship_…` is what waits to be shipped, `stock_…` what has been shipped.
      ship_total: isShipped ? none : part.unit_total,
      ship_unit_total: isShipped ? none : line.type_unit === AUXILIARY_UNIT ? part.total : share(line, part.unit_total),
      stock_total: isShipped ? part.total : none,
      stock_unit_total: isShipped ? part.unit_total : none,
    }
  })
  const { order_ship_id, order_id, is_cancel, is_ship, is_complete, ship_type, cod_money, logistics } = shipment
  return {
    order_ship_id,
    order_id,
    stock_sn: doc.stock_sn,
    warehouse_name: warehouseName(shop, doc.warehouse_id),
    stock_created: doc.add_time,
    stock_name: staffName(shop, doc.buyer_id),
    is_cancel,
    is_ship,
    is_complete,
    is_collection: compare(cod_money, 0) > 0 ? 1 : 0,
    ship_type,
    order_ship_list,
    order_ship_logistics: logistics,
  }
}

export const findShipment = (shop: Shop, id: unknown): StoredShipment => needRow(shop.shipments, 'order_ship_id', id, '出库单不存在')

export function findLogistics(shop: Shop, id: unknown): Logistics {
  const found = shop.shipments.flatMap((row) => row.logistics).find((row) => row.order_ship_logistics_id === Number(id))
  if (!found) throw new Refusal('发货信息不存在')
  return found
}
