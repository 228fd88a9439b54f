import { expect, test } from 'vitest'
import { money, quantity } from '@/common/money'
import type { Customer } from '@/features/customer/customer'
import type { CustomField } from '@/features/fields/field'
import type { Fault } from '@/ui/faults'
import type { Order, OrderLine, PricedLines } from '../order'
import { differingDestination, orderOf, settlementProblem, startSettlement, totalOf, updateReceiver, type Settlement } from './settlement'

const customer = {
  name: '老张',
  contact_name: '',
  mobile: '138',
  receiver_address: { province: '湖南省', province_id: 43, address: '五一大道1号' },
} as Customer
const creator = { create_manage_id: 1, create_manage_name: '李' }
const form = (more: Partial<Settlement> = {}) => ({ ...startSettlement(customer, creator), ship_style: 2, ...more })
const pickup = { ship_mode: 2 as const, carry_id: 5, consignee_name: '张', consignee_mobile: '139' }

test("a customer without a contact gets their phone number as the receiver's name", () => {
  expect(form()).toMatchObject({ receiver_name: '138', receiver_province_id: 43, receiver_city_id: '', receiver_address: '五一大道1号' })
  expect(startSettlement({ ...customer, receiver_address: undefined }, creator)).toMatchObject({
    receiver_address: '',
    receiver_province_id: '',
  })
})

test.each([
  ['nothing was typed', {}, { receiver_mobile: '139', receiver_address: '人民路1号', receiver_city_id: 4301 }],
  ['another street was', { receiver_address: '自家仓库' }, { receiver_mobile: '139', receiver_address: '自家仓库', receiver_city_id: '' }],
  ['another phone was', { receiver_mobile: '137' }, { receiver_mobile: '137', receiver_address: '人民路1号', receiver_city_id: 4301 }],
])('where %s, a settlement keeps typed values and takes the others from the changed customer', (_, typed, expected) => {
  const settlement = form(typed)
  const moved = { ...customer, mobile: '139', receiver_address: { ...customer.receiver_address, city_id: 4301, address: '人民路1号' } }
  updateReceiver(settlement, customer, moved as Customer)
  expect(settlement).toMatchObject(expected)
})

const priced = { tax_fee: money(3.01), reduction_info: { reduction_money: money('5.00') } } as PricedLines

test.each<[string, Partial<Settlement>, number, number]>([
  ['reduction only', {}, -1, 95],
  ['discount and freight as typed', { discount_money: '0.1', ship_money: '12.5' }, -1, 107.4],
  ['tax on top', { is_invoice: 1 }, -1, 98.01],
  ['tax within the prices', { is_invoice: 1 }, 1, 95],
  ['no freight for a pick-up', { ...pickup, ship_money: '12.5' }, -1, 95],
  ['more discount than goods', { discount_money: '100' }, -1, -5],
])('the total of an order: %s', (_, change, taxed, total) => expect(totalOf(money(100), form(change), priced, taxed)).toBe(total))

const textOf = (fault?: Fault) => (typeof fault === 'object' ? fault.message : fault)
const own = { ship_type: 1, is_address_status: 1, styles: [{ id: 1 }, { id: 2 }] }
const free = { ship_type: 2, is_address_status: 1, styles: [{ id: 2 }] }
const nowhere = { receiver_address: ' ' }

test.each<[string, Partial<Settlement>, typeof own, string | undefined]>([
  ['a delivery with all it needs', {}, own, undefined],
  ['no address', nowhere, own, '请选择收货地址'],
  ['an address without a name', { receiver_name: ' ' }, own, '请填写收货人姓名'],
  ['an address without a phone', { receiver_mobile: '' }, own, '请填写收货人电话'],
  ['no address, but fetched by the customer', { ...nowhere, ship_style: 1 }, own, undefined],
  ['no address where none is asked for', nowhere, { ...own, is_address_status: 0 }, undefined],
  ['no address where the customer chooses the style', { ...nowhere, ship_style: 1 }, free, '请选择收货地址'],
  ['no style', { ship_style: '' }, free, '请选择配送方式'],
  ['no style, with none on offer', { ship_style: '' }, { ...own, styles: [] }, undefined],
  ['a pick-up with all it needs', { ...pickup, ...nowhere, ship_style: '' }, free, undefined],
  ['no pick-up point', { ...pickup, carry_id: '' }, own, '请选择自提点'],
  ['no consignee', { ...pickup, consignee_name: '' }, own, '请填写提货人姓名'],
  ['no phone of the consignee', { ...pickup, consignee_mobile: '' }, own, '请填写提货人电话'],
])('settlement: %s', (_, change, delivery, problem) => expect(textOf(settlementProblem(form(change), delivery, money(1)))).toBe(problem))

test('a required custom field has to be filled in', () => {
  const fields = [{ field_key: 'a', field_name: '备注', field_type: 1, is_required: 1, is_edit: 1 }] as CustomField[]
  expect(settlementProblem(form(), own, money(1), fields)).toEqual({ field: 'a', message: '备注不能为空' })
  expect(settlementProblem(form({ field_list: { a: 0 } }), own, money(1), fields)).toBeUndefined()
})

test('an order total below 0 is refused, a total of 0 is accepted', () => {
  expect([money(-0.01), money(0)].map((total) => settlementProblem(form(), own, total))).toEqual(['下单金额不能为负数', undefined])
})

test('an order is sent with goods and gifts in one list, without fields of the other delivery type', () => {
  const line = { item_sku_id: 7, type_unit: 1, total: quantity(2), price: money(5), total_fee: money(10), item_title: '大米' } as OrderLine
  const sent = orderOf(form({ ...pickup, accounting_date: '2026-12-31' }), 3, [line], [{ ...line, is_gift: 1 }])
  expect(sent).toMatchObject({ wholesaler_id: 3, accounting_date: '2026-12-31', ship_style: '1', ship_money: '0', carry_id: 5 })
  expect(JSON.parse(sent.item_info)).toEqual([
    { item_sku_id: 7, type_unit: 1, total: 2, price: 5, total_fee: 10, is_gift: -1 },
    { item_sku_id: 7, type_unit: 1, total: 2, price: 5, is_gift: 1, is_bargain: -1 },
  ])
  expect(orderOf(form({ ...pickup, ship_mode: 1 }), 3, [line], [])).toMatchObject({ carry_id: 0, consignee_name: '', ship_style: 2 })
})

const open = { ...form(), ship_style_name: '物流配送', carry_id: 0, carry_name: '' } as unknown as Order
test.each<[string, Partial<Order>, Partial<Settlement>, string | undefined]>([
  ['the same place', {}, {}, undefined],
  ['another street', { receiver_address: '人民路1号' }, {}, '人民路1号'],
  ['another province', { receiver_province: '湖北省' }, {}, '湖北省五一大道1号'],
  ['another way', { ship_style: 3 }, {}, '五一大道1号（物流配送）'],
  ['another point', { ship_mode: 2, carry_id: 6, carry_name: '四方坪自提点' }, pickup, '四方坪自提点'],
  ['the same point', { ship_mode: 2, carry_id: 5, carry_name: '四方坪自提点' }, pickup, undefined],
])('the delivery place of a new order is compared with an open order that goes to %s', (_, other, wanted, place) =>
  expect(differingDestination({ ...form(wanted), wholesaler_id: 1, item_info: '' }, { ...open, ...other })).toBe(place),
)
