import { compare, money, subtract, yuan } from '@/common/money'
import { creditState, periodState, type EditedCustomer, type LimitState } from '../customer'

const isMissing = (value: unknown) => value === undefined || value === null || value === ''

type Check = (form: EditedCustomer) => string | false

const required =
  (field: keyof EditedCustomer, text: string): Check =>
  (form) =>
    isMissing(form[field]) && text

const MONEY = /^(0\.?\d{0,2}|[1-9]\d*\.?\d{0,2})$/
const DAYS = /^\d*$/

function limit(field: 'credit_money' | 'finance_period', name: string, pattern: RegExp, kind: string): Check {
  return ({ [field]: value }) => (isMissing(value) ? `请输入${name}` : !pattern.test(String(value)) && `请输入${kind}或0`)
}

/** Checks the threshold of a reminder: above 0 and not higher than its limit, or 0 if there is no limit. */
function reminder(
  field: 'credit_tip_money' | 'finance_tip_period',
  limitField: 'credit_money' | 'finance_period',
  texts: { missing: string; beyond: string },
  pattern: RegExp,
  kind: string,
): Check {
  return ({ [field]: value, [limitField]: total }) => {
    if (isMissing(value) || (Number(total) > 0 && !Number(value))) return texts.missing
    if (!pattern.test(String(value))) return `请输入${kind}或0`
    return compare(money(value), money(total)) > 0 && texts.beyond
  }
}

/** Required fields of a customer, in the order of the form. */
const requiredFields = {
  mobile: required('mobile', '请输入手机号'),
  user_name: required('user_name', '请输入登录账号'),
  password: required('password', '请输入密码'),
  wholesaler_sn: required('wholesaler_sn', '请输入客户编号'),
  level_id: required('level_name', '请选择客户等级'),
  type: required('type_name', '请选择客户类型'),
  department_id: required('department_name', '请选择所属部门'),
  business_area_id: required('business_area_name', '请选择业务区域'),
}

const credit = {
  credit_money: limit('credit_money', '信用额度', MONEY, '正数'),
  credit_tip_money: reminder(
    'credit_tip_money',
    'credit_money',
    { missing: '请输入提醒金额', beyond: '提醒金额需填写≤信用额度的数值' },
    MONEY,
    '正数',
  ),
}

const period = {
  finance_period: limit('finance_period', '账期时间', DAYS, '正整数'),
  finance_tip_period: reminder(
    'finance_tip_period',
    'finance_period',
    { missing: '请输入提醒时间', beyond: '提醒时间需填写≤账期时间的数值' },
    DAYS,
    '正整数',
  ),
}

export type FormKind = 'add' | 'edit' | 'review'

/**
 * Returns the checks of a form, by field name. Limits that the shop doesn't use are left out: the form hides them, so users
 * couldn't correct them.
 */
export function checksFor(kind: FormKind, usedLimits: { credit: boolean; period: boolean }): Record<string, Check> {
  const { password, ...stored } = requiredFields
  return {
    ...(kind !== 'review' && stored),
    ...(kind === 'add' && { password }),
    ...(usedLimits.credit && credit),
    ...(usedLimits.period && period),
  }
}

type Available = { text: string; state: LimitState }

/** Returns what is left of the credit, calculated from the limits that are being typed. */
export function availableMoney({ credit_money, credit_tip_money, use_credit_money }: EditedCustomer): Available {
  const [total, used] = [money(credit_money), money(use_credit_money)]
  const state = creditState({ credit_money: total, credit_tip_money: money(credit_tip_money), use_credit_money: used })
  if (compare(total, 0) <= 0) return { text: '不限制', state }
  return { text: state === 'exceed' ? `超出${yuan(subtract(used, total))}元` : `${yuan(subtract(total, used))}元`, state }
}

/** Returns what is left of the payment period. */
export function availablePeriod({ finance_period, finance_tip_period, diff_days = 0 }: EditedCustomer): Available {
  const days = Number(finance_period)
  const state = periodState({ finance_period: days, finance_tip_period: Number(finance_tip_period), diff_days })
  if (!(days > 0)) return { text: '不限制', state }
  return { text: state === 'exceed' ? `逾期${diff_days - days}天` : `${days - diff_days}天`, state }
}
