import { expect, test } from 'vitest'
import { daysAfter } from './batch'

test.each([
  ['2024-03-05', 30, '2024-4-4'],
  ['2024-04-04', -30, '2024-3-5'],
  ['2024-2-28', 2, '2024-3-1'],
  ['2023-12-31', 1, '2024-1-1'],
])('%s and %i days', (date, days, result) => expect(daysAfter(date, days)).toBe(result))
