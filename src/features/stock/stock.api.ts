import { blankStockLine } from '@/features/goods/blank.api'
import type { Money, Quantity } from '@/common/money'
import type { GoodsUnit } from '@/common/units'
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
  /** 1 = serves all business areas, 2 = only those in `business_area_info` */
  area_status: 1 | 2
  business_area_info: { business_area_id: number; name: string }[]
  remark: string
}

export type WarehouseForm = Omit<Warehouse, 'warehouse_id' | 'business_area_info'> & { business_area_ids: number[] }

/** The stock of one specification in one warehouse, counted in `unit_name`. */
export interface Inventory {
  inventory_id: number
  item_id: number
  item_sku_id: number
  warehouse_id: number
  warehouse_name: string
  item_title: string
  sku_name: string
  sku_sn: string
  barcode: string
  unit_id: number
  unit_name: string
  unit_info: GoodsUnit[]
  item_cover: string[]
  images: string[]
  thumb: string
  /** 1 = on sale, 2 = off sale, -1 = deleted */
  status: 1 | 2 | -1
  shelf_life: number
  cost_price: Money
  stock_safe: Quantity
  stock: Quantity
  /** available stock: `stock` without what is reserved */
  stock_sale: Quantity
  /** `stock` and `stock_sale` in larger units: "3箱2瓶" */
  stock_convert: string
  stock_sale_convert: string
  /** on its way to this warehouse */
  transit_number: Quantity
  /** average cost of one unit */
  price: Money
}

/** Goods of one specification in one warehouse that came with the same dates. */
export interface InventoryBatch {
  inventory_batch_id: number
  item_id: number
  item_sku_id: number
  stock_batch_sn: string
  production_time: string
  maturity_time: string
  /** days */
  shelf_life: number
  /** days until it expires, below 0 if it has expired; missing if it never expires */
  willing_time?: number
  stock: Quantity
  /** available stock: `stock` without what is reserved */
  stock_sale?: Quantity
  unit_name: string
  item_title: string
  sku_name: string
  sku_sn: string
  images: string[]
}

/** The stock of a specification in one warehouse or in all of them, with its limits. */
export interface SkuStock {
  thumb: string
  item_title: string
  sku_sn: string
  barcode: string
  sku_name: string
  unit_name: string
  all_stock: Quantity
  all_stock_sale: Quantity
  stock_max: Quantity
  stock_min: Quantity
  stock_safe: Quantity
}

/** One movement of goods: into a warehouse (`type` 0) or out of it (`type` 1). */
export interface StockMove {
  stock_sn: string
  /** Key of the line, because a document can have several lines with the same goods. */
  stock_item_id?: number
  type: 0 | 1
  add_time: string
  buyer_name: string
  warehouse_name: string
  total: Quantity
  /** cost of one unit, if the server sends it */
  price?: Money
}

/** One movement of a single batch. */
export interface BatchMove extends Pick<StockMove, 'stock_item_id'> {
  stock_sn: string
  type: 0 | 1
  created: string
  stock_total: Quantity
  total?: Quantity
  /** 4 = counted in the auxiliary unit */
  type_unit?: number
}

/** `review` = waits for approval, `reviewed` = approved */
export const CountStatus = { cancelled: -1, review: 0, reviewed: 10 } as const
export type CountStatus = (typeof CountStatus)[keyof typeof CountStatus]

export interface StockCount {
  check_inventory_id: number
  check_sn: string
  status: CountStatus
  status_name: string
  warehouse_id: number
  warehouse_name: string
  /** number of different specifications */
  num: number
  /** when it was counted, and when it was stored */
  add_time: string
  created: string
}

export interface CountedLine {
  check_inventory_item_id: number
  inventory_id?: number
  item_id: number
  item_sku_id: number
  inventory_batch_id?: number
  stock_batch_sn?: string
  item_title: string
  item_sku_name: string
  /** recorded stock at the time of counting */
  before_total: Quantity
  total: Quantity
}

/** U = above the maximum, L = below the minimum, S = below the safety stock, F = out of stock, H = in stock */
export type StockLevel = 'U' | 'L' | 'S' | 'F' | 'H' | ''

export interface PastPurchase {
  /** date and time */
  created: string
  /** of one unit */
  price: Money
}

/** Goods of which more went out than there was in stock, so that their cost may be wrong. */
export interface ExceededGoods {
  item_title: string
  stock: Quantity
  /** its cost */
  price: Money
  warehouse_name: string
}

export interface InventoryCheck {
  /**
   * what brings goods into stock: 0 = a customer's return, 1 = a goods-in document, 2 = a purchase, 3 = a count, 4 = a
   * transfer, 5 = an order is voided, 6 = a delivery is voided
   */
  type: 0 | 1 | 2 | 3 | 4 | 5 | 6
  item_info?: object[]
  document_id?: number | object[]
  warehouse_id?: number
}

/** `show_inventory_price` 1 = costs and values of the stock are shown. */
export const stockConfig = get('/shop/stock')<{}, { show_inventory_price: 1 | 0 }>()
/** Returns all warehouses if `page` is missing. `is_disable` 0 = only those in use. */
export const warehouseList = get('/warehouse/index')<Paging & { search?: string; is_disable?: 0 | 1 }, Warehouse[]>()
export const warehouseListAll = get('/warehouse/getWarehouseList')<{}, Pick<Warehouse, 'warehouse_id' | 'name' | 'is_default'>[]>()
export const warehouseInfo = get('/warehouse/getWarehouseInfo')<{ warehouse_id: number }, Warehouse>({
  business_area_info: [{ business_area_id: 0 }],
})
export const addWarehouse = post('/warehouse/addWarehouse')<WarehouseForm, null>()
export const editWarehouse = post('/warehouse/editWarehouse')<WarehouseForm & { warehouse_id: number }, null>()
/** `search` finds names, codes and barcodes; `status` "1" = on sale, "2" = off sale; `stock` 1 = only goods in stock. */
export const inventoryList = get('/inventory/inventoryList')<
  Paging & {
    search?: string
    warehouse_id?: number | ''
    category_id?: number | ''
    brand_id?: number | ''
    supplier_id?: number | ''
    status?: string
    inventory?: StockLevel
    available_inventory?: StockLevel
    stock?: 0 | 1
    nothingStockHide?: boolean
    name?: string
    type?: 1
    time?: ''
  },
  Inventory[],
  { summary: { total_stock: Quantity; total_money: Money } }
>([blankStockLine])
/** Returns the batches of a specification in one warehouse or in all of them, the first to expire first. */
export const getBatchItemList = get('/batch/getBatchItemList')<
  Paging & { item_id: number; item_sku_id: number; warehouse_id?: number | ''; no_show_zero?: 0 | 1 },
  InventoryBatch[]
>()
export const inventoryInfo = get('/inventory/inventoryInfo')<
  Paging & { warehouse_id: number; item_sku_id: number; item_id: number },
  { item: SkuStock; stock_list: StockMove[]; item_count: number }
>()
export const distributedInventory = get('/inventory/distributedInventory')<
  { warehouse_id: number; item_sku_id: number; item_id: number },
  { item: SkuStock; list: { inventory_id: number; warehouse_name: string; all_stock_sale: Quantity; all_stock: Quantity }[] }
>()
/** `stock` 1 = only batches in stock. */
export const batchList = get('/batch/batchList')<
  Paging & {
    search?: string
    warehouse_id?: number | ''
    category_id?: number | ''
    production_time?: string | string[]
    production_time_start?: string
    production_time_end?: string
    maturity_time?: string | string[]
    maturity_time_start?: string
    maturity_time_end?: string
    shelf_life?: number | ''
    stock?: 0 | 1
  },
  InventoryBatch[]
>()
export const batchInfo = get('/batch/batchInfo')<
  Paging & { inventory_batch_id: number },
  { info: InventoryBatch; list: BatchMove[]; count: number }
>()
/** `status` -2 = all. */
export const checkInventoryList = get('/check/checkInventoryList')<
  Paging & {
    check_sn?: string
    start_time?: string
    end_time?: string
    status?: number | ''
    warehouse_id?: number | ''
    buyer_id?: number | ''
    time?: ''
    time_type?: number
    wholesaler_id?: ''
  },
  StockCount[]
>()
export const checkInventoryInfo = get('/check/checkInventoryInfo')<
  { check_sn: string },
  { check: Pick<StockCount, 'warehouse_name'>; check_item: CountedLine[] }
>()
/** Each line contains the recorded stock at the time of counting (`stock`), so that sales since then don't change the difference. */
export const addCheckInventoryInfo = post('/check/addCheckInventoryInfo')<
  {
    warehouse_id: number | ''
    item_info: { item_id: number; item_sku_id: number; inventory_batch_id?: number; stock?: Quantity; total: Quantity }[]
  },
  null
>()
/** Approves a count: the stock is corrected by its differences. */
export const editCheckInventory = post('/check/editCheckInventory')<{ check_sn: string; item_info: CountedLine[] }, null>()
export const cancelCheckInventory = post('/check/cancelCheckInventory')<{ check_sn: string }, null>()
export const purchasePrice = get('/purchase/getPurchasePrice')<
  { item_id: number; item_sku_id: number; type_unit: number; limit: number },
  { price_list: PastPurchase[] }
>()
export const inventoryCheck = post('/inventory/inventoryCheck')<InventoryCheck, { is_hint: boolean; err_list: ExceededGoods[] }>({
  err_list: [],
})
