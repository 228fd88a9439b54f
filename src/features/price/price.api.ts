import { get, post, type Paging, type Rows } from '@/kit/request'
import type { PriceKind, PriceRecord, PriceStep, SpecialKind, SpecialPrice } from './price'

/** '' and 0 mean "no filter". */
export interface PriceQuery extends Paging {
  /** a name, code, barcode, alias or specification */
  search?: string
  category_id?: number
  /** 1 = on the shelf, 2 = off the shelf */
  status?: number
  brand_id?: number | ''
  labes?: number[] | ''
}

type Sku = Pick<PriceRecord, 'item_id' | 'item_sku_id'>

export const itemPriceList = get('/item/itemPriceList')<PriceQuery, Rows<PriceRecord>>()

/** Saves the prices of the kind `result`, as the user typed them. */
export const fastSaveItemPrice = post('/item/fastSaveItemPrice')<
  Sku & { result: PriceKind } & Record<'price' | 'unit1_price' | 'unit2_price', string>,
  null
>()

export interface Formula {
  result: PriceKind
  factor: PriceKind
  rule: '+' | '-' | '*'
  factor_value: string
}

/** Calculates one kind of price (`result`) of many goods from another (`factor`), and saves it. */
export const itemPrice = post('/item/itemPrice')<Formula & { item_ids: number[] }, null>()

// ——— special prices ———

export const levelList = get('/item/levelList')<Sku, SpecialPrice[]>()
/** Returns the tree of business areas. */
export const businessAreaList = get('/item/businessAreaList')<Sku, SpecialPrice[]>()
export const wholesalerList = get('/item/wholesalerList')<Paging & Partial<Sku> & { search?: string }, Rows<SpecialPrice>>()
/** `unit_status`: the units that have a price, 1 = base unit, 2 and 3 = assist units */
export const saveItemPrice = post('/item/saveItemPrice')<
  Omit<SpecialPrice, 'price' | 'unit1_price' | 'unit2_price'> &
    Record<'price' | 'unit1_price' | 'unit2_price', string> & { type: SpecialKind; unit_status: number[] },
  null
>()
export const delItemPrice = post('/item/delItemPrice')<{ item_price_id: number }, null>()
/** Deletes all special prices of one kind: those of the given goods, or without `item_ids` those of all goods. */
export const clearWholesalerPrice = post('/item/clearWholesalerPrice')<{ type: SpecialKind; item_ids?: number[] }, null>()

export const itemPriceLadder = get('/item/itemPriceLadder')<{ item_price_id: number }, { unit_name: string; unit: PriceStep[] }>({
  unit: [],
})
export const saveItemLadder = post('/item/saveItemLadder')<{ item_price_id: number; item_ladder: PriceStep[] }, null>()
