import { expect, test } from 'vitest'
import { money, quantity } from '@/common/money'
import { skusOf } from '../goods/records'
import { pricedUnits } from '../goods/rows'
import { seed } from '../seed'
import { hide, isHidden } from './shields'
import { setSpecial, setSteps } from './special'

const world = seed()
const [shop] = world.shops
const [customer] = shop.customers

test("a customer's own price overrides the price of their area, which overrides that of their level", () => {
  const goods = shop.goods.find(
    (row) => row.sku_price_type === -1 && row.unit_price_type === -1 && row.unit_type === 1 && skusOf(row).length > 1,
  )!
  const box = Number(goods.assist1_bsoperation)
  const pays = (total = 1) =>
    skusOf(goods).map((sku) =>
      pricedUnits(shop, goods, sku, customer, quantity(total))
        .slice(0, 2)
        .map((unit) => Number(unit.price)),
    )
  const all = (...prices: number[]) => skusOf(goods).map(() => prices)
  shop.specialPrices = []
  const set = (type: 1 | 2 | 3, of: number, price: number) =>
    setSpecial({ world, shop }, goods, goods.sku[0].item_sku_id, { type, of }, { price: money(price) })
  set(1, customer.level_id, 9)
  expect(pays()).toEqual(all(9, 9 * box))
  set(3, customer.wholesaler_id, 7)
  set(2, customer.business_area_id, 8)
  expect(pays()).toEqual(all(7, 7 * box))
  shop.specialPrices.find((row) => row.type === 3)!.steps = [
    { total: quantity(10), price: money(6) },
    { total: quantity(20), price: money(5) },
  ]
  expect([9.9, 10, 25].map((total) => pays(total)[0][0])).toEqual([7, 6, 5])
  set(3, customer.wholesaler_id, 0)
  expect(pays()).toEqual(all(8, 8 * box))
})

test('changing a special price changes its first quantity step and keeps the others', () => {
  const goods = shop.goods.find((row) => row.unit_type === 1)!
  const [sku] = skusOf(goods)
  const to = { type: 3, of: customer.wholesaler_id } as const
  shop.specialPrices = []
  const set = (price: number) => setSpecial({ world, shop }, goods, sku.item_sku_id, to, { price: money(price) })
  const pays = () => [1, 10].map((total) => Number(pricedUnits(shop, goods, sku, customer, quantity(total))[0].price))
  const steps = (price: number) => [
    { total: quantity(1), price: money(price) },
    { total: quantity(10), price: money(9.5) },
  ]
  set(9.9)
  setSteps({ world, shop }, goods, shop.specialPrices[0], steps(9.9))
  set(8)
  expect(pays()).toEqual([8, 9.5])
  setSteps({ world, shop }, goods, shop.specialPrices[0], steps(8.2))
  expect([...pays(), Number(shop.specialPrices[0].price)]).toEqual([8.2, 9.5, 8.2])
})

test('goods hidden from a business area are also hidden from the areas below it', () => {
  const [{ item_id }] = shop.goods
  const area = shop.businessAreas.find((row) => row.business_area_id === customer.business_area_id)!
  shop.shields = []
  hide(shop, 3, area.parent_id, [item_id])
  expect(isHidden(shop, customer, item_id)).toBe(true)
  expect(isHidden(shop, { ...customer, business_area_id: area.parent_id }, item_id)).toBe(true)
  expect(isHidden(shop, { ...customer, business_area_id: shop.businessAreas.at(-1)!.business_area_id }, item_id)).toBe(false)
})
