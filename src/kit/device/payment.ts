/** An order as the server has made and signed it for the payment service. It passes through unchanged. */
export type PaymentOrder = Record<'appid' | 'timestamp' | 'partnerid' | 'prepayid' | 'noncestr' | 'package' | 'sign', string>

/** What the payment app says. Whether the money has come, the server hears from the service itself. */
export type PaymentEnd = { state: 'paid' } | { state: 'cancelled' } | { state: 'failed'; reason: string }

declare global {
  /** The way into the phone's payment app, where there is one. It rejects with a reason. */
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
