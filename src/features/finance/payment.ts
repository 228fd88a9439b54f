/** How money is paid, as the forms of all receipts and payments hold it. */
export interface Payment {
  payment_method_id: number | ''
  type_name: string
  account_id: number | ''
  account_name: string
}

export const noPayment = (): Payment => ({ payment_method_id: '', type_name: '', account_id: '', account_name: '' })

/** Draws on what a customer has with the shop (deposit or rebates): no account of the shop takes part. */
export const isOwnAccount = ({ payment_method_id }: Payment) => payment_method_id === 1 || payment_method_id === 2
