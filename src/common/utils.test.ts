import { expect, test } from 'vitest'
import { quantity } from './money'
import { calculateDistance, finishingData, getArrayToObjData, goodsInterceptors, MathRound } from './utils'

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
])('%s', (_, total, value, goods, expected) => {
  expect(goodsInterceptors(value as never, { ...goods, total: total === undefined ? undefined : quantity(total) })).toBe(expected)
})

test.each([
  [1.005, 100, 1],
  [2.675, 100, 2.68],
  [-2.5, 1, -2],
  ['12.346', 100, 12.35],
  ['abc', 100, 0],
  [undefined, 100, 0],
])('%s to 1/%s is %s', (value, factor, expected) => expect(MathRound(value, factor)).toBe(expected))

test('keys are renamed in place, also when names are swapped', () => {
  const rows = [
    { name: '北仓', warehouse_id: 1, stock: 3 },
    { supplier_name: '海天', label: 'old' },
  ]
  expect(finishingData(rows, { 'name|supplier_name|': 'label', warehouse_id: 'value' })).toBe(rows)
  expect(rows).toEqual([{ label: '北仓', value: 1, stock: 3 }, { label: '海天' }])
  expect(finishingData({ a: 1, b: 2 }, { a: 'b', b: 'a' })).toEqual({ a: 2, b: 1 })
})

test('picked keys are there even without a value', () => {
  const row: { split_type: number; split_value?: number; total: number } = { split_type: 2, total: 3 }
  expect(Object.entries(getArrayToObjData(['split_type', 'split_value'], row))).toEqual([
    ['split_type', 2],
    ['split_value', undefined],
  ])
})

test.each([
  [[39.9, 116.4, 39.9, 116.4], '0.0'],
  [[0, 0, 0, 180], '20015086.8'],
  [[0, 0, 0, 1], '111194.9'],
  [[60, 10, 60, 10.001], '55.6'],
] as const)('distance of %j', ([a, b, c, d], metres) => expect(calculateDistance(a, b, c, d)).toBe(metres))
