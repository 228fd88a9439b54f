import { expect, test } from 'vitest'
import { money, quantity } from '@/common/money'
import type { GoodsSku } from '@/features/goods/goods'
import type { OrderLine } from '@/features/order/order'
import { scannedLines, startLine } from './scan'

const bag = { unit_id: 1, type_unit: 1, name: '袋', bsoperation: quantity(1), price: money(5) }
const box = { unit_id: 2, type_unit: 2, name: '箱', bsoperation: quantity(12), price: money(55) }
const goods = { item_sku_id: 7, unit_type: 1, unit_name: '袋', purchase_price: money(6), unit_info: [bag, box] } as GoodsSku
const unpriced = { ...goods, unit_info: [bag, box].map((unit) => ({ ...unit, price: undefined })) } as unknown as GoodsSku

const line = (fields: object) => ({ item_sku_id: 7, type_unit: 1, total: 3, price: 4, total_fee: 12, ...fields }) as unknown as OrderLine
const special = line({ total: 9, price: 1, total_fee: 9, is_bargain: 1, order_item_id: 8 })

test.each([
  ['new goods', goods, [line({ item_sku_id: 8 })], { type_unit: 1, total: 1, price: 5, total_fee: 5 }],
  ['a price of 0', { ...goods, unit_info: [{ ...bag, price: money(0) }] }, [], { price: 0, total_fee: 0 }],
  ['no price', unpriced, [], { price: 6, total_fee: 6 }],
  ['counted in an auxiliary unit', { ...goods, unit_type: 2 as const, assist_bsoperation: quantity(12.5) }, [], { type_unit: 4, total: 1, unit_total: 12.5, total_fee: 62.5 }],
  ['the line held last', goods, [line({}), line({ type_unit: 2, total: 4 })], { type_unit: 2, total: 4 }],
  ['the ordinary line before the special price', goods, [line({}), special], { total: 3, price: 4, is_bargain: -1 }],
])('scanned goods start with: %s', (_, scanned, held, started) => {
  expect(startLine(scanned, { held, isGift: false }, 2)).toMatchObject(started)
})

test('a unit without a price of its own costs what its base units cost', () => {
  expect(scannedLines.changeUnit(startLine(unpriced, { held: [], isGift: false }, 0), unpriced.unit_info[1])).toMatchObject({ price: 72, total_fee: 72 })
})
