import type { Payment } from '@/features/finance/payment'
import { post } from '@/kit/request'

/** What is the same for each order of a batch: everyone pays what he owes. */
export interface BatchReceipt extends Payment {
  receipts_date: string
  type: ''
  price: 0
}

export const batchOrderAddReceipt = post('/finance/batchOrderAddReceipt')<BatchReceipt & { order_id: number[] }, null>()
