import { builtInMethods } from '@/features/finance/methods'
import { recordOf, snOf, type Ref } from '../ledger/documents'
import { customerById, supplierName } from '../names'
import type { Shop } from '../world'

/** Returns number, time and remark of the document behind an amount. Without a document, it is part of the opening balance. */
export function docOf(shop: Shop, doc?: Ref): { sn: string; created: string; remark: string } {
  const record = doc && (recordOf(shop, doc) as { created: string; remark?: string; receiver_remark?: string } | undefined)
  const deleted = doc?.kind === 'order' ? shop.deletedOrders[doc.id] : undefined
  if (!record) return { sn: doc ? (deleted ?? '单据已删除') : '期初欠款', created: '', remark: '' }
  return { sn: snOf(shop, doc)!, created: record.created, remark: record.receiver_remark ?? record.remark ?? '' }
}

export const partnerName = (shop: Shop, { kind, id }: Ref) =>
  kind === 'supplier' ? supplierName(shop, id) : (customerById(shop, id)?.name ?? '客户已删除')

export const methodName = ({ paymentMethods }: Shop, id: unknown) =>
  [...paymentMethods, ...builtInMethods].find((row) => row.payment_method_id === id)?.name ?? ''
