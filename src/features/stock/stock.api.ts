import type { Money, Quantity } from '@/common/money'
import { get, post, type Paging } from '@/kit/request'

export interface Warehouse {
  warehouse_id: number
  name: string
  warehouse_sn: string
  contact_name: string
  mobile: string
  address: string
  is_default: 1 | -1
  /** 1 = no longer used */
  is_disable: 0 | 1
  /** 1 serves all business areas, 2 those in `business_area_info` */
  area_status: 1 | 2
  business_area_info: { business_area_id: number; name: string }[]
  remark: string
}

export type WarehouseForm = Omit<Warehouse, 'warehouse_id' | 'business_area_info'> & { business_area_ids: number[] }

export interface Supplier {
  supplier_id: number
  supplier_name: string
}

export interface PastPurchase {
  /** date and time */
  created: string
  /** of one unit */
  price: Money
}

/** What went out beyond stock, so that its cost may be off. */
export interface ExceededGoods {
  item_title: string
  stock: Quantity
  /** its cost */
  price: Money
  warehouse_name: string
}

export interface InventoryCheck {
  /** 5 = an order is voided; each kind of document has its own */
  type: 0 | 1 | 2 | 3 | 4 | 5 | 6
  item_info?: object[]
  document_id?: number | object[]
  warehouse_id?: number
}

export const warehouseList = get('/warehouse/index')<Paging & { search?: string; is_disable?: 0 | 1 }, Warehouse[]>()
export const warehouseInfo = get('/warehouse/getWarehouseInfo')<{ warehouse_id: number }, Warehouse>()
export const addWarehouse = post('/warehouse/addWarehouse')<WarehouseForm, null>()
export const editWarehouse = post('/warehouse/editWarehouse')<WarehouseForm & { warehouse_id: number }, null>()
/** `joint_status` 1 = those who ship directly to customers. */
export const supplierList = get('/supplier/index')<Paging & { name?: string; joint_status?: 1 | -1 }, { list: Supplier[] }>()
export const purchasePrice = get('/purchase/getPurchasePrice')<
  { item_id: number; item_sku_id: number; type_unit: number; limit: number },
  { price_list: PastPurchase[] }
>()
export const inventoryCheck = post('/inventory/inventoryCheck')<InventoryCheck, { is_hint: boolean; err_list: ExceededGoods[] }>()
