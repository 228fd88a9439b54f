import { expect, test } from 'vitest'
import { money, quantity } from '@/common/money'
import type { Goods } from '../goods'
import { blankGoods, goodsFormOf, priceOf, type GoodsForm, type SkuForm } from './form'
import { fillEmptyPrices, mergeEdited } from './skus'
import { unitProblem, clearUnusedUnits } from './units'

const stored = (goods: object) => ({ sku_count: 0, sku: [], presell: 1, presell_info: [], field_list: [], ...goods }) as unknown as Goods

test('the goods form keeps zeros and specifications, but shows unset presale terms as empty', () => {
  const goods = stored({
    sort: 0,
    is_gift: 0,
    sku_count: 1,
    sku: [{ item_sku_id: 7 }],
    presell_info: { presell_type: 2, deposit: 0, end_time: '0000-00-00 00:00:00', ship_time: '2026-05-01 08:00:00', pay_ship_day: 7 },
  })
  expect(goodsFormOf(goods)).toMatchObject({
    sort: 0,
    is_gift: 0,
    is_skus: true,
    mulspeclist: [{ item_sku_id: 7 }],
    field_list: {},
    presell_info: { presell_type: 2, deposit_type: 1, deposit: '', end_time: '', ship_time: '2026-05-01', pay_ship_day: '7' },
  })
  expect(goodsFormOf(stored({ presell: -1 })).presell_info).toEqual(blankGoods().presell_info)
})

test('the cost of a larger unit is calculated from the base unit', () => {
  const units = { assist1_bsoperation: quantity(12), assist2_bsoperation: quantity(0), cost_price: money('2.08') }
  expect(goodsFormOf(stored(units))).toMatchObject({ cost_price1: 24.96, cost_price2: '' })
})

const bottle = { unit_name: '瓶', unit_id: 1 }
const carton: Partial<GoodsForm> = { ...bottle, unit_type: 1, order_unit: [1, 2, 2], assist1_unit_name: '提', assist1_bsoperation: '6' }

test.each<[string, object, string | undefined]>([
  ['no base unit', {}, '请选择订货单位'],
  ['a single unit needs nothing else', { ...bottle, order_unit: [2, 2, 2] }, undefined],
  ['none to order in', { ...carton, order_unit: [2, 2, 2] }, '订货单位必须选择至少一个!'],
  ['no conversion', { ...carton, assist1_bsoperation: '' }, '请填写正确的副单位1转换量!'],
  ['a typed zero', { ...carton, assist1_bsoperation: '0' }, '副单位1转换量需要至少大于1'],
  ['one more than that', { ...carton, assist1_bsoperation: '1.5' }, undefined],
  ['equal conversions', { ...carton, assist2_unit_name: '箱', assist2_bsoperation: 6 }, '副单位2转换量必须大于副单位1转换量'],
  ['compared as numbers', { ...carton, assist2_unit_name: '箱', assist2_bsoperation: '24' }, undefined],
  [
    'an auxiliary unit of nothing',
    { ...bottle, unit_type: 2, assist_unit_name: '箱', assist_bsoperation: '0' },
    '请填写正确的辅助单位转换量!',
  ],
])('checking the units of goods: %s', (_, units, problem) => expect(unitProblem({ ...blankGoods(), ...units } as GoodsForm)).toBe(problem))

test("units that don't belong to the chosen kind are cleared", () => {
  const both: GoodsForm = {
    ...blankGoods(),
    ...carton,
    assist1_unit_id: 2,
    assist_unit_name: '筐',
    default_order_unit: 2,
    default_order_unit_name: '提',
  }
  expect(clearUnusedUnits(both)).toMatchObject({ assist1_unit_name: '提', assist_unit_name: '', default_order_unit: 2 })
  expect(clearUnusedUnits({ ...both, unit_type: 2 })).toMatchObject({
    assist1_unit_name: '',
    assist1_bsoperation: '',
    assist_unit_name: '筐',
    default_order_unit: '',
    default_order_unit_name: '',
  })
  const coded = { barcode: '1', unit1_barcode: '2', unit2_barcode: '3' }
  expect(clearUnusedUnits({ ...both, ...coded, mulspeclist: [coded as SkuForm] })).toMatchObject({
    barcode: '1',
    unit1_barcode: '2',
    unit2_barcode: '',
    mulspeclist: [{ barcode: '1', unit1_barcode: '2', unit2_barcode: '' }],
  })
})

test('new specifications take over what was typed for the same values, without duplicate codes', () => {
  const row = (mulspec1_value: string, sku_sn: string, barcode = '') => ({ mulspec1_value, sku_sn, barcode }) as SkuForm
  const held = [row('红', 'SP1-1'), row('绿', 'SP1-2', '690'), row('蓝', '自编')]
  expect(mergeEdited([row('绿', 'SP1-1'), row('蓝', 'SP1-2'), row('黄', 'SP1-3')], held)).toEqual([
    row('绿', 'SP1-1', '690'),
    row('蓝', '自编'),
    row('黄', 'SP1-3'),
  ])
})

test('goods with a price for each specification show the lowest one, and empty prices are filled with it', () => {
  const goods = {
    ...blankGoods(),
    ...bottle,
    is_skus: true,
    sku_price_type: 1,
    purchase_price: '10',
    mulspeclist: [{ purchase_price: '9' }, { purchase_price: '7', del_status: 2 }, { purchase_price: 8 }, { purchase_price: '' }],
  } as GoodsForm
  expect([priceOf(goods, 'purchase_price'), priceOf({ ...goods, sku_price_type: -1 }, 'purchase_price')]).toEqual([8, '10'])
  fillEmptyPrices(goods)
  expect(goods.mulspeclist[3].purchase_price).toBe(8)
})

test.each<[string, Partial<GoodsForm>, object]>([
  ['each unit has its own', { unit_price_type: 1 }, { purchase_price: '9', unit1_price: '50' }],
  ['the carton follows from the bottle', { unit_price_type: -1 }, { purchase_price: '9', unit1_price: '' }],
  ['all cost the same', { unit_price_type: 1, sku_price_type: -1 }, { purchase_price: '9', unit1_price: '' }],
])('empty unit prices of a specification are filled only where they are used: %s', (_, goods, prices) => {
  const row = { purchase_price: '9', unit1_price: '' } as SkuForm
  fillEmptyPrices({
    ...blankGoods(),
    ...carton,
    purchase_price: '10',
    unit1_price: '50',
    sku_price_type: 1,
    mulspeclist: [row],
    ...goods,
  } as GoodsForm)
  expect(row).toEqual(prices)
})
