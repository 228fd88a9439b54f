import type { Money } from '@/common/money'
import { get, post, type Paging } from '@/kit/request'

/** A supplier as lists show it. */
export interface Supplier {
  supplier_id: number
  supplier_name: string
  contact_name: string
  mobile: string
  /** -1 = no longer used */
  status: 1 | -1
  /** 1 = has its own login and fills customers' orders for its goods itself. `delivery_mode` says who delivers them. */
  joint_status: 1 | -1
  /** its price for the goods in question, if the server sends it */
  price?: Money
  /** 1 = becomes the default supplier of goods that are linked to it, if they have none */
  is_default?: 1 | 0
  /** what the shop owes the supplier; only in lists */
  closing_balance?: Money
}

export interface SupplierForm extends Omit<Supplier, 'supplier_id' | 'price' | 'is_default' | 'closing_balance'> {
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
  /** address for invoices */
  area: string
  user_name: string
  /** Empty = unchanged. The server never sends it. */
  password: string
  /** 1 = the shop delivers the supplier's goods, 2 = the supplier does */
  delivery_mode: 1 | 2
  warehouse_id: number | ''
  /** 1 = may edit goods, 2 = may edit and add goods, -1 = neither */
  item_purview: 1 | 2 | -1
  /** what the supplier sees of customers: 1 = the shop's setting for all suppliers, 2 = `show_wholesaler_info` */
  show_wholesaler_mode: 1 | 2
  /** 1 = name, 2 = contact, 3 = address, 4 = mobile */
  show_wholesaler_info: number[]
  edit_level_price: 1 | -1
  /** 1 = the shop's setting for all suppliers, 2 = `supplier_sorting` */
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
  /** what the shop has paid the supplier in advance */
  advance: Money
}

/** Totals of the supplier list. */
export interface SupplierCounts {
  /** suppliers found */
  count: number
  /** how many suppliers with their own login the shop may have, has, and can still add */
  shop_joint_supplier_count: number
  joint_supplier_count: number
  remain_count: number
  /** what the shop has paid them in advance */
  total_advance: Money
}

/** One specification that a supplier delivers or could deliver. */
export interface SupplierGoods {
  item_id: number
  item_sku_id: number
  item_title: string
  sku_sn: string
  sku_name: string
  unit_name: string
  /** joined by commas */
  images: string
  /** missing if the supplier doesn't deliver it */
  supplier_item_id?: number
  /** the supplier's price; without one, the shop's cost price */
  cost_price: Money
  /** the shop's cost price, whoever delivers it */
  item_cost_price: Money
}

type GoodsQuery = Paging & { supplier_id: number; name?: string; category_id?: number | '' }

/** `status` -9 and `joint_status` 0 = all; `page` 0 = all rows at once */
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

/** What the supplier delivers. */
export const supplierItemList = get('/supplier/supplierItemList')<GoodsQuery, { list: SupplierGoods[] }>()
/** All specifications, also those that the supplier doesn't deliver. */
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
