import type { Money } from '@/common/money'
import type { Payment } from '@/features/finance/payment'
import { get, post } from '@/kit/request'

interface OrderId {
  order_id: number
}

/** Money that was collected for an order or given back, one row for each way of payment. */
export interface Collected {
  paid_price: Money
  /** 1 = payment, others = refund */
  log_type: number
  /** 1 = valid, others = void */
  status: number
  created: string
  payment_method_name: string
  account_account_name: string
  receipt_order_sn: string
  manage_name: string
}

/** A payment for an order, in up to three ways at once: deposit, rebates and a payment method. Amounts are sent as typed. */
export interface Receipt {
  order_sn: string
  type: ''
  receipts_date: string
  image: string[]
  examine_remark: string
  account_id: number | ''
  discount_money: string
  /** paid from the customer's deposit, and from their rebates */
  advance_money: string
  cash_back_money: string
  offline_money: string
  payment_method_id: number | ''
}

export const collectHistory = get('/order/payLog')<OrderId, Collected[]>()
/** `url`: picture of a QR code that the customer scans to pay the unpaid amount. */
export const wechatPayQrcode = get('/order/wechatPayQrcode')<OrderId, { url: string }>()
export const addcollect = post('/finance/addReceipt')<Receipt, null>()

/** Payment details for many orders at once. `price` is always 0, because each order is paid in full. */
export interface BatchReceipt extends Payment {
  receipts_date: string
  type: ''
  price: 0
}

export const batchOrderAddReceipt = post('/finance/batchOrderAddReceipt')<BatchReceipt & { order_id: number[] }, null>()

// ——— invoices ———

export interface IssuedInvoice {
  finances_name: string
  finances_code: string
  invoice_type: number | string
  invoice_date: string
  invoice_money: Money
  invoice_content: string
  invoice_code: string
  remark: string
  images: string[]
}

export const orderInvoice = get('/order/getOrderInvoice')<OrderId, IssuedInvoice[]>([{ images: [] }])
