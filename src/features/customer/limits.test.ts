import { expect, test } from 'vitest'
import { money } from '@/common/money'
import { limitNotes, orderingProblem } from './limits'

const customer = (credit: [limit: number, used: number, tip: number], period: [days: number, passed: number, tip: number]) => ({
  name: '老张',
  status: 1 as const,
  credit_money: money(credit[0]),
  use_credit_money: money(credit[1]),
  credit_tip_money: money(credit[2]),
  finance_period: period[0],
  diff_days: period[1],
  finance_tip_period: period[2],
})
const watched = { is_credit_money: 1, finance_period_status: 1, out_finance_period_order: -1 }

test.each([
  [[0, 500, 10], [0, 99, 5], [], undefined],
  [[100, 90, 10], [0, 0, 0], ['您的授信额度还剩10.00元，请您及时还款；'], undefined],
  [[100, 100, 10], [0, 0, 0], ['您的授信额度为￥100.00元，已超出授信额度￥0.00元；'], '老张的信用额度已超出，无法下单，请选择其它客户'],
  [[0, 0, 0], [30, 25, 5], [], undefined],
  [[0, 0, 0], [30, 30, 5], ['您的账期时间还剩0天，请您及时还款；'], undefined],
  [[0, 0, 0], [30, 31, 5], ['您的账期时间为30天，您已经逾期1天；'], '老张的账期时间已逾期，无法下单，请选择其它客户'],
] as const)('warnings and refusal for the credit limit %j and the payment period %j', (credit, period, texts, refusal) => {
  const limits = customer([...credit], [...period])
  expect(limitNotes(limits, watched).map((note) => note.text)).toEqual(texts)
  expect(orderingProblem(limits, watched)).toBe(refusal)
  // Shops that allow orders beyond the limits refuse nobody. Shops that don't use limits show no notes.
  expect(orderingProblem(limits, { ...watched, out_finance_period_order: 1 })).toBeUndefined()
  expect(limitNotes(limits, { ...watched, is_credit_money: -1, finance_period_status: -1 })).toEqual([])
})

test("a frozen customer can't order, whatever limits the shop uses", () =>
  expect(orderingProblem({ ...customer([0, 0, 0], [0, 0, 0]), status: -1 }, {})).toBe('老张已被冻结，无法下单，请选择其它客户'))
