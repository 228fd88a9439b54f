/** A push message as the server sends it. */
export interface PushMessage {
  type: string
  data?: Record<string, number | string>
  title?: string
  body?: string
}

/** Returns the page that a message is about. The service worker uses this too, without the app's types: `push.ts` checks the routes. */
export function pageOf({ type, data = {} }: PushMessage) {
  switch (type) {
    case 'order':
    case 'cancel_order':
    case 'complete':
    case 'payment':
      return { route: 'pages/order/order-detail/index', query: { id: data.order_id } } as const
    case 'register':
      return { route: 'pages/customer/customer-audit/index', query: {} } as const
    case 'return_order':
      return { route: 'pages/chargeback/chargeback-detail/index', query: { id: data.return_order_id } } as const
    case 'ship_bill':
      return { route: 'pages/invoiceShip/invoice-detail/index', query: { ship_bill_id: data.ship_bill_id } } as const
    case 'inventory_warning':
      return { route: 'pages/stock/stock-inventory/index', query: { warehouse_id: data.warehouse_id, inventory: 'S' } } as const
  }
}
