import { blankGoods } from '@/features/goods/goods.api'
import type { Goods, GoodsRow } from '@/features/goods/goods'
import { get, post, type Paging, type Rows } from '@/kit/request'

export type RetailGoods = Pick<GoodsRow, 'item_id' | 'title' | 'item_sn' | 'images' | 'sku_count' | 'purchase_price' | 'supply_type'>

/** Goods that the retail stores may sell. */
export interface RetailItem extends RetailGoods {
  retail_item_id: number
}

interface GoodsQuery extends Paging {
  search?: string
  category_id?: number
  brand_id?: number | ''
}

/** All goods that can become retail goods. */
export const itemList = get('/retailItem/itemList')<GoodsQuery, Rows<RetailGoods>>({ list: [{ images: [] }] })
export const retailItemList = get('/retailItem/retailItemList')<
  GoodsQuery & { supply_type?: number | ''; item_label?: number[] | '' },
  Rows<RetailItem>
>({ list: [{ images: [] }] })
export const addRetailItem = post('/retailItem/addRetailItem')<{ item_ids: number[] }, null>()
export const deleteRetailItem = post('/retailItem/deleteRetailItem')<{ retail_item_ids: number[] }, null>()
export const retailItemShow = get('/retailItem/retailItemShow')<{ item_id: number }, Goods>(blankGoods)
