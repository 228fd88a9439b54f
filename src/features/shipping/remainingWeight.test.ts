import { expect, test } from 'vitest'
import { quantity } from '@/common/money'
import { remainingWeight } from './remainingWeight'
import type { Shipment, ShippedLine, WaitingLine } from './shipping.api'

const line = { order_item_id: 7, type_unit: 4, total: quantity(3), unit_total: quantity(37.9), sum_total: quantity(1) } as WaitingLine
const shipment = (unit_total: number, more: Partial<ShippedLine> = {}, is_cancel: 0 | 1 = 0) =>
  ({ is_cancel, order_ship_list: [{ order_item_id: 7, unit_total: quantity(unit_total), ...more }] }) as Shipment

test.each<[string, Partial<WaitingLine>, number, Shipment[], number | undefined]>([
  ['the line’s weight less what has left', {}, 2, [shipment(12.36), shipment(9, { order_item_id: 8 }), shipment(12, {}, 1)], 25.54],
  ['its share, where shipments don’t say whose goods they are', {}, 2, [shipment(12.36, { order_item_id: undefined })], 25.27],
  ['its share, where shipments don’t say what they weighed', {}, 2, [shipment(0)], 25.27],
  ['the usual one for less than the rest', {}, 1, [shipment(12.36)], undefined],
  ['the usual one where none is known', { unit_total: quantity(0) }, 2, [shipment(12.36)], undefined],
])('the proposed weight for the rest of a weighed line: %s', (_, more, count, shipments, weight) => {
  expect(remainingWeight({ ...line, ...more }, quantity(count), shipments)).toBe(weight)
})
