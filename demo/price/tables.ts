import type { Money, Quantity } from '@/common/money'
import type { SpecialKind } from '@/features/price/price'
import type { ShieldKind } from '@/features/shield/shield'

export interface PriceTables {
  specialPrices: StoredSpecial[]
  shields: StoredShield[]
}

/** What a customer level, a business area or a customer pays. */
export interface StoredSpecial extends UnitPrices {
  item_price_id: number
  type: SpecialKind
  /** the level, the area or the customer */
  of: number
  item_id: number
  /** 0 for goods whose specifications share one price */
  item_sku_id: number
  /** of the base unit, the smallest quantity first; one without a price has the special price */
  steps: { total: Quantity; price?: Money }[]
}

/** Without a price, the goods' own holds. */
export interface UnitPrices {
  price?: Money
  unit1_price?: Money
  unit2_price?: Money
}

/** A goods that a customer, a level or an area with those below it doesn't get to see. */
export interface StoredShield {
  item_id: number
  type: ShieldKind
  of: number
}
