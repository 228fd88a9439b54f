import { compare, multiply, roundMoney, type Money, type Quantity } from '@/common/money'
import type { SpecialKind } from '@/features/price/price'
import type { StoredCustomer } from '../customer/tables'
import type { StoredGoods } from '../goods/tables'
import { createIndex } from '../tableIndex'
import { nextId, type Shop, type World } from '../world'
import type { StoredSpecial, UnitPrices } from './tables'

const byGoods = createIndex<StoredSpecial>((row) => [row.item_id])

/** If all specifications share one price, they share its special prices, too. These are stored with the id 0. */
const keyOf = (goods: StoredGoods, item_sku_id: number) => (goods.sku_price_type === 1 ? item_sku_id : 0)

export function specialsOf(shop: Shop, goods: StoredGoods, item_sku_id: number): StoredSpecial[] {
  const key = keyOf(goods, item_sku_id)
  return byGoods(shop.specialPrices, goods.item_id).filter((row) => row.item_sku_id === key)
}

/** Returns the special prices for a customer, by precedence: the customer's own, that of the business area, that of the level. */
export function specialsFor(shop: Shop, goods: StoredGoods, item_sku_id: number, customer: StoredCustomer): StoredSpecial[] {
  const ids = { 1: customer.level_id, 2: customer.business_area_id, 3: customer.wholesaler_id }
  return specialsOf(shop, goods, item_sku_id)
    .filter((row) => row.of === ids[row.type])
    .sort((a, b) => b.type - a.type)
}

/** Returns the price per base unit when `total` of them are bought. `undefined`: there is no special price for it. */
export function stepPrice({ steps, price }: StoredSpecial, total: Quantity): Money | undefined {
  return steps.findLast((step) => compare(total, step.total) >= 0)?.price ?? price
}

/** Replaces a special price. Without any price above 0, it is removed. */
export function setSpecial(
  { world, shop }: { world: World; shop: Shop },
  goods: StoredGoods,
  item_sku_id: number,
  { type, of }: { type: SpecialKind; of: number },
  prices: UnitPrices,
): void {
  const former = specialsOf(shop, goods, item_sku_id).find((row) => row.type === type && row.of === of)
  const given = Object.fromEntries(Object.entries(prices).filter(([, price]) => compare(price, 0) > 0)) as UnitPrices
  if (former) shop.specialPrices = shop.specialPrices.filter((row) => row !== former)
  if (!Object.keys(given).length) return
  if (goods.unit_price_type !== 1 && given.price) {
    if (goods.assist1_unit_id) given.unit1_price = roundMoney(multiply(given.price, goods.assist1_bsoperation))
    if (goods.assist2_unit_id) given.unit2_price = roundMoney(multiply(given.price, goods.assist2_bsoperation))
  }
  shop.specialPrices.push({
    item_price_id: former?.item_price_id ?? nextId(world),
    type,
    of,
    item_id: goods.item_id,
    item_sku_id: keyOf(goods, item_sku_id),
    steps: former?.steps ?? [],
    ...given,
  })
}

/** Sets the quantities from which a special price changes. The step for 1 unit stores no price: it always uses the special price itself. */
export function setSteps(
  context: { world: World; shop: Shop },
  goods: StoredGoods,
  special: StoredSpecial,
  steps: { total: Quantity; price: Money }[],
): void {
  const whole = steps.find(({ total }) => compare(total, 1) === 0)
  special.steps = steps.map((step) => (step === whole ? { total: step.total } : step))
  const { item_sku_id, unit1_price, unit2_price } = special
  if (whole) setSpecial(context, goods, item_sku_id, special, { price: whole.price, unit1_price, unit2_price })
}
