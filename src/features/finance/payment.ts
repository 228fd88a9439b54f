import { accountAllList, accountPaymentMethod } from './account.api'

/** Payment method and account, as in the forms of all receipts and payments. */
export interface Payment {
  payment_method_id: number | ''
  type_name: string
  account_id: number | ''
  account_name: string
  /** The shop has no account for this method. */
  isWithout?: boolean
}

export const noPayment = (): Payment => ({ payment_method_id: '', type_name: '', account_id: '', account_name: '' })

/** Whether the money comes from the balance (prepaid or rebates) of the customer or supplier. Then no account of the shop is needed. */
export const isFromBalance = ({ payment_method_id }: Payment) => payment_method_id === 1 || payment_method_id === 2

/** Whether the user still has to choose an account. Some methods have none. */
export const lacksAccount = (payment: Payment) => !payment.account_id && !payment.isWithout && !isFromBalance(payment)

/** Fills in the account of a payment method: its only one, or else its default one. */
export async function withAccount(payment: Payment): Promise<Payment> {
  if (isFromBalance(payment)) return payment
  const { list } = (await accountAllList({ payment_method_id: payment.payment_method_id, status: 1 })).data
  const found = list.length === 1 ? list[0] : list.find(({ is_default }) => is_default === 1)
  if (!found) return { ...payment, isWithout: !list.length }
  return { ...payment, account_id: found.account_id, account_name: found.account_name }
}

/** Returns the shop's default payment method, or else its first one. If they can't be loaded, the payment is empty and the user chooses. */
export async function defaultPayment(): Promise<Payment> {
  const chosen = async () => {
    const { data } = await accountPaymentMethod({}, { hideMsg: true })
    const found = data.find(({ is_default }) => is_default === 1) ?? data[0]
    return found ? withAccount({ ...noPayment(), payment_method_id: found.payment_method_id, type_name: found.name }) : noPayment()
  }
  return chosen().catch(noPayment)
}
