import type { Order } from '@/features/order/order'
import type { editLogList, orderReceipt, receiptVoucher } from '@/features/order/order.api'
import type { collectHistory } from '@/features/order/receipt.api'
import { get, type Endpoint } from '@/kit/request'

interface RetailOrderId {
  retail_order_id: number
}
type DataOf<E> = E extends Endpoint<any, infer D> ? D : never

/** Orders of the supplier's own retail stores: their records have the form of those of trade orders. */
export const orderShow = get('/retailOrder/orderShow')<RetailOrderId, Pick<Order, 'status' | 'finance_status' | 'unpaid_money' | 'total_payed' | 'paid_money' | 'return_money'>>()
export const retailCollectHistory = get('/retailOrder/payLog')<RetailOrderId, DataOf<typeof collectHistory>>()
export const retailEditLogList = get('/retailOrder/orderEditLog')<RetailOrderId, DataOf<typeof editLogList>>()
export const retailOrderReceipt = get('/retailOrder/payVoucherLog')<RetailOrderId, DataOf<typeof orderReceipt>>()
export const retailReceiptVoucher = get('/retailOrder/receiptVoucher')<RetailOrderId, DataOf<typeof receiptVoucher>>()
