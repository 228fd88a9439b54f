import { expect, test } from 'vitest'
import type { Order } from '../order'
import { presellSteps } from './presell'

const now = new Date('2026-06-10T12:00:00').getTime()
const paidDeposit = { presell_type: 2, deposit_status: 2, final_pay_status: 3, ship_time_type: 1, ship_time: '2026-06-11 00:00:00' }
const later = { ...paidDeposit, ship_time_type: 2, pay_ship_day: 3 }

test.each([
  ['deposit missing', 10, { presell_type: 2, deposit_status: 1 }, '买家下单'],
  ['balance missing', 10, { ...paidDeposit, final_pay_status: 1 }, '支付定金'],
  ['paid, ships tomorrow', 30, paidDeposit, '支付尾款'],
  ['paid, should have shipped', 30, { ...paidDeposit, ship_time: '2026-06-10 00:00:00' }, '商家发货'],
  ['days after the balance, not over', 30, { ...later, final_pay_end: '2026-06-09 00:00:00' }, '支付尾款'],
  ['days after the balance, over', 30, { ...later, final_pay_end: '2026-06-07 00:00:00' }, '商家发货'],
  ['no readable shipping time', 30, { ...paidDeposit, ship_time: '' }, '支付尾款'],
  ['completed', 50, paidDeposit, '交易完成'],
  ['full payment, shipped', 40, { presell_type: 1 }, '商家发货'],
])('the current step of a presale: %s', (_, status, order_presell, step) => {
  const { steps, current } = presellSteps({ order_type: 4, status, finance_status: 3, order_presell } as unknown as Order, now)!
  expect(steps[current]).toBe(step)
})

test.each([
  ['an ordinary order', { order_type: 1, order_presell: paidDeposit }],
  ['a presale without a record', { order_type: 4, order_presell: [] }],
])('%s has no presale steps', (_, order) => {
  expect(presellSteps(order as unknown as Order)).toBeUndefined()
})
