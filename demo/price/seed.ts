import { multiply, quantity, roundMoney, type Money } from '@/common/money'
import { UnitType } from '@/common/units'
import { skusOf } from '../goods/records'
import type { StoredGoods } from '../goods/tables'
import type { World } from '../world'
import { hide } from './shields'
import { setSpecial } from './special'

/** Seeds special prices and hidden goods. The shop's first customer has special prices of all three kinds, and many hidden goods. */
export function seedPrices(world: World): void {
  for (const shop of world.shops) {
    const [customer, second] = shop.customers
    const share = ({ purchase_price, unit1_price, unit2_price }: StoredGoods, part: number) => {
      const less = (price?: Money) => price && roundMoney(multiply(price, part))
      return { price: less(purchase_price), unit1_price: less(unit1_price), unit2_price: less(unit2_price) }
    }
    const set = (goods: StoredGoods, type: 1 | 2 | 3, of: number, part: number) =>
      skusOf(goods).forEach(({ item_sku_id }) => setSpecial({ world, shop }, goods, item_sku_id, { type, of }, share(goods, part)))
    const priced = shop.goods.filter((goods) => goods.status === 1 && goods.unit_type === UnitType.several)
    for (const [place, goods] of priced.slice(0, 12).entries()) {
      set(goods, 1, customer.level_id, 0.96)
      if (place % 2 === 0) set(goods, 2, customer.business_area_id, 0.94)
      if (place % 4 === 0) set(goods, 3, customer.wholesaler_id, 0.9)
    }
    for (const special of shop.specialPrices.filter((row) => row.type === 3)) {
      special.steps = [10, 50].map((total, index) => ({
        total: quantity(total),
        price: roundMoney(multiply(special.price, 0.97 - index * 0.03)),
      }))
    }

    const above = shop.businessAreas.find((area) => area.business_area_id === customer.business_area_id)!.parent_id
    const last = shop.goods.map((goods) => goods.item_id).reverse()
    hide(shop, 1, customer.wholesaler_id, last.slice(0, 12))
    hide(shop, 2, customer.level_id, last.slice(10, 13))
    hide(shop, 3, above || customer.business_area_id, last.slice(12, 16))
    hide(shop, 3, second.business_area_id, last.slice(16, 17))
  }
}
