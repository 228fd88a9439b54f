import { blankField, blankLine } from '@/features/goods/blank.api'
import type { Money } from '@/common/money'
import type { CustomField } from '@/features/fields/field'
import { get, post, readByPost, type Defaults, type Paging, type Rows } from '@/kit/request'
import type { GoodsForm, SkuForm } from './form/form'
import type { Brand, Category, CheckedGoods, Goods, GoodsLabel, GoodsRow, GoodsSettings, LabelSku, SkuAttribute, Unit } from './goods'

/** '' and 0 mean "no filter". */
export interface GoodsListQuery extends Paging {
  /** a name, code, barcode, alias or specification */
  search?: string
  category_id?: number | ''
  /** 1 = on the shelf, 2 = off the shelf */
  status?: number
  brand_id?: number | ''
  labes?: number[] | ''
  /** 1 = with suppliers, 2 = without */
  is_supplier?: number | ''
  split_type?: number | ''
  split_value?: number | ''
  /** filter by date of creation: from `start` to `end` */
  start?: string
  end?: string
}

interface GoodsId {
  item_id: number
}

export const blankGoods: Defaults<Goods> = {
  images: [],
  item_sn: '',
  item_label: [0],
  item_label_info: [],
  sku_attr: [],
  sku: [],
  supplier_list: [],
  presell_info: [],
  field_list: [],
}
export const goodsList = get('/item/index')<GoodsListQuery, Rows<GoodsRow & Pick<Goods, 'unit_name' | 'stock_sale'>>>({
  list: [{ images: [] }],
})
/** One row for each specification, with what labels need. `mast_barcode` 1 = only with a barcode, `mast_stock` 1 = only in stock. */
export const itemSkuList = get('/item/itemSkuList')<
  Paging & {
    name?: string
    category_id?: number
    status?: number
    brand_id?: number | ''
    warehouse_id?: number | ''
    mast_barcode?: 0 | 1
    mast_stock?: 0 | 1
  },
  LabelSku[]
>([blankLine])
export const goodsInfo = get('/item/show')<GoodsId, Goods>(blankGoods)
/** The prices of one specification: `sku_value1` … `sku_value3` are its values in the order of `sku_attr`. */
export const skuDetail = get('/item/viewDetail')<
  GoodsId & Partial<Record<`sku_value${number}`, string>>,
  { purchase_price?: Money; unit1_price?: Money; unit2_price?: Money }
>()
export const upItem = post('/item/upItem')<GoodsId & { status: 1 | 2 }, null>()
export const itemDelete = post('/item/destroy')<GoodsId, null>()

// ——— creating and editing goods ———

/** New goods codes. */
export const itemCoding = get('/item/number')<{ count: number; type: 1 }, string[]>()
export const itemCreate = post('/item/create')<GoodsForm, null>()
export const itemUpdate = post('/item/update')<GoodsForm, null>()

/** Returns a specification for every combination of values or, with `sku_current`, for those that this new value adds. Stores nothing. */
export const createSkuItem = readByPost('/item/createSkuItem')<
  {
    item_sn: string
    item_id: number | ''
    unit_name: string
    assist1_unit_name: string
    assist2_unit_name: string
    purchase_price: string | number
    /** only for copied goods: the assist units' own prices */
    uni1_price?: string | number
    uni2_price?: string | number
    sku_list: SkuAttribute[]
    /** index in `sku_list` of the attribute with the new value */
    index?: number
    sku_current?: string
  },
  SkuForm[]
>()
/** Checks whether a stored specification may be removed. Doesn't remove it. */
export const editSku = post('/item/editSku')<GoodsId & { item_sku_id: number }, null>()

export const unitList = get('/unit/allList')<{}, { list: Unit[] }>()
export const addUnit = post('/unit/create')<{ name: string; sort: number | string }, null>()

// ——— review ———

/** `check_status`: -1 = waiting, 2 = refused, 0 = all. `supplier_id` 0 = all suppliers. */
export const itemCheckList = get('/item/itemCheckList')<
  Paging & { search?: string; supplier_id?: number; check_status?: number },
  Rows<CheckedGoods>
>({ list: [{ images: [] }] })
/** `check_status`: "1" = approve, "2" = refuse */
export const itemCheck = post('/item/itemCheck')<{ item_id: number[]; check_status: '1' | '2'; refuse_reason: string }, null>()

// ——— many goods at once ———

interface GoodsIds {
  item_ids: number[]
}
type ItemIds = { item_id: number[] }

export const setItemsBrand = post('/item/itemBrand')<GoodsIds & { brand_id: number | '' }, null>()
export const setItemsLabel = post('/item/itemLabel')<GoodsIds & { item_label: number[] }, null>()
export const setItemsSplit = post('/item/setSplit')<ItemIds & { supply_type: 1 | 2 | ''; split_type: number; split_value: number }, null>()
export const setItemsGift = post('/item/setIsGift')<ItemIds & { is_gift: 1 | 0 }, null>()
export const setItemsFreeShip = post('/item/batchFreeShip')<ItemIds & { is_fee_ship_status: 1 | 0 }, null>()
export const setItemsSort = post('/item/editSort')<ItemIds & { sort: string }, null>()
export const setItemsStatus = post('/item/itemStatus')<GoodsIds & { status: 1 | 2 }, null>()
/** `category_attr`: ids from the top-level category down to `category_id` */
export const setItemsCategory = post('/item/itemCategory')<GoodsIds & { category_id: number; category_attr: number[] }, null>()
export const setItemsQuantity = post('/item/batchQuantity')<GoodsIds & { quantity: string }, null>()
export const batchOrderUnit = post('/item/batchOrderUnit')<GoodsIds & Record<'order_unit' | 'order_unit1' | 'order_unit2', 1 | -1>, null>()
export const setItemsMultiple = post('/item/batchMultiple')<
  GoodsIds & Record<'total_multiple' | 'unit1_total_multiple' | 'unit2_total_multiple', string>,
  null
>()
/** Adds suppliers to those that the goods already have. */
export const setItemsSupplier = post('/item/batchSupplier')<GoodsIds & { supplier_ids: number[] }, null>()

/** `system_type`: "1" = card with a link, "2" = card of the mini program */
export const itemShare = get('/item/itemShare')<
  GoodsId & { system_type: '1' | '2' },
  { title: string; desc: string; img_log: string; image: string; mini_wechat_id: string; mini_wechat_url: string }
>()

export const itemRelated = get('/shop/itemRelated')<{}, GoodsSettings>()
export const fieldItem = get('/item/fieldItem')<{}, CustomField[]>([blankField])
export const itemLabelList = get('/item/itemLabelList')<{}, GoodsLabel[]>([{ item_label_id: 0 }])

export const brandList = get('/brand/allList')<{}, { list: Brand[] }>()
export const createBrand = post('/brand/create')<{ name: string; sort: number | string }, null>()
export const editBrand = post('/brand/update')<{ name: string; sort: number | string; brand_id: number; is_show: 1 | -1 }, null>()
export const deleteBrand = post('/brand/destroy')<Brand, null>()

/** What the category form sends. `parent_id` '' = no parent, `category_id` '' = new category. */
export interface CategoryForm {
  parent_id: number | ''
  parent_name: string
  category_id: number | ''
  name: string
  thumb: string
}

export const categoryList = get('/category/index')<{}, Category[]>()
export const createCategory = post('/category/create')<CategoryForm, null>()
export const editCategory = post('/category/update')<CategoryForm, null>()
export const deleteCategory = post('/category/destroy')<CategoryForm, null>()
