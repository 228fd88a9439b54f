import { afterEach, expect, test, vi } from 'vitest'
import { periodRange, rangeFault, rangeLabel, type Period, type Range } from './periods'

afterEach(() => vi.useRealTimers())

test.each<[at: string, period: Period, start: string, end: string]>([
  ['2026-05-10', '今日', '2026-05-10', '2026-05-10'],
  ['2026-05-01', '昨日', '2026-04-30', '2026-04-30'],
  // a Sunday closes its week, a Monday opens it
  ['2026-05-10', '本周', '2026-05-04', '2026-05-10'],
  ['2026-05-11', '本周', '2026-05-11', '2026-05-17'],
  ['2026-01-01', '上周', '2025-12-22', '2025-12-28'],
  ['2026-05-01', '本月', '2026-05-01', '2026-05-01'],
  ['2026-01-31', '上月', '2025-12-01', '2025-12-31'],
  ['2024-03-31', '上月', '2024-02-01', '2024-02-29'],
  ['2026-05-10', '近7天', '2026-05-03', '2026-05-10'],
  ['2026-03-31', '近30天', '2026-03-01', '2026-03-31'],
  ['2026-12-31', '近半年', '2026-07-04', '2026-12-31'],
  ['2024-12-31', '近一年', '2024-01-01', '2024-12-31'],
])('on %s "%s" runs from %s to %s', (at, period, start, end) => {
  vi.useFakeTimers({ now: new Date(`${at}T09:30:00`) })
  expect(periodRange(period)).toEqual([`${start} 00:00:00`, `${end} 23:59:59`])
})

test.each<[range: Range, fault: string]>([
  [['2024-01-01 00:00:00', '2025-01-01 00:00:00'], ''],
  [['2024-01-01 00:00:00', '2025-01-01 00:00:01'], '不能超过366天'],
  [['2026-05-02', '2026-05-01'], '结束时间不能早于开始时间'],
  [['2026-05-01 08:00:00', '2026-05-01 08:00:00'], ''],
])('checking the range %j gives the error "%s"', (range, fault) => {
  expect(rangeFault(range, 366)).toBe(fault)
})

test('a range is named by its first and last day', () => {
  expect(rangeLabel(['2026-05-01 00:00:00', '2026-12-07 23:59:59'])).toBe('5/1~12/7')
})
