import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  areDatesInSameMonth,
  formatDateFn,
  getAppointedDate,
  getCurrentDate,
  getDate90DaysLater,
  getMonthDays,
  getMonthStartAndEnd,
  getTimeDifference,
  getTimeFromString,
  timeDifference,
  timeFormat,
} from './dates'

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

test.each([
  [2024, 1, 29],
  [2023, 1, 28],
  [2023, -1, 31],
  [2023, 12, 31],
])('month %s/%s has %s days', (year, month, days) => {
  expect(getMonthDays(year, month)).toBeCloseTo(days + 86399 / 86400, 9)
})

test.each([
  ['90 days on', () => getDate90DaysLater(), '2024-04-04'],
  ['a time of day', () => getTimeFromString('2024-01-05 09:05:00'), '9:05'],
  ['a leap month', () => getMonthStartAndEnd('2024-02-10'), ['2024-02-01', '2024-02-29']],
  ['months of two years', () => areDatesInSameMonth('2024-01-05', '2023-01-05 10:00:00'), false],
  ['one month', () => areDatesInSameMonth('2024-01-31 23:59:59', at), true],
  ['between two times', () => getTimeDifference('2024-01-05 09:00:00', '2024-01-05 11:05:59'), '2小时5分钟'],
  ['the other way round, until now', () => getTimeDifference('2024-01-05 11:12:03'), '2小时5分钟'],
  ['since yesterday', () => timeDifference('2024-01-04 06:00:00'), '27:07:03'],
  ['since tomorrow', () => timeDifference('2024-01-06 06:00:00'), '00:00:00'],
  ['since never', () => timeDifference('soon'), '00:00:00'],
])('%s', (_, tell, expected) => {
  vi.setSystemTime(at)
  expect(tell()).toEqual(expected)
})
