import type { SupplierForm } from '@/features/supplier/supplier.api'

export interface SupplierTables {
  suppliers: StoredSupplier[]
}

/** Its password is hashed. */
export type StoredSupplier = SupplierForm & { supplier_id: number }

export const blankSupplier = (): SupplierForm => ({
  supplier_name: '',
  supplier_sn: '',
  contact_name: '',
  mobile: '',
  phone: '',
  email: '',
  address: '',
  status: 1,
  remark: '',
  account_name: '',
  bank_name: '',
  bank_account: '',
  invoice_title: '',
  taxpayer_number: '',
  area: '',
  joint_status: -1,
  user_name: '',
  password: '',
  delivery_mode: 1,
  warehouse_id: '',
  item_purview: 1,
  show_wholesaler_mode: 1,
  show_wholesaler_info: [],
  edit_level_price: 1,
  sorting_mode: 1,
  supplier_sorting: -1,
  ship_print_template_id: '',
  stock_print_template_id: '',
})
