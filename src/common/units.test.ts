import { expect, test } from 'vitest'
import { quantity } from './money'
import { baseUnits, chosenUnitName, pricedQuantity, pricedUnitName, orderMultiple } from './units'

const goods = {
  unit_info: [
    { type_unit: 1, name: '瓶', bsoperation: quantity(1) },
    { type_unit: 2, name: '箱', bsoperation: quantity('12.00') },
  ],
  assist2_bsoperation: quantity(144),
  assist_bsoperation: quantity('2.5'),
  total_multiple: quantity(2),
  unit1_total_multiple: quantity(3),
  unit_name: '瓶',
  assist1_name: '箱',
  assist2_unit_name: '托',
  assist_unit_name: '筐',
}

test.each([
  [undefined, 1, 2, '瓶'],
  [1, 1, 2, '瓶'],
  [2, 12, 3, '箱'],
  [3, 144, 0, '托'],
  [4, 2.5, 2, '筐'],
])('unit %s has %s base units, is ordered in multiples of %s and is called %s', (type_unit, units, multiple, name) => {
  const line = { ...goods, type_unit }
  expect([baseUnits(line), orderMultiple(line), chosenUnitName(line)]).toEqual([units, multiple, name])
})

test('a unit without a conversion counts as the base unit', () => {
  expect(baseUnits({ type_unit: 4, assist_bsoperation: quantity('') })).toBe(1)
})

const names = { unit_name: '斤', assist1_name: '箱', assist1_unit_name: '件', assist2_name: '', assist_unit_name: '筐' }

test.each([
  [1, 1, '斤'],
  [2, 1, '箱'],
  [2, 2, '箱'],
  [2, 3, '件'],
  [2, 4, '件'],
  [3, 1, '斤'],
  [4, 1, '斤'],
  [4, 3, '斤'],
  [2, 9, '斤'],
])('unit %s in documents of kind %s is priced per %s', (type_unit, kind, name) => {
  expect(pricedUnitName({ ...names, type_unit }, kind)).toBe(name)
})

test('only lines in the auxiliary unit are priced by their base quantity', () => {
  const line = { total: quantity(2), unit_total: quantity(24) }
  expect([1, 2, 4, '4'].map((type_unit) => pricedQuantity({ ...line, type_unit: type_unit as number }))).toEqual([2, 2, 24, 2])
})
