import { expect, test } from 'vitest'
import { chargebackFormat, invoicePermissionTableFormatter, orderStatusFormat, orderStatusTone, putinStatusFormat } from './status'

test.each([
  [30, 3, 3, '', 'text-brand'],
  [30, 1, 3, '待出库', 'text-brand'],
  [30, 2, 1, '部分出库（待发货）', 'text-brand'],
  [30, 2, 2, '部分出库（部分发货）', 'text-brand'],
  [30, 2, 3, '部分出库', 'text-brand'],
  [30, 3, 1, '待发货', 'text-brand'],
  [30, undefined, undefined, '', 'text-brand'],
  [20, 1, 1, '待财务审核', 'text-warn'],
  [50, 3, 3, '已完成', 'text-ok'],
  [-20, 1, 1, '已作废', 'text-mute'],
  ['30', 1, 1, '', 'text-mute'],
  [99, 1, 1, '', 'text-mute'],
])('order at %s, stock %s, shipping %s: "%s"', (status, stock_status, ship_status, text, tone) => {
  const order = { status: status as number, stock_status, ship_status }
  expect([orderStatusFormat(order), orderStatusTone(order)]).toEqual([text, tone])
})

test('returns take their status as a number or text, goods-in only as a number', () => {
  expect([30, '30', 7, ''].map((status) => chargebackFormat({ status }))).toEqual(['待收货', '待收货', '', ''])
  expect([0, -1, '1'].map((status) => putinStatusFormat({ status: status as number }))).toEqual(['待审核', '已取消', ''])
})

test('table cells read the named field and stay empty for what they do not know', () => {
  const { finance_status, split_type } = invoicePermissionTableFormatter
  expect([3, 4, undefined].map((paid) => finance_status({ paid }, { field: 'paid' }))).toEqual(['已收款', undefined, undefined])
  const names = { 1: { label: '按仓库' }, 5: { label: '按门店' } }
  expect(['5', 1, '', 3].map((split) => split_type({ split }, { field: 'split' }, names))).toEqual(['按门店', '按仓库', '', ''])
})
