import { accountAllList, accountPaymentMethod } from './account.api'

/** How money is paid, as the forms of all receipts and payments hold it. */
export interface Payment {
  payment_method_id: number | ''
  type_name: string
  account_id: number | ''
  account_name: string
  /** The shop has no account for this method. */
  isWithout?: boolean
}

export const noPayment = (): Payment => ({ payment_method_id: '', type_name: '', account_id: '', account_name: '' })

/** Draws on what a customer has with the shop (deposit or rebates): no account of the shop takes part. */
export const isOwnAccount = ({ payment_method_id }: Payment) => payment_method_id === 1 || payment_method_id === 2

/** Whether the account has yet to be chosen: not every method has any. */
export const lacksAccount = (payment: Payment) => !payment.account_id && !payment.isWithout && !isOwnAccount(payment)

/** A method with the only account that its money can go to, or else its default one. */
export async function withAccount(payment: Payment): Promise<Payment> {
  if (isOwnAccount(payment)) return payment
  const { list } = (await accountAllList({ payment_method_id: payment.payment_method_id, status: 1 })).data
  const found = list.length === 1 ? list[0] : list.find(({ is_default }) => is_default === 1)
  if (!found) return { ...payment, isWithout: !list.length }
  return { ...payment, account_id: found.account_id, account_name: found.account_name }
}

/** What a new receipt begins with: the shop's default method, else its first. Where they can't be had, the user chooses. */
export async function defaultPayment(): Promise<Payment> {
  const chosen = async () => {
    const { data } = await accountPaymentMethod({}, { hideMsg: true })
    const found = data.find(({ is_default }) => is_default === 1) ?? data[0]
    return found ? withAccount({ ...noPayment(), payment_method_id: found.payment_method_id, type_name: found.name }) : noPayment()
  }
  return chosen().catch(noPayment)
}
