import { expect, test } from 'vitest'
import { creditState, periodState } from './customer'

test.each([
  // limit, used, reminder
  [500, 500, 0, 'exceed'],
  [500, 420, 80, 'tip'],
  [500, 419.99, 80, undefined],
  ['1000.00', '150.00', '0.00', undefined],
  [0, 900, 80, undefined],
])('a credit of %s with %s used and a reminder for the last %s gives %s', (credit_money, use_credit_money, credit_tip_money, state) => {
  const credit = { credit_money, use_credit_money, credit_tip_money } as unknown as Parameters<typeof creditState>[0]
  expect(creditState(credit)).toBe(state)
})

test.each([
  // period, days, reminder
  [30, 31, 0, 'exceed'],
  [30, 30, 0, undefined],
  [30, 30, 1, 'tip'],
  [30, 25, 5, undefined],
  [0, 90, 5, undefined],
])('a period of %s days after %s days with a reminder for the last %s gives %s', (finance_period, diff_days, finance_tip_period, state) => {
  expect(periodState({ finance_period, diff_days, finance_tip_period })).toBe(state)
})
