import type { Money } from '@/common/money'
import { get, post, type Paging } from '@/kit/request'

/** Whom the shop buys from, as lists show him. */
export interface Supplier {
  supplier_id: number
  supplier_name: string
  contact_name: string
  mobile: string
  /** -1 = no longer used */
  status: 1 | -1
  /** 1 = has a login of his own and ships directly to customers */
  joint_status: 1 | -1
  /** what he asks for a goods, where it says so */
  price?: Money
  /** what the shop owes him: only lists tell it */
  closing_balance?: Money
}

export interface SupplierForm extends Omit<Supplier, 'supplier_id' | 'price' | 'closing_balance'> {
  supplier_sn: string
  phone: string
  email: string
  address: string
  remark: string
  account_name: string
  bank_name: string
  bank_account: string
  invoice_title: string
  taxpayer_number: string
  /** where invoices go */
  area: string
  user_name: string
  /** Empty leaves it as it is; the server never tells it. */
  password: string
  /** 1 the shop delivers his goods, 2 he does */
  delivery_mode: 1 | 2
  warehouse_id: number | ''
  /** may edit goods, also add some, or neither */
  item_purview: 1 | 2 | -1
  /** what he sees of customers: 1 as the shop has set it for all, 2 what `show_wholesaler_info` names */
  show_wholesaler_mode: 1 | 2
  /** 1 name, 2 contact, 3 address, 4 mobile */
  show_wholesaler_info: number[]
  edit_level_price: 1 | -1
  /** 1 as for all, 2 as `supplier_sorting` says */
  sorting_mode: 1 | 2
  supplier_sorting: 1 | -1
  ship_print_template_id: number | ''
  stock_print_template_id: number | ''
}

export interface SupplierRecord extends Omit<SupplierForm, 'password'> {
  supplier_id: number
  warehouse_name: string
  ship_print_template_name: string
  stock_print_template_name: string
  /** what the shop has paid him ahead */
  advance: Money
}

/** How many suppliers are found, and how many may have a login. */
export interface SupplierCounts {
  count: number
  shop_joint_supplier_count: number
  joint_supplier_count: number
  remain_count: number
  total_advance: Money
}

/** One specification that a supplier delivers, or could. */
export interface SupplierGoods {
  item_id: number
  item_sku_id: number
  item_title: string
  sku_sn: string
  sku_name: string
  unit_name: string
  /** joined by commas */
  images: string
  /** missing while he doesn't deliver it */
  supplier_item_id?: number
  /** what he asks for it, else what it costs the shop */
  cost_price: Money
  /** what it costs the shop, whoever delivers it */
  item_cost_price: Money
}

type GoodsQuery = Paging & { supplier_id: number; name?: string; category_id?: number | '' }

/** `status` -9 and `joint_status` 0 = all. `page` 0 gives them all at once. */
export const supplierList = get('/supplier/index')<
  Paging & { name?: string; status?: number; joint_status?: number },
  { list: Supplier[] },
  { count: SupplierCounts }
>()
export const getSupplierInfo = get('/supplier/getSupplierInfo')<{ supplier_id: number }, SupplierRecord>({
  contact_name: '',
  show_wholesaler_info: [],
})
export const addSupplier = post('/supplier/addSupplier')<SupplierForm, null>()
export const editSupplier = post('/supplier/editSupplier')<SupplierForm & { supplier_id: number }, null>()

/** What he delivers, and all that he could. */
export const supplierItemList = get('/supplier/supplierItemList')<GoodsQuery, { list: SupplierGoods[] }>()
export const supplierItemSkuList = get('/supplier/itemSkuList')<GoodsQuery & { brand_id?: number | '' }, SupplierGoods[]>()
export const addSupperItem = post('/supplier/addSupperItem')<
  { supplier_id: number; item_info: { item_id: number; item_sku_id: number; price: string }[] },
  { item_sku_id: number; supplier_item_id: number; price: Money }[]
>()
export const supplierPrice = post('/supplier/supplierPrice')<
  { supplier_id: number; supplier_item_id: number; price: string },
  { price: Money }
>()
export const cancelSupperItemById = post('/supplier/cancelSupperItemById')<{ supplier_item_id: number }, null>()
export const addSupperItemAll = post('/supplier/addSupperItemAll')<{ supplier_id: number }, null>()
export const cancelSupperItemAll = post('/supplier/cancelSupperItemAll')<{ supplier_id: number }, null>()
