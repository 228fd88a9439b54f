import type { Money, Quantity } from '@/common/money'
import type { CustomField } from '@/features/fields/field'
import type { Brand, Category, Goods, GoodsLabel, GoodsSettings, GoodsSupplier, Unit } from '@/features/goods/goods'
import type { WarehouseForm } from '@/features/stock/stock.api'

/** The tables for goods. They are a part of `Shop`. */
export interface GoodsTables {
  goods: StoredGoods[]
  goodsSettings: GoodsSettings
  goodsFields: CustomField[]
  /** all levels in one list; the tree is built for the reply */
  categories: Omit<Category, 'children'>[]
  brands: Brand[]
  labels: GoodsLabel[]
  units: Unit[]
  warehouses: StoredWarehouse[]
  bargains: Bargain[]
}

/** Not stored, but computed when the record is sent. */
type Derived = 'category_name' | 'brand_name' | 'sku_count' | 'stock_sale' | 'item_label_info' | 'unit1_name' | 'unit2_name'

export interface StoredGoods extends Omit<Goods, Derived | 'supplier_list'> {
  /** `skus`: the supplier's price for each specification that they deliver; missing if they deliver all of them at `price` */
  supplier_list: (GoodsSupplier & { skus?: Record<number, Money> })[]
  /** -1 = a supplier's goods that wait for review, 1 = approved, 2 = refused */
  check_status: -1 | 1 | 2
  refuse_reason?: string
  /** yyyy-mm-dd */
  created: string
  /** Deleted goods stay, because documents still refer to them. */
  is_deleted?: boolean
}

/** The names of the business areas that it serves are looked up when the record is sent. */
export type StoredWarehouse = WarehouseForm & { warehouse_id: number }

/** A special price of one specification in one unit. */
export interface Bargain {
  bargain_item_id: number
  item_sku_id: number
  type_unit: number
  price: Money
  /** 1 = limited to `purchase_restriction` */
  one_number: 1 | 0
  purchase_restriction: Quantity
}
