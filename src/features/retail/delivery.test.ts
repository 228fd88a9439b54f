import { expect, test } from 'vitest'
import { areaText, cornersOf, edgePoints, toAcceptedNumber } from './delivery'
import { windowText } from './retailOrder'

test.each([
  ['5.00', '5'],
  ['1.005', '1.01'],
  ['12345', '9999'],
  ['-3', '0'],
  ['', '0'],
  ['两元', '0'],
])('the typed figure "%s" counts as %s', (typed, counts) => expect(toAcceptedNumber(typed)).toBe(counts))

test('a custom delivery area needs at least three complete corners', () => {
  expect(
    cornersOf([
      [28.1, 112.9],
      [28.2, 112.9],
    ]),
  ).toEqual([])
  expect(cornersOf([[28.1, 112.9], [28.2, 112.9], [28.2] as never])).toEqual([])
  expect(
    cornersOf([
      [28.1, 112.9],
      [28.2, 112.9],
      [28.2, 113],
    ])[2],
  ).toEqual({ lat: 28.2, lng: 113 })
  expect([areaText({ mode: 1, radius: 2 }), areaText({ mode: 1, radius: '' }), areaText({ mode: 2, radius: 2 })]).toEqual([
    '按半径（2km以内）',
    '按半径',
    '按自定义区域',
  ])
})

test('the edge of a delivery radius spans more degrees of longitude than of latitude', () => {
  const [north, , east] = edgePoints({ center: { lat: 60, lng: 0 }, radius: 111_000 })
  expect(north.lat).toBeCloseTo(61)
  expect(east.lng).toBeCloseTo(2)
})

test('a booked delivery time is shown only if its start and end are known', () => {
  const window = { ship_time_type: 1 as const, ship_time_range_start: '2026-01-10 15:20:00', ship_time_range_end: '2026-01-10 15:40:00' }
  expect(windowText(window)).toBe('01-10 15:20 ~ 15:40')
  expect(windowText({ ...window, ship_time_range_end: '0000-00-00 00:00:00' })).toBe('')
  expect(windowText({ ...window, ship_time_type: 0 })).toBe('')
})
