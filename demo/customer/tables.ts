import type {
  BusinessArea,
  Customer,
  CustomerAccount,
  CustomerAddress,
  CustomerLevel,
  CustomerMark,
  InvoiceHeader,
} from '@/features/customer/customer'
import type { CustomField } from '@/features/fields/field'

export interface CustomerTables {
  customers: StoredCustomer[]
  customerLevels: CustomerLevel[]
  customerMarks: CustomerMark[]
  businessAreas: Omit<BusinessArea, 'children'>[]
  customerAddresses: CustomerAddress[]
  invoiceHeaders: (InvoiceHeader & { wholesaler_id: number })[]
  customerAccounts: CustomerAccount[]
  customerFields: CustomField[]
}

/** Looked up or reckoned when the record is sent. */
type Derived =
  | 'contact_mobile'
  | 'type_name'
  | 'level_name'
  | 'department_name'
  | 'manage_name'
  | 'business_area_name'
  | 'recommend_name'
  | 'mark'
  | 'diff_days'
  | 'closing_balance'
  | 'receiver_address'

/** `use_credit_money` is what the customer owes in all. */
export interface StoredCustomer extends Omit<Customer, Derived> {
  mark_id: number[]
  /** Day of the oldest debt ("yyyy-mm-dd"), '' without one: the payment period runs from it. */
  owed_since: string
  /** '' = the customer has never signed in */
  last_login: string
}
