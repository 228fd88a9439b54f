import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { formatDateFn, getAppointedDate, getCurrentDate, getMonthDays, timeFormat } from './dates'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const at = new Date(2024, 0, 5, 9, 7, 3).getTime()

test.each([
  [at, 'yyyy-mm-dd hh:MM:ss', '2024-01-05 09:07:03'],
  [at / 1000, 'yyyy-mm-dd hh:MM:ss', '2024-01-05 09:07:03'],
  [String(at / 1000), undefined, '2024-01-05'],
  ['2024/1/5 00:00:00', 'yyyy-mm-dd hh:MM:ss', '2024-01-05 00:00:00'],
  ['2024-12-31 23:59:59', 'yy年m月d日 h:M', '2024年12月31日 23:59'],
  ['2024-01-05', 'yyyy-mm-dd hh:MM', '2024-01-05 00:00'],
  ['2024-01-05 10:00:00', 'mm-dd mm', '01-05 mm'],
  ['soon', undefined, ''],
])('%s as %s is %s', (value, pattern, text) => expect(timeFormat(value, pattern)).toBe(text))

test('nothing means now', () => {
  vi.setSystemTime(at)
  expect([timeFormat(), timeFormat(0), timeFormat(''), getCurrentDate(1)]).toEqual(Array(4).fill('2024-01-05'))
  expect([getCurrentDate(2), getCurrentDate(3)]).toEqual(['2024-01-05 09:07:03', ''])
  expect(formatDateFn(new Date())).toBe('2024-01-05 09:07:03')
})

test.each([
  ['a Monday', '2024-01-01', 1, 0, '2024-01-01', '2024-01-07'],
  ['a Sunday', '2024-01-07', 1, 0, '2024-01-01', '2024-01-07'],
  ['the week before, over the year', '2024-01-03', 1, 1, '2023-12-25', '2023-12-31'],
  ['this month', '2023-10-31', 2, 0, '2023-10-01', '2023-10-31'],
  ['leap February', '2024-03-31', 2, 1, '2024-02-01', '2024-02-29'],
  ['last December', '2024-01-15', 2, 1, '2023-12-01', '2023-12-31'],
  ['over a year back', '2024-01-15', 2, 13, '2022-12-01', '2022-12-31'],
])('%s', (_, today, kind, offset, first, last) => {
  vi.setSystemTime(new Date(`${today}T12:00:00`))
  expect(getAppointedDate(kind, offset)).toEqual({ startDate: `${first} 00:00:00`, endDate: `${last} 23:59:59` })
})

test('an unknown period is empty', () => expect(getAppointedDate(3, 0)).toEqual({ startDate: '', endDate: '' }))

test.each([[2024, 1, 29], [2023, 1, 28], [2023, -1, 31], [2023, 12, 31]])('month %s/%s has %s days', (year, month, days) => {
  expect(getMonthDays(year, month)).toBeCloseTo(days + 86399 / 86400, 9)
})
