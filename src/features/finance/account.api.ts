import { get } from '@/kit/request'

export interface PaymentMethod {
  payment_method_id: number
  name: string
  is_default: 0 | 1
}

/** An account of the shop that holds the money of one payment method. */
export interface Account {
  account_id: number
  account_name: string
  is_default: 0 | 1
}

/** The shop's own payment methods. Paying from a customer's balance with the shop isn't among them: see `builtInMethods`. */
export const accountPaymentMethod = get('/account/paymentMethod')<{}, PaymentMethod[]>()
/** `status` 1: only accounts in use. */
export const accountAllList = get('/account/allList')<{ payment_method_id?: number | ''; status?: 1 }, { list: Account[] }>()
