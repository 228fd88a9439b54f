import { expect, test } from 'vitest'
import { pick } from './pick'

test('pick also copies keys whose value is undefined', () => {
  const row: { split_type: number; split_value?: number; total: number } = { split_type: 2, total: 3 }
  expect(Object.entries(pick(['split_type', 'split_value'], row))).toEqual([
    ['split_type', 2],
    ['split_value', undefined],
  ])
})
