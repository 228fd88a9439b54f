import { get } from '@/kit/request'

export interface PaymentMethod {
  payment_method_id: number
  name: string
  is_default: 0 | 1
}

/** Where money of one payment method is kept. */
export interface Account {
  account_id: number
  account_name: string
  is_default: 0 | 1
}

/** The shop's own methods; those that draw on a customer's accounts are not among them. */
export const accountPaymentMethod = get('/account/paymentMethod')<{}, PaymentMethod[]>()
/** `status` 1: only accounts in use. */
export const accountAllList = get('/account/allList')<{ payment_method_id?: number | ''; status?: 1 }, { list: Account[] }>()
