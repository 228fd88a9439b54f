import { get, post, type Paging, type Rows } from '@/kit/request'
import type { HiddenGoods, ShieldedCustomer, ShieldedGoods, ShieldedLevel, ShieldKind } from './shield'

// ——— whom one goods is hidden from ———

interface GoodsId {
  item_id: number
}
/** The whole choice of all three kinds. */
export type Shield = GoodsId & Record<'level_id' | 'business_area_id' | 'wholesaler_id', number[]>

export const itemShieldInfo = get('/item/itemShieldInfo')<GoodsId, { level: ShieldedLevel[]; business_area: number[] }>({
  level: [{ level_id: 0 }],
  business_area: [0],
})
export const getShieldWholesaler = get('/item/getShieldWholesaler')<GoodsId, Rows<ShieldedCustomer>>()
/** Adds the customers of the choice. */
export const createShieldWholesaler = post('/item/createShieldWholesaler')<Shield, null>()
/** Takes the place of all that was chosen before. */
export const createShield = post('/item/createShield')<Shield, null>()
export const deleteShieldWholesaler = post('/item/deleteShieldWholesaler')<GoodsId & { wholesaler_id: number[] }, null>()

// ——— what is hidden from one customer ———

interface Customer {
  wholesaler_id: number
}
type GoodsQuery = Customer & Paging & { search?: string; category_id?: number | '' }

/** By `type` from himself, from his level or from his area. */
export const wholesalerShieldItem = get('/item/wholesalerShieldItem')<
  GoodsQuery & { type: ShieldKind },
  Rows<ShieldedGoods> & { wholesaler: Pick<ShieldedCustomer, 'name' | 'mobile' | 'level_name' | 'business_area_name'> }
>()
export const setWholesalerShieldItem = post('/item/setWholesalerShieldItem')<Customer & { item_id: number[]; type: ShieldKind }, null>()
export const deleteWholesalerShieldItem = post('/item/deleteWholesalerShieldItem')<
  Customer & { item_id: number[]; type: ShieldKind },
  null
>()
/** All of it, with the reasons. */
export const wholesalerShieldItemAll = get('/item/wholesalerShieldItemAll')<GoodsQuery, Rows<HiddenGoods>>()
