/** Goods are hidden from: 1 = one customer, 2 = the customers of a level, 3 = those of a business area and the areas below it. */
export type ShieldKind = 1 | 2 | 3

export interface ShieldedGoods {
  item_id: number
  title: string
  item_sn: string
  images: string
  unit_name: string
  sku_count: number
}

/** Some replies contain `name`, others `level_name`. */
export interface ShieldedLevel {
  level_id: number
  name?: string
  level_name?: string
}

export interface ShieldedCustomer {
  wholesaler_id: number
  name: string
  mobile: string
  level_name?: string
  business_area_name?: string
}

/** Why a customer doesn't see goods. The last one tells whether it is the customer's own business area or one above it. */
type Source = 'item_shield_wholesaler' | 'item_shield_level' | 'item_shield_business_area' | 'item_shield_current_business_area'

/** `status`: 1 = on sale, 2 = not on sale, anything else = deleted */
export type HiddenGoods = ShieldedGoods & { status: number } & Record<Source, 0 | 1>

export function shieldSource(goods: Pick<HiddenGoods, Source>): string {
  return [
    goods.item_shield_wholesaler && '按指定客户',
    goods.item_shield_level && '按客户等级',
    goods.item_shield_business_area && `按业务区域${goods.item_shield_current_business_area ? '(当前区域)' : '(上级区域)'}`,
  ]
    .filter(Boolean)
    .join(';')
}
