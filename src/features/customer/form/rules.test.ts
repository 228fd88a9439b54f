import { expect, test } from 'vitest'
import type { EditedCustomer } from '../customer'
import { availableMoney, availablePeriod, checksFor } from './rules'

const limits = { credit_money: 0, credit_tip_money: 0, finance_period: 0, finance_tip_period: 0 }
const formOf = (fields: object) => ({ ...limits, ...fields }) as EditedCustomer
const faultOf = (fields: object, credit = true) =>
  Object.values(checksFor('review', { credit, period: true }))
    .map((check) => check(formOf(fields)))
    .find(Boolean)

test.each([
  [{}, undefined],
  [{ credit_money: '0.', credit_tip_money: '0' }, undefined],
  [{ credit_money: '12.', credit_tip_money: '5' }, undefined],
  [{ credit_money: '12.345', credit_tip_money: '5' }, '请输入正数或0'],
  [{ credit_money: '-1' }, '请输入正数或0'],
  [{ credit_money: '' }, '请输入信用额度'],
  [{ credit_money: 100, credit_tip_money: 0 }, '请输入提醒金额'],
  [{ credit_money: '1000.00', credit_tip_money: '150.00' }, undefined],
  [{ credit_money: 100, credit_tip_money: 150 }, '提醒金额需填写≤信用额度的数值'],
  [{ finance_period: 30, finance_tip_period: '2.5' }, '请输入正整数或0'],
  [{ finance_period: 30, finance_tip_period: 31 }, '提醒时间需填写≤账期时间的数值'],
])('the limits %j give the error %s', (fields, text) => expect(faultOf(fields)).toBe(text))

test("limits that the shop doesn't use aren't checked", () => expect(faultOf({ credit_money: '' }, false)).toBeUndefined())

test.each([
  [{ credit_money: 500, use_credit_money: 500 }, '超出0.00元', 'exceed'],
  [{ credit_money: '500', use_credit_money: 420, credit_tip_money: '80' }, '80.00元', 'tip'],
  [{ credit_money: 0, use_credit_money: 900 }, '不限制', undefined],
])('the credit limit %j has %s left', (fields, text, state) => expect(availableMoney(formOf(fields))).toEqual({ text, state }))

test.each([
  [{ finance_period: '30', diff_days: 31 }, '逾期1天', 'exceed'],
  [{ finance_period: 30, diff_days: 25, finance_tip_period: 5 }, '5天', undefined],
  [{ finance_period: '', diff_days: 25 }, '不限制', undefined],
])('the payment period %j has %s left', (fields, text, state) => expect(availablePeriod(formOf(fields))).toEqual({ text, state }))
