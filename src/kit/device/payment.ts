/** An order for the payment service, created and signed by the server. It is passed on unchanged. */
export type PaymentOrder = Record<'appid' | 'timestamp' | 'partnerid' | 'prepayid' | 'noncestr' | 'package' | 'sign', string>

/** The result that the payment app reports. Whether the money has arrived, the payment service tells the server itself. */
export type PaymentEnd = { state: 'paid' } | { state: 'cancelled' } | { state: 'failed'; reason: string }

declare global {
  /** The phone's payment app, where the app has access to one. `pay` rejects with a reason. */
  var paymentApp: { pay: (order: PaymentOrder) => Promise<void> } | undefined
}

/** Opens the payment app with an order and tells how it ended. */
export async function pay(order: PaymentOrder): Promise<PaymentEnd> {
  if (!globalThis.paymentApp) return { state: 'failed', reason: '当前浏览器不支持支付，请在手机应用中充值' }
  try {
    await globalThis.paymentApp.pay(order)
    return { state: 'paid' }
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error)
    return /cancel/i.test(reason) ? { state: 'cancelled' } : { state: 'failed', reason }
  }
}
