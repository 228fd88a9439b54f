import type { Money, Quantity } from '@/common/money'
import type { RetailItem } from '@/features/retail/retailItem.api'
import type { StoreAdmin } from '@/features/retail/retailManage.api'
import type { RetailOrder } from '@/features/retail/retailOrder.api'
import type { RetailReturn } from '@/features/retail/retailReturn.api'
import type { RetailStore, StoreGoods } from '@/features/retail/retailStore.api'
import type { StoredRequisition } from './requisitions'

/** Names are looked up when a record is sent. */
export interface RetailTables {
  retailStores: StoredStore[]
  /** the goods that stores may sell */
  retailItems: Pick<RetailItem, 'retail_item_id' | 'item_id'>[]
  /** the goods that each store sells */
  storeItems: (Pick<StoreGoods, 'retail_store_item_id' | 'item_id' | 'status'> & { retail_store_id: number })[]
  /** `password` is hashed, '' until one is set */
  storeAdmins: (Omit<StoreAdmin, 'retail_store_name' | 'retail_store_id'> & { retail_store_id: number; password: string })[]
  /** oldest first, like all tables below */
  retailOrders: StoredRetailOrder[]
  retailReturns: StoredRetailReturn[]
  freight: Freight[]
  retailRequisitions: StoredRequisition[]
}

export type StoredStore = Omit<RetailStore, 'warehouse_name' | 'warehouse_id'> & { warehouse_id: number }

type OfStore = 'retail_store_name' | 'store_province_name' | 'store_city_name' | 'store_district_name' | 'store_detail_address'

/** Sales of the stores are only recorded: they have moved neither stock nor money in the ledger. */
export interface StoredRetailOrder extends Omit<RetailOrder, OfStore | 'item_count' | 'return_order_sn' | 'return_order' | 'return_money'> {
  retail_store_id: number
  /** see `DeliveryInfo` */
  retail_ship_status: number
  /** of the courier or the store's rider; '' until one has accepted */
  courier_name: string
  courier_mobile: string
  /** code of the courier service, '' if there is none */
  intra_code: string
  /** when the goods went out of stock, and when they were shipped; '' before */
  stocked: string
  shipped: string
  lines: StoredRetailLine[]
}

export interface StoredRetailLine {
  retail_order_item_id: number
  item_id: number
  item_sku_id: number
  type_unit: number
  total: Quantity
  /** base units */
  unit_total: Quantity
  price: Money
  total_fee: Money
  /** what all of it has cost */
  cost: Money
  is_gift: 1 | -1
  is_bargain: 1 | -1
  /** 2 = short in the store */
  mark_status: 1 | 2
}

type Derived =
  | 'order_sn'
  | 'name'
  | 'mobile'
  | 'total_fee'
  | 'return_item_count'
  | 'retail_store_name'
  | 'manage_name'
  | 'pay_status'
  | 'ruku_status'

export interface StoredRetailReturn extends Omit<RetailReturn, Derived> {
  retail_store_id: number
  /** 0 = not linked to an order */
  retail_order_id: number
  /** paid back so far */
  refunded: Money
  /** '' until its goods are in stock again */
  stocked: string
  lines: StoredRetailLine[]
}

/** A change of the account that couriers are paid from: a top-up, or what the delivery of an order has cost. */
export interface Freight {
  retail_delivery_cost_id: number
  created: string
  /** 0 for a top-up */
  retail_order_id: number
  intra_code: string
  /** the courier's own number for the delivery */
  kdn_order_sn: string
  /** "运费扣除", "小费", "退还运费", or "充值" */
  change_type_text: string
  /** the amount of a top-up, or the cost of a delivery; below 0 if freight was refunded */
  change_amount: Money
  change_remark: string
}
