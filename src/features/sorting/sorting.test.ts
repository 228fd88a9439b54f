import { expect, test } from 'vitest'
import { quantity } from '@/common/money'
import { defaultLabelPrintConfig, mergeFields } from './labelConfig'
import { compareWithBounds, boundsOf, inAssist, goesOnScale, orderedText, weighed, type SortingLine } from './sorting'

test.each([
  ['0.856', 2, 1.71],
  ['1.234', 2, 2.47],
  ['1.005', 1, 1.01],
  ['1.5', 0, 1.5],
  ['1.5', undefined, 1.5],
])('%s kg at %s base units per kilogram are %s base units', (weight, kg_convert, total) => {
  expect(weighed(quantity(weight), { kg_convert: kg_convert === undefined ? undefined : quantity(kg_convert) })).toBe(total)
})

test.each([
  ['斤', undefined, true],
  ['公斤', 1, true],
  ['KG', 0, true],
  ['g', undefined, true],
  ['枚', 1, false],
  ['枚', undefined, false],
  ['bag', 0, false],
  ['枚', '20.00', true],
])('goods kept in %s, of which %s make a kilogram, are weighed: %s', (unit_name, kg_convert, isSo) => {
  expect(goesOnScale({ unit_name, kg_convert: kg_convert === undefined ? undefined : quantity(kg_convert) })).toBe(isSo)
})

test.each([
  [20, 12, 0],
  [20, 8, 0],
  [20, 12.01, 1],
  [20, 7.99, -1],
  [10, 11, 0],
  [10, 11.5, 1],
  [10, 8.9, -1],
  ['', 99, 0],
  [0, 99, 0],
  ['x', 99, 0],
])('a tolerance of %s percent puts %s of 10 below (-1), within (0) or above it (1): %s', (percent, total, deviation) => {
  expect(compareWithBounds(quantity(total), boundsOf({ sort_total: quantity('10.00') }, { fresh_sorting_threshold: percent }))).toBe(
    deviation,
  )
})

test('the ordered quantity is shown in both units', () => {
  const line = { type_unit: 1, sort_total: quantity('10.00'), unit_name: '斤' } as SortingLine
  expect(orderedText(line)).toBe('10斤')
  expect(orderedText({ ...line, type_unit: 4, assist_unit_name: '箱', assist_bsoperation: quantity('20.00') })).toBe('10斤(1箱=20斤)')
  expect(orderedText({ ...line, type_unit: 2, assist1_unit_name: '板', original_total: quantity('2.00') })).toBe('10斤(2板)')
  expect(inAssist(quantity(2.47), { assist_bsoperation: quantity(4) })).toBe(0.62)
})

test("saved label fields come first and keep their titles, and attributes get the shop's names", () => {
  const [customer, , , , sorted] = defaultLabelPrintConfig.shop_print_config
  const fields = mergeFields([sorted, { ...customer, label: '收货方' }], { company_name: '', item_type1: '产地' })
  expect(fields).toHaveLength(20)
  expect(fields.slice(0, 3).map(({ field, label, draggable }) => [field, label, draggable])).toEqual([
    ['sort_number', '分拣数量', true],
    ['wholesaler_name', '收货方', true],
    ['wholesaler_sn', '客户编码', false],
  ])
  expect(fields.filter(({ field }) => field.startsWith('item_type')).map(({ label }) => label)).toEqual(['产地', '', '', '', '', ''])
})
