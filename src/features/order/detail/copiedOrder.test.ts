import { expect, test } from 'vitest'
import type { Order, OrderLine } from '../order'
import { copiedOrder } from './copiedOrder'

const weighed = { unit_type: 2, unit_name: '瓶', assist_unit_name: '箱', assist_bsoperation: 3, total: 2 }

test.each([
  ['goods counted in both units', { ...weighed, unit_total: 6.5 }, '6.5瓶(2箱)'],
  ['the same without its base quantity', { ...weighed, unit_total: 0 }, '6瓶(2箱)'],
  ['goods with one quantity', { unit_type: 1, total: 2.5, unit_total: 30 }, 2.5],
  ['a line that knows only base units', { unit_type: -1, total: '', unit_total: 30 }, 30],
])('the copied text of an order shows the quantity of %s', (_, line, count) => {
  expect(copiedOrder({} as Order, [line as unknown as OrderLine]).goods[0].goodsNum).toBe(count)
})
