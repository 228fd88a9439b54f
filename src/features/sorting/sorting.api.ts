import type { Quantity } from '@/common/money'
import { get, post, type Paging, type Rows } from '@/kit/request'
import type { LabelSettings } from './labelConfig'
import type { SortingLine, Threshold } from './sorting'

/** Filters for the lines to be sorted. 0 and missing fields mean "all". */
export interface SortingQuery {
  search?: string
  start?: string
  end?: string
  /** what `start` and `end` refer to: 1 = the time of the order, 2 = its accounting date */
  date_type?: number
  finance_status?: number
  is_sort?: number
  sort_print_status?: number
  customer_group_id?: number
  goods_group_id?: number
  /** in the list of goods the same as `goods_group_id`, in the list of customers the same as `customer_group_id` */
  group_id?: number
  category_id?: number
  level_id?: number
  carry_id?: number
  sort_mode?: number
}

export interface LineQuery extends SortingQuery {
  item_sku_id?: number
  wholesaler_id?: number
  /** 1 = by time of the order, 2 = by customer code, 3 = by customer name; all in descending order */
  order_by?: number
}

interface Progress {
  sort_count: number
  total_count: number
}

export interface GoodsTask extends Progress {
  item_sku_id: number
  item_title: string
  item_sku_name: string
  unit_name: string
  images: string[]
  /** ordered */
  unit_total: Quantity
  /** sorted */
  sort_total: Quantity
  un_sort_count: number
  un_sort_total: Quantity
}

export interface CustomerTask extends Progress {
  wholesaler_id: number
  wholesaler_name: string
  wholesaler_mobile: string
}

type Tasks<T> = Rows<T> & { task_sort: number; task_un_sort: number }

export interface StatisticsQuery {
  /** 1 = by goods, 2 = by customer */
  sort_mode: 1 | 2
  start?: string
  end?: string
  search?: string
  category_id?: number | ''
  /** 2 = partly sorted */
  is_sort?: number | ''
}

export interface SortingFigures
  extends
    Progress,
    Partial<Pick<GoodsTask, 'item_sku_id' | 'item_title' | 'item_sku_name' | 'unit_name' | 'images'>>,
    Partial<Pick<CustomerTask, 'wholesaler_id' | 'wholesaler_name'>> {
  un_sort_count: number
  /** sorted quantity, and quantity that is still unsorted */
  item_count?: Quantity
  item_un_count?: Quantity
}

export type SortedLine = Pick<
  SortingLine,
  'order_item_id' | 'wholesaler_name' | 'order_sn' | 'is_sort' | 'item_title' | 'item_sku_name' | 'unit_name' | 'sort_total' | 'unit_total'
> & { images: string[] }

export const sortItemList = get('/fresh/sortItemList')<SortingQuery & Paging, Tasks<GoodsTask>>({
  list: [{ sort_count: 0, total_count: 0, un_sort_count: 0 }],
})
export const sortWholesalerList = get('/fresh/sortWholesalerList')<SortingQuery & Paging, Tasks<CustomerTask>>({
  list: [{ sort_count: 0, total_count: 0 }],
})
export const groupList = get('/fresh/groupList')<{ type: 1 | 2 }, { group_id: number; group_name: string }[]>()
export const getSortDetail = get('/fresh/sortDetail')<LineQuery & Paging, Rows<SortingLine>>({ list: [{ sorter_name: '' }] })

export const sortItemStatistics = get('/fresh/sortItemStatistics')<
  StatisticsQuery & Paging,
  Rows<SortingFigures> & { task_total?: number; task_un_sort?: number }
>()
export const sortInfo = get('/fresh/sortInfo')<
  { sort_mode: 1 | 2; item_sku_id?: number; wholesaler_id?: number; start?: string; end?: string },
  Rows<SortedLine>
>()

export const sortingThreshold = get('/fresh/getSortingThreshold')<{}, Threshold>()
export const getFreshBaseSettings = get('/fresh/getBaseSetting')<{}, { date_type?: number }>()

export type SortedQuantity = Pick<
  SortingLine,
  'order_item_id' | 'item_id' | 'item_title' | 'item_sku_id' | 'order_sn' | 'order_id' | 'total' | 'unit_total'
> & {
  /** sorted quantity, in the line's unit and in base units */
  revised_total: Quantity
  revised_unit_total: Quantity
}
export const sortingSubmit = post('/fresh/sorting')<{ start?: string; end?: string; detail: SortedQuantity[] }, null>()
export const resetSorting = post('/fresh/resetSorting')<{ order_item_id: number }, null>()
/** Adds a portion to the sorted quantity of a line. */
export const manySortingSubmit = post('/fresh/manySorting')<
  { order_item_id: number; revised_unit_total: string; revised_total: string; package_number: number },
  null
>()
/** Returns how many lines `batchSorting` would sort. */
export const batchSortNumber = get('/fresh/getBatchSortNumber')<LineQuery, number>()
export const batchSorting = post('/fresh/batchSorting')<LineQuery, null>()
/** Marks the label of a line as printed. */
export const setSortingPrint = post('/fresh/setSortingPrint')<{ order_item_id: number }, null>()

export const addShare = post('/fresh/addShare')<
  Pick<SortingQuery, 'start' | 'end' | 'level_id' | 'finance_status'> & { item_sku_ids: number[]; title: string; type: 3 },
  { share_url: string; /** a picture in base64 */ qrcode: string }
>()

/** The shop's name on labels, and the names of the attributes that it has added to its goods. */
export type SortingShop = { company_name: string } & Partial<Record<`item_type${1 | 2 | 3 | 4 | 5 | 6}`, string>>
export const getShopConfig = get('/fresh/getShopConfig')<{}, SortingShop>()
export const getShopPrintTag = get('/shop/getShopPrintTag')<{}, { shop_print_config_json: LabelSettings }>()
export const editShopPrintTag = post('/shop/editShopPrintTag')<{ shop_print_config_json: LabelSettings }, null>()
