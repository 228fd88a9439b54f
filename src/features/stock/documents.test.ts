// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { money, quantity } from '@/common/money'
import { purchaseKind } from '@/features/purchase/purchase'
import { inBaseUnits, suggestedQuantity } from './replenishment'
import { atCost, offerOf, type StockLine } from './stockLine'
import { shortLine } from './transfer'

const units = [
  { type_unit: 1, unit_id: 1, name: '瓶', bsoperation: quantity(1) },
  { type_unit: 2, unit_id: 2, name: '箱', bsoperation: quantity(12) },
]
const line = (more: Partial<StockLine>) =>
  ({
    item_title: '可乐',
    sku_name: '500ml',
    unit_info: units,
    type_unit: 1,
    total: quantity(1),
    cost_price: money(2.5),
    ...more,
  }) as StockLine

test.each([
  ['no more than there is', line({ stock: quantity(10), total: quantity(10) }), undefined],
  ['boxes count by what is in them', line({ stock: quantity(10), type_unit: 2, total: quantity(5) }), '商品:可乐 规格:500ml  库存不足'],
  ['a batch is named', line({ stock: quantity(5), total: quantity(6), stock_batch_sn: 'A1' }), '商品:可乐 规格:500ml 批次号: A1 库存不足'],
  ['a stock that is not known holds nothing up', line({ total: quantity(99) }), undefined],
])('checking the stock for a transfer: %s', (_, given, told) => expect(shortLine([given])).toBe(told))

test.each([
  [10, 3.4, 1, 0, 6],
  [10, 3.4, 1, 2, 5.6],
  [10, 12, 0, 0, -2],
  [0, 2.5, 0, 0, -2],
  [undefined, undefined, undefined, 0, 0],
])('safety stock %s, %s in stock, %s in transit: with %s decimals, %s more are suggested', (safe, stock, coming, decimals, more) => {
  const figures = { stock_safe: safe, stock, transit_number: coming } as never
  expect(suggestedQuantity(figures, decimals)).toBe(more)
})

test.each([
  ['on stock documents', atCost],
  ['on purchases', purchaseKind.entry.lines],
])('the price of a larger unit is calculated from the base unit, %s', (_, lines) => {
  setActivePinia(createPinia())
  const offer = offerOf(line({}) as never)
  expect(offer).toMatchObject({ total: 0, unit_name: '瓶', price: 2.5 })
  const two = { ...offer, ...lines.changeTotal(offer, quantity(2), 0) }
  expect(lines.changeUnit(two, units[1])).toMatchObject({ type_unit: 2, unit_id: 2, unit_name: '箱', price: 30, total_fee: 60 })
  expect(lines.changeUnit(two, { ...units[1], type_unit: 4 })).toMatchObject({ unit_total: 24, price: 30, total_fee: 60 })
})

test('a replenishment entered in boxes is saved in base units, at the price per base unit', () => {
  const boxes = line({ type_unit: 2, unit_id: 2, unit_name: '箱', total: quantity(2), price: money(30), total_fee: money(60) })
  expect(inBaseUnits(boxes)).toMatchObject({ type_unit: 1, unit_id: 1, unit_name: '瓶', total: 24, price: 2.5, total_fee: 60 })
})
