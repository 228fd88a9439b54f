import type { Money } from '@/common/money'
import type { CustomField } from '@/features/fields/field'
import { get, post, type Paging, type Rows } from '@/kit/request'
import type { Brand, Category, Goods, GoodsLabel, GoodsRow, GoodsSettings } from './goods'

/** '' and 0 filter nothing. */
export interface GoodsListQuery extends Paging {
  /** a name, code, barcode, alias or specification */
  search?: string
  category_id?: number
  /** 1 on the shelf, 2 off */
  status?: number
  brand_id?: number | ''
  labes?: number[] | ''
  /** 1 with suppliers, 2 without */
  is_supplier?: number | ''
  split_type?: number | ''
  split_value?: number | ''
}

interface GoodsId {
  item_id: number
}

export const goodsList = get('/item/index')<GoodsListQuery, Rows<GoodsRow>>()
export const goodsInfo = get('/item/show')<GoodsId, Goods>()
/** The prices of one specification: `sku_value1` … `sku_value3` are its values in the order of `sku_attr`. */
export const skuDetail = get('/item/viewDetail')<
  GoodsId & Partial<Record<`sku_value${number}`, string>>,
  { purchase_price?: Money; unit1_price?: Money; unit2_price?: Money }
>()
export const upItem = post('/item/upItem')<GoodsId & { status: 1 | 2 }, null>()
export const itemDelete = post('/item/destroy')<GoodsId, null>()
/** `check_status` "1" approves, "2" refuses. */
export const itemCheck = post('/item/itemCheck')<{ item_id: number[]; check_status: '1' | '2'; refuse_reason: string }, null>()
/** `system_type` "1" asks for a link card, "2" for one of the mini program. */
export const itemShare = get('/item/itemShare')<
  GoodsId & { system_type: '1' | '2' },
  { title: string; desc: string; img_log: string; image: string; mini_wechat_id: string; mini_wechat_url: string }
>()

export const itemRelated = get('/shop/itemRelated')<{}, GoodsSettings>()
export const fieldItem = get('/item/fieldItem')<{}, CustomField[]>()
export const itemLabelList = get('/item/itemLabelList')<{}, GoodsLabel[]>()

export const brandList = get('/brand/allList')<{}, { list: Brand[] }>()
export const createBrand = post('/brand/create')<{ name: string; sort: number | string }, null>()
export const editBrand = post('/brand/update')<{ name: string; sort: number | string; brand_id: number; is_show: 1 | -1 }, null>()
export const deleteBrand = post('/brand/destroy')<Brand, null>()

/** What the category form sends; '' stands for no parent and for a new category. */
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
