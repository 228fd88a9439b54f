import type {
  BusinessArea,
  Customer,
  CustomerAccount,
  CustomerAddress,
  CustomerLevel,
  CustomerLogin,
  CustomerMark,
  InvoiceHeader,
  Registration,
} from '@/features/customer/customer'
import type { CustomField } from '@/features/fields/field'
import type { MoneySettings } from '@/features/staff/organisation.api'

type Of<T> = T & { wholesaler_id: number }

export interface CustomerTables {
  customers: StoredCustomer[]
  customerLevels: CustomerLevel[]
  customerMarks: CustomerMark[]
  businessAreas: Omit<BusinessArea, 'children'>[]
  customerAddresses: CustomerAddress[]
  invoiceHeaders: (InvoiceHeader & { wholesaler_id: number })[]
  customerAccounts: (CustomerAccount & { password: string })[]
  registrations: (Registration & { password: string; reject_remark?: string })[]
  customerFields: CustomField[]
  moneyInfo: MoneySettings
  /** what customers did in the ordering client, the newest first: logins, viewed goods and searches */
  customerLogins: Of<CustomerLogin>[]
  goodsViews: Of<{ name: string; item_id: number; view_time: string }>[]
  goodsSearches: Of<{ name: string; content: string; number: number }>[]
  /** specifications that the staff has marked as bought often */
  oftenItems: Of<{ wholesaler_often_item_id: number; item_sku_id: number }>[]
  /** specifications with a supplier of their own for this customer; without `supplier_id` none has been chosen yet */
  customerSuppliers: Of<{ wholesaler_supplier_id: number; item_sku_id: number; supplier_id?: number }>[]
}

/** Fields that aren't stored. They are looked up or calculated when the record is sent. */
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
  /** hashed, '' until one is set */
  password: string
  /** '' = the customer has never signed in */
  last_login: string
  /** Deleted customers are kept, because documents still refer to them. */
  is_deleted?: boolean
}
