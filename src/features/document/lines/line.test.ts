import { expect, test } from 'vitest'
import { money, quantity, toNumber } from '@/common/money'
import { lastPriceOf, quantityText, subtotalOf, type DocumentLine } from './line'

const line = (more: object): DocumentLine => ({
  item_title: '苹果',
  total: quantity(3),
  price: money(2.5),
  type_unit: 1,
  unit_name: 'kg',
  ...more,
})
const inBoxes = { unit_type: 2, type_unit: 4, assist_bsoperation: quantity(9.6), assist_unit_name: '箱' }

test.each([
  ['without a subtotal', line({ total_fee: money(0) }), '3kg', 7.5],
  ['with its own subtotal', line({ total_fee: money(7) }), '3kg', 7],
  ['an auxiliary unit is priced by the base unit', line(inBoxes), '28.8kg(3箱)', 72],
  ['weighed boxes', line({ ...inBoxes, unit_total: quantity(28.45) }), '28.45kg(3箱)', 71.13],
  ['boxes that are priced by the box', line({ ...inBoxes, isPricedByUnit: true }), '3箱', 7.5],
  ['a gift', line({ is_gift: 1 }), '3kg', 0],
])('quantity and subtotal of a line: %s', (_, given, text, subtotal) => {
  expect(quantityText(given)).toBe(text)
  expect(toNumber(subtotalOf(given))).toBe(subtotal)
})

test('the last purchase price of a weighed box is calculated from the price of the base unit', () => {
  const paid = { last_purchase_price: money(5), unit1_last_purchase_price: money(60) }
  expect([1, 2, 3, 4].map((type_unit) => lastPriceOf(paid, { type_unit, bsoperation: quantity(12.5) }))).toEqual([5, 60, undefined, 62.5])
})
