import { expect, test } from 'vitest'
import { money, quantity, toNumber } from '@/common/money'
import { withCosts, type Cost } from './costs'

const AMOUNT = 1
const QUANTITY = 2
type Given = [fee: number, count: number][]

test.each<[string, Given, [type: 1 | 2, fee: number | string][], number[]]>([
  [
    'rounding falls on the last of equals',
    [
      [10, 1],
      [10, 1],
      [10, 1],
    ],
    [[AMOUNT, 10]],
    [13.33, 13.33, 13.34],
  ],
  [
    'by quantity',
    [
      [10, 2],
      [40, 1],
    ],
    [[QUANTITY, '3.00']],
    [12, 41],
  ],
  [
    'a line gives no more than it has',
    [
      [1, 1],
      [100, 1],
    ],
    [[QUANTITY, -10]],
    [0, 91],
  ],
  [
    'nor does the dearest one',
    [
      [10, 1],
      [10, 1],
      [10, 8],
    ],
    [[QUANTITY, -25]],
    [5, 0, 0],
  ],
  [
    'each cost lies on top of the last',
    [
      [10, 1],
      [30, 1],
    ],
    [
      [QUANTITY, 4],
      [AMOUNT, 4.4],
    ],
    [13.2, 35.2],
  ],
  [
    'what does not come in shares nothing',
    [
      [10, 3],
      [20, 0],
      [5, 1],
    ],
    [[QUANTITY, 1]],
    [10.75, 20, 5.25],
  ],
  [
    'gifts alone are shared out by quantity',
    [
      [0, 1],
      [0, 3],
    ],
    [[AMOUNT, 8]],
    [2, 6],
  ],
  ['nothing comes in', [[10, 0]], [[AMOUNT, 8]], [10]],
])('additional costs are shared among the lines: %s', (_, lines, costs, expected) => {
  const given = lines.map(([fee, count]) => ({ fee: money(fee), count: quantity(count) }))
  const rows = costs.map(([allocation_type, fee]): Cost => ({
    allocation_type,
    allocation_fee: typeof fee === 'string' ? fee : money(fee),
    settlement_type: 2,
    remark: '',
  }))
  expect(withCosts(given, rows).map(toNumber)).toEqual(expected)
})
