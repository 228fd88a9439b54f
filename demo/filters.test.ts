import { expect, test } from 'vitest'
import { isWithin } from './filters'

test('a period includes the whole of its last day or minute, but no records without a time', () => {
  const cases: [time: string, start: string, end: string, isIn: boolean][] = [
    ['2027-01-31 18:20:05', '2027-01-01', '2027-01-31', true],
    ['2027-01-31 18:20:05', '2027-01-31 18:20', '2027-01-31 18:20', true],
    ['2027-01-31 18:20:05', '2027-01-31 18:21', '', false],
    ['2027-01-31', '2027-01-31 00:00:00', '2027-01-31 23:59:59', true],
    ['2027-02-01 00:00:00', '', '2027-01-31', false],
    ['', '', '2027-01-31', false],
    ['', '', '', true],
  ]
  for (const [time, start, end, isIn] of cases) expect(isWithin(time, start, end), `${time} in ${start} to ${end}`).toBe(isIn)
})
