import { otherPaymentMethod } from '@/common/status'
import type { Ref } from '../ledger/entry'
import { customerById, supplierName } from '../names'
import type { Shop } from '../world'

/** Number and time of the document that money was for; without one it was owed before there were any. */
export function docOf(shop: Shop, doc?: Ref): { sn: string; created: string; remark: string } {
  const order = doc?.kind === 'order' && shop.orders.find((row) => row.order_id === doc.id)
  if (order) return { sn: order.order_sn, created: order.created, remark: order.receiver_remark }
  const returned = doc?.kind === 'return' && shop.returns.find((row) => row.return_order_id === doc.id)
  if (returned) return { sn: returned.return_order_sn, created: returned.created, remark: returned.remark }
  const purchase = doc?.kind === 'purchase' && shop.purchases.find((row) => row.purchase_id === doc.id)
  if (purchase) return { sn: purchase.purchase_sn, created: purchase.created, remark: purchase.remark }
  return { sn: doc ? '单据已删除' : '期初欠款', created: '', remark: '' }
}

export const partnerName = (shop: Shop, { kind, id }: Ref) =>
  kind === 'supplier' ? supplierName(shop, id) : (customerById(shop, id)?.name ?? '客户已删除')

export const methodName = ({ paymentMethods }: Shop, id: unknown) =>
  [...paymentMethods, ...otherPaymentMethod].find((row) => row.payment_method_id === id)?.name ?? ''
