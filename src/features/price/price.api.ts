import { get, post, type Paging, type Rows } from '@/kit/request'
import type { PriceKind, PriceRecord, PriceStep, SpecialKind, SpecialPrice } from './price'

/** '' and 0 filter nothing. */
export interface PriceQuery extends Paging {
  /** a name, code, barcode, alias or specification */
  search?: string
  category_id?: number
  /** 1 on the shelf, 2 off */
  status?: number
  brand_id?: number | ''
  labes?: number[] | ''
}

type Sku = Pick<PriceRecord, 'item_id' | 'item_sku_id'>

export const itemPriceList = get('/item/itemPriceList')<PriceQuery, Rows<PriceRecord>>()

/** Writes the prices of the kind that `result` names, as they were typed. */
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

/** Sets one kind of price of many goods from another. */
export const itemPrice = post('/item/itemPrice')<Formula & { item_ids: number[] }, null>()

// ——— special prices ———

export const levelList = get('/item/levelList')<Sku, SpecialPrice[]>()
/** The tree of areas. */
export const businessAreaList = get('/item/businessAreaList')<Sku, SpecialPrice[]>()
export const wholesalerList = get('/item/wholesalerList')<Paging & Partial<Sku> & { search?: string }, Rows<SpecialPrice>>()
/** `unit_status` names the units that have a price: 1 the base unit, 2 and 3 the assist units. */
export const saveItemPrice = post('/item/saveItemPrice')<
  Omit<SpecialPrice, 'price' | 'unit1_price' | 'unit2_price'> &
    Record<'price' | 'unit1_price' | 'unit2_price', string> & { type: SpecialKind; unit_status: number[] },
  null
>()
export const delItemPrice = post('/item/delItemPrice')<{ item_price_id: number }, null>()
/** Takes the special prices of a kind from these goods, without `item_ids` from all. */
export const clearWholesalerPrice = post('/item/clearWholesalerPrice')<{ type: SpecialKind; item_ids?: number[] }, null>()

export const itemPriceLadder = get('/item/itemPriceLadder')<{ item_price_id: number }, { unit_name: string; unit: PriceStep[] }>({
  unit: [],
})
export const saveItemLadder = post('/item/saveItemLadder')<{ item_price_id: number; item_ladder: PriceStep[] }, null>()
