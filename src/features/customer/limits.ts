import { subtract, yuan } from '@/common/money'
import type { MoneySettings } from '@/features/staff/organisation.api'
import { creditState, periodState, type Customer } from './customer'

type Limits = Pick<
  Customer,
  'credit_money' | 'use_credit_money' | 'credit_tip_money' | 'finance_period' | 'diff_days' | 'finance_tip_period'
>
type Settings = Partial<MoneySettings>

export const limitTones = { exceed: 'text-money', tip: 'text-warn' }

const states = (customer: Limits, { is_credit_money, finance_period_status }: Settings) => ({
  credit: is_credit_money === 1 ? creditState(customer) : undefined,
  period: finance_period_status === 1 ? periodState(customer) : undefined,
})

/** Returns the messages for the salesman about the customer's credit and payment period. */
export function limitNotes(customer: Limits, settings: Settings) {
  const { credit_money, use_credit_money, finance_period, diff_days } = customer
  const { credit, period } = states(customer, settings)
  return [
    credit && {
      state: credit,
      text:
        credit === 'exceed'
          ? `您的授信额度为￥${yuan(credit_money)}元，已超出授信额度￥${yuan(subtract(use_credit_money, credit_money))}元；`
          : `您的授信额度还剩${yuan(subtract(credit_money, use_credit_money))}元，请您及时还款；`,
    },
    period && {
      state: period,
      text:
        period === 'exceed'
          ? `您的账期时间为${finance_period}天，您已经逾期${diff_days - finance_period}天；`
          : `您的账期时间还剩${finance_period - diff_days}天，请您及时还款；`,
    },
  ].filter((note) => !!note)
}

/** The same in short form, for a row in a list of customers. */
export function rowNotes(customer: Limits, settings: Settings) {
  const { credit_money, use_credit_money, finance_period, diff_days } = customer
  const { credit, period } = states(customer, settings)
  return [
    period && { state: period, text: period === 'exceed' ? `逾期${diff_days - finance_period} 天` : `${finance_period - diff_days} 天` },
    credit && {
      state: credit,
      text:
        credit === 'exceed'
          ? `超出${yuan(subtract(use_credit_money, credit_money))} 元`
          : `${yuan(subtract(credit_money, use_credit_money))} 元`,
    },
  ].filter((note) => !!note)
}

/** Returns why the shop accepts no orders from the customer. `undefined`: it accepts them. */
export function orderingProblem(customer: Limits & Pick<Customer, 'name' | 'status'>, settings: Settings): string | undefined {
  const name = customer.name || '该客户'
  if (customer.status === -1) return `${name}已被冻结，无法下单，请选择其它客户`
  if (settings.out_finance_period_order !== -1) return
  const { credit, period } = states(customer, settings)
  if (credit === 'exceed') return `${name}的信用额度已超出，无法下单，请选择其它客户`
  if (period === 'exceed') return `${name}的账期时间已逾期，无法下单，请选择其它客户`
}
