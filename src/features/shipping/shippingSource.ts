import type { Reply } from '@/kit/request'
import type { Route, RouteFor } from '@/kit/routes'
import type { Shipment, WaitingLine } from './shipping.api'

/** What `GoodsOutPage` sends out: the goods of an order, or those of one shipping bill of a split order. */
export interface ShippingSource {
  /** sent with the requests that ship its shipments or confirm their receipt */
  key: { order_id: number } | { ship_bill_id: number }
  waiting: (query: { warehouse_id: number | '' }) => Promise<Reply<WaitingLine[]>>
  shipments: () => Promise<Reply<Shipment[]>>
  putOut: (goods: { warehouse_id: number | ''; item_info: string }) => Promise<Reply>
  /** The page for entering how a shipment is shipped. */
  shipRoute: Route
  editRoute: RouteFor<{ order_ship_logistics_id: number }>
  /** The order is split: its goods leave the warehouse on the pages of its shipping bills, not here. */
  isSplit?: boolean
  /** Called before a shipment is voided; `false` prevents it. */
  canVoid?: (shipment: Shipment) => Promise<boolean>
  /** Returns the button that appears when a waiting line is swiped. */
  swipe: (line: WaitingLine) => { name: string; run: () => unknown } | undefined
}
