import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  calendarMonth,
  calendarWeek,
  clockSince,
  dateTimeOf,
  daysAfter,
  hoursBetween,
  in90Days,
  monthOf,
  now,
  timeFormat,
  timeOfDay,
  today,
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
])('%s in the format %s is %s', (value, pattern, text) => expect(timeFormat(value, pattern)).toBe(text))

test('without a date, the current time is formatted', () => {
  vi.setSystemTime(at)
  expect([timeFormat(), timeFormat(0), timeFormat(''), today()]).toEqual(Array(4).fill('2024-01-05'))
  expect([now(), dateTimeOf(new Date())]).toEqual(Array(2).fill('2024-01-05 09:07:03'))
})

test.each([
  ['a Monday', '2024-01-01', calendarWeek, 0, '2024-01-01', '2024-01-07'],
  ['a Sunday', '2024-01-07', calendarWeek, 0, '2024-01-01', '2024-01-07'],
  ['the week before, over the year', '2024-01-03', calendarWeek, 1, '2023-12-25', '2023-12-31'],
  ['this month', '2023-10-31', calendarMonth, 0, '2023-10-01', '2023-10-31'],
  ['leap February', '2024-03-31', calendarMonth, 1, '2024-02-01', '2024-02-29'],
  ['last December', '2024-01-15', calendarMonth, 1, '2023-12-01', '2023-12-31'],
  ['over a year back', '2024-01-15', calendarMonth, 13, '2022-12-01', '2022-12-31'],
])('first and last day of a week or month: %s', (_, day, calendar, back, first, last) => {
  vi.setSystemTime(new Date(`${day}T12:00:00`))
  expect(calendar(back)).toEqual([`${first} 00:00:00`, `${last} 23:59:59`])
})

test.each([
  ['90 days on', () => in90Days(), '2024-04-04'],
  ['a time of day', () => timeOfDay('2024-01-05 09:05:00'), '9:05'],
  ['a leap month', () => monthOf('2024-02-10'), ['2024-02-01', '2024-02-29']],
  ['between two times', () => hoursBetween('2024-01-05 09:00:00', '2024-01-05 11:05:59'), '2小时5分钟'],
  ['the other way round, until now', () => hoursBetween('2024-01-05 11:12:03'), '2小时5分钟'],
  ['since yesterday', () => clockSince('2024-01-04 06:00:00'), '27:07:03'],
  ['since tomorrow', () => clockSince('2024-01-06 06:00:00'), '00:00:00'],
  ['since never', () => clockSince('soon'), '00:00:00'],
])('dates and times: %s', (_, tell, expected) => {
  vi.setSystemTime(at)
  expect(tell()).toEqual(expected)
})

test.each([
  ['2024-03-05', 30, '2024-4-4'],
  ['2024-04-04', -30, '2024-3-5'],
  ['2024-2-28', 2, '2024-3-1'],
  ['2023-12-31', 1, '2024-1-1'],
])('%s plus %i days', (date, days, result) => expect(daysAfter(date, days)).toBe(result))
