import { get, post, type Paging, type Rows } from '@/kit/request'
import type { HiddenGoods, ShieldedCustomer, ShieldedGoods, ShieldedLevel, ShieldKind } from './shield'

// ——— from whom certain goods are hidden ———

interface GoodsId {
  item_id: number
}
/** All levels, business areas and customers that the goods are hidden from. */
export type Shield = GoodsId & Record<'level_id' | 'business_area_id' | 'wholesaler_id', number[]>

export const itemShieldInfo = get('/item/itemShieldInfo')<GoodsId, { level: ShieldedLevel[]; business_area: number[] }>({
  level: [{ level_id: 0 }],
  business_area: [0],
})
export const getShieldWholesaler = get('/item/getShieldWholesaler')<GoodsId, Rows<ShieldedCustomer>>()
/** Hides the goods from further customers: those in `wholesaler_id`. */
export const createShieldWholesaler = post('/item/createShieldWholesaler')<Shield, null>()
/** Replaces all earlier choices for the goods. */
export const createShield = post('/item/createShield')<Shield, null>()
export const deleteShieldWholesaler = post('/item/deleteShieldWholesaler')<GoodsId & { wholesaler_id: number[] }, null>()

// ——— what is hidden from one customer ———

interface Customer {
  wholesaler_id: number
}
type GoodsQuery = Customer & Paging & { search?: string; category_id?: number | '' }

/** Goods hidden by rules of one `type`: for this customer, for their level or for their business area. */
export const wholesalerShieldItem = get('/item/wholesalerShieldItem')<
  GoodsQuery & { type: ShieldKind },
  Rows<ShieldedGoods> & { wholesaler: Pick<ShieldedCustomer, 'name' | 'mobile' | 'level_name' | 'business_area_name'> }
>()
export const setWholesalerShieldItem = post('/item/setWholesalerShieldItem')<Customer & { item_id: number[]; type: ShieldKind }, null>()
export const deleteWholesalerShieldItem = post('/item/deleteWholesalerShieldItem')<
  Customer & { item_id: number[]; type: ShieldKind },
  null
>()
/** All goods that are hidden from the customer, with the reasons. */
export const wholesalerShieldItemAll = get('/item/wholesalerShieldItemAll')<GoodsQuery, Rows<HiddenGoods>>()
