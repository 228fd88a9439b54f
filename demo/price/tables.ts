import type { Money, Quantity } from '@/common/money'
import type { SpecialKind } from '@/features/price/price'
import type { ShieldKind } from '@/features/shield/shield'

export interface PriceTables {
  specialPrices: StoredSpecial[]
  shields: StoredShield[]
}

/** A special price for a customer level, a business area or a customer. */
export interface StoredSpecial extends UnitPrices {
  item_price_id: number
  type: SpecialKind
  /** the level, the area or the customer */
  of: number
  item_id: number
  /** 0 for goods whose specifications share one price */
  item_sku_id: number
  /** prices by quantity for the base unit, the smallest quantity first; a step without a price uses `price` */
  steps: { total: Quantity; price?: Money }[]
}

/** Special prices by unit. For a unit without one, the next special price applies, or else the normal price. */
export interface UnitPrices {
  price?: Money
  unit1_price?: Money
  unit2_price?: Money
}

/** Goods that are hidden from a customer, a customer level, or a business area with all areas below it. */
export interface StoredShield {
  item_id: number
  type: ShieldKind
  of: number
}
