import { expect, test } from 'vitest'
import { roundNumber } from './numbers'

test.each([
  [1.005, 100, 1],
  [2.675, 100, 2.68],
  [-2.5, 1, -2],
  ['12.346', 100, 12.35],
  ['abc', 100, 0],
  [undefined, 100, 0],
])('%s rounded to 1/%s is %s', (value, factor, expected) => expect(roundNumber(value, factor)).toBe(expected))
