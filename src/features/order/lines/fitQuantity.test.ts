import { expect, test } from 'vitest'
import { quantity } from '@/common/money'
import { fitQuantity } from './fitQuantity'

const minimum5 = { unit_type: -1, quantity: quantity(5) }
const by = (multiple: number) => ({ total_multiple: quantity(multiple) })

test.each([
  ['raised below the minimum', 0, 1, minimum5, 5],
  ['lowered below the minimum', 5, 4, minimum5, 0],
  ['above the minimum', 5, 7, minimum5, 7],
  ['minimum, then up to the multiple', 0, 1, { ...minimum5, ...by(3) }, 6],
  ['up to the multiple', 6, 7, { ...minimum5, ...by(3) }, 9],
  ['a multiple may fall below the minimum', 6, 5, { ...minimum5, ...by(3) }, 3],
  ['unchanged counts as lowered', 5, 5, by(3), 3],
  ['several units ignore the minimum', 0, 1, { ...minimum5, ...by(3), unit_type: 1 }, 3],
  ['several specifications ignore the minimum', 0, 1, { ...minimum5, sku_count: 2 }, 1],
  ['nothing held before', undefined, 1, { ...minimum5, ...by(2) }, 6],
  ['half a kilogram is enough', 0, 0.1, { unit_type: -1, quantity: quantity('0.5') }, 0.5],
  ['minimum in boxes of 2', 0, 1, { ...minimum5, type_unit: 2, assist1_bsoperation: quantity(2) }, 3],
  ['multiple of the first assist unit', 0, 2, { unit_type: 1, type_unit: 2, unit1_total_multiple: quantity(4) }, 4],
  ['a multiple of 1 leaves decimals alone', 0, 1.5, by(1), 1.5],
  ['decimal multiples are exact', 0.5, 0.3, by(0.1), 0.3],
  ['0 stays 0', 5, 0, minimum5, 0],
  ['an emptied box stays empty', 5, '', minimum5, ''],
])('a quantity is adjusted to the minimum and multiple: %s', (_, total, value, goods, expected) => {
  expect(fitQuantity(value as never, { ...goods, total: total === undefined ? undefined : quantity(total) })).toBe(expected)
})
