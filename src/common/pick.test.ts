import { expect, test } from 'vitest'
import { pick } from './pick'

test('picked keys are there even without a value', () => {
  const row: { split_type: number; split_value?: number; total: number } = { split_type: 2, total: 3 }
  expect(Object.entries(pick(['split_type', 'split_value'], row))).toEqual([
    ['split_type', 2],
    ['split_value', undefined],
  ])
})
