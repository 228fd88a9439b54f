import type { Reply } from '@/kit/request'
import type { Route, RouteFor } from '@/kit/routes'
import type { Shipment, WaitingLine } from './shipping.api'

/** Whose goods leave the house: an order's, or those of one bill of a split order. */
export interface Sender {
  /** travels along when its shipments are shipped and received */
  key: { order_id: number } | { ship_bill_id: number }
  waiting: (query: { warehouse_id: number | '' }) => Promise<Reply<WaitingLine[]>>
  shipments: () => Promise<Reply<Shipment[]>>
  putOut: (goods: { warehouse_id: number | ''; item_info: string }) => Promise<Reply>
  /** Where it is said how a shipment leaves. */
  shipRoute: Route
  editRoute: RouteFor<{ order_ship_logistics_id: number }>
  /** Its goods go out by their bills, and only there. */
  isSplit?: boolean
  /** Asked before a shipment is voided. */
  mayVoid?: (shipment: Shipment) => Promise<boolean>
  /** What a swipe on a waiting line offers. */
  swipe: (line: WaitingLine) => { name: string; run: () => unknown } | undefined
}
