import { expect, test } from 'vitest'
import type { PrintLine } from '@/features/print/record'
import { fillTemplate } from '../label/labelTemplate'
import { receiptOf, sumsOf } from './receipt'

const oil = { item_title: '菜籽油', type_unit: 2, unit_name: '桶', assist1_name: '箱', total: 2, price: 200, total_fee: 400 }
const codes = { barcode: '690', unit1_barcode: '1690' }
const printed = (config: object, line: object, record = {}) => {
  const order = {
    total_fee: 400,
    total_payed: 395,
    paid_money: 100,
    unpaid_money: 295,
    integral_money: 5,
    ...record,
    item_info: [line as PrintLine],
  }
  return receiptOf('order', { template_id: 1, template_name: '', ...config }, { ...order, ...sumsOf('order', order) })
}

test.each([
  ['a specification by its name', { ...oil, sku_name: '5L' }, '菜籽油  5L(箱)'],
  ['a specification by its values', { ...oil, sku_name: '5L/桶装', mulspec1_value: '5L', mulspec2_value: '桶装' }, '菜籽油  5L桶装(箱)'],
  ['goods without any', { ...oil, sku_name: '无' }, '菜籽油  (箱)'],
])('a receipt names %s, with the barcode of the ordered unit', (_, line, title) =>
  expect(printed({ show_item_code: 1 }, { ...line, ...codes })).toContainEqual(
    expect.objectContaining({ rows: [expect.anything(), expect.objectContaining({ title, code: '1690' })] }),
  ),
)

test.each([
  [295, []],
  [275, ['折扣及退货抵扣:20.00']],
])('the amounts on a receipt add up, with a line for other discounts and returns: %i unpaid', (unpaid_money, settled) => {
  const shown = { show_receivable_money: 1, show_actual_payment: 1, show_discounts: 1, show_unpaid_money: 1 }
  const texts = printed(shown, oil, { unpaid_money }).flatMap((line) =>
    line.kind === 'text' && line.text.trim() ? [line.text, line.rightText ?? []].flat() : [],
  )
  expect(texts).toEqual([`未付金额:${unpaid_money}.00`, ...settled, '应收:400.00', '实收:100.00', '优惠合计:5.00'])
})

test.each([undefined, null, ''])('a receipt doesn’t say that nothing is unpaid if the server sends no amount: %j', (unpaid_money) =>
  expect(printed({ show_unpaid_money: 1 }, oil, { unpaid_money })).toContainEqual(expect.objectContaining({ text: '未付金额:' })),
)

test.each([
  [80, '湖南省长沙市雨花区劳动东路248号'],
  [60, '长沙市雨花区劳动东路248号'],
  [50, '雨花区劳动东路248号'],
  [30, '劳动东路248号'],
])('on a label %i mm wide an address keeps its house number', (width, address) => {
  const region = { receiver_province: '湖南省', receiver_city: '长沙市', receiver_district: '雨花区' }
  const template = { panels: [{ width, height: 40, printElements: [{ tid: 'orderLabelModule.receiver_address', options: { left: 6 } }] }] }
  for (const receiver_address of ['劳动东路248号', '湖南省长沙市雨花区劳动东路248号']) {
    const { items } = fillTemplate(template, { receiver_address: '收货地址:' }, { ...region, receiver_address })
    expect(items[0].text).toBe(`收货地址:${address}`)
  }
})
