import type * as shippingApi from '@/features/shipping/shipping.api'
import { ShipMode } from '@/features/order/status'
import { findOrder } from '../order/checks'
import type { StoredOrder } from '../order/tables'
import { isWithin, search } from '../filters'
import { barePage, done, Refusal, withRight, type Call, type Handlers } from '../handlers'
import { canHandlePickupPoint } from '../staff/scopes'
import { findShipment, shipmentRecord } from './records'
import { receive, shipmentsOf } from './shipments'
import type { StoredShipment } from './tables'

/** Returns the shipments of an order that wait at a pick-up point which the staff member looks after. */
const waitingOf = (call: Call, order: StoredOrder) =>
  canHandlePickupPoint(call, order) && order.ship_mode === ShipMode.pickUp && order.status > 0
    ? shipmentsOf(call.shop, order).filter((row) => !row.is_cancel && row.is_ship === 1 && row.is_complete === -1)
    : []

/** Hands the waiting shipments over to the customer. Does nothing if a colleague has already done so. */
function handOver(call: Call, order: StoredOrder, wanted?: StoredShipment[]): void {
  if (!canHandlePickupPoint(call, order)) throw new Refusal('没有该自提点的核销权限')
  const waiting = waitingOf(call, order).filter((row) => wanted?.includes(row) ?? true)
  if (waiting.length) receive(call, order, waiting)
}

/** Returns the code that the customer is shown, and has to name when they collect their goods. */
const carryCode = ({ order_id }: Pick<StoredOrder, 'order_id'>) => String((order_id * 7919) % 1_000_000).padStart(6, '0')

type Pickups = 'verificationCenter' | 'batchVerification' | 'getOrderVerificationList' | 'batchVerificationByOrderShipId'

/** Orders that their customers collect at a pick-up point. */
export const pickups: Pick<Handlers<typeof shippingApi>, Pickups> = withRight('verification_center', {
  verificationCenter({ carry_code = '', search: text = '', start_time, end_time, ...query }, call) {
    const matches = search('name', 'carry_name', 'carry_contact', 'order_sn', 'consignee_mobile')
    const found = call.shop.orders.filter(
      (order) =>
        waitingOf(call, order).length > 0 &&
        (!carry_code || carryCode(order) === carry_code || order.consignee_mobile.endsWith(carry_code)) &&
        matches(order, text) &&
        isWithin(order.created, start_time, end_time),
    )
    return barePage(found.reverse(), query)
  },
  batchVerification({ order_ids }, call) {
    for (const id of order_ids) handOver(call, findOrder(call.shop, id))
    return done('核销成功')
  },
  getOrderVerificationList({ order_id }, { shop }) {
    const order = findOrder(shop, order_id)
    const shipments = shipmentsOf(shop, order).filter((row) => !row.is_cancel && row.is_ship === 1)
    const rows = shipments
      .map((row) => shipmentRecord(shop, order, row))
      .map(({ order_ship_id, stock_sn, stock_created, is_complete, order_ship_list }) => ({
        order_ship_id,
        stock_sn,
        created: stock_created,
        is_complete,
        order_ship_list: order_ship_list.map((line) => ({
          ...line,
          sku_sn: line.sku_sn ?? '',
          sku_name: line.sku_name ?? '',
          unit_name: line.unit_name ?? '',
        })),
      }))
    return {
      consignee_name: order.consignee_name,
      consignee_mobile: order.consignee_mobile,
      organiser_name: order.carry_contact,
      order_ship_list: rows,
    }
  },
  batchVerificationByOrderShipId({ order_ship_ids }, call) {
    const wanted = order_ship_ids.map((row) => findShipment(call.shop, typeof row === 'object' ? row.order_ship_id : row))
    for (const order of new Set(wanted.map((row) => findOrder(call.shop, row.order_id)))) handOver(call, order, wanted)
    return done('核销成功')
  },
})
