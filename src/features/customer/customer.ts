import { choices } from '@/common/choices'
import { compare, subtract, type Money } from '@/common/money'
import type { FieldValues } from '@/features/fields/field'
import type { LocatedAddress } from '@/features/place/place'

/** A wholesale customer. Lists return the same complete record as the request for a single customer. */
export interface Customer extends LocatedAddress, Finances {
  wholesaler_id: number
  wholesaler_sn: string
  /** a short code to search by */
  remark_sn: string | null
  name: string
  contact_name: string
  mobile: string
  contact_mobile: string
  /** login account in the ordering client */
  user_name: string
  /** 1 = open, -1 = frozen */
  status: 1 | -1
  created: string

  /** 1 = member, 2 = wholesaler */
  type: 1 | 2
  type_name: string
  level_id: number
  level_name: string
  department_id: number
  department_name: string
  /** the salesman */
  manage_id: number
  manage_name: string
  business_area_id: number
  business_area_name: string
  pay_status: PayStatus
  /** 0 = nobody, 1 = a customer, 2 = a staff member */
  recommend_type: 0 | 1 | 2
  recommend_id: number | ''
  recommend_name: string
  mark: CustomerMark[]

  /** 0 = no credit control */
  credit_money: Money
  credit_tip_money: Money
  use_credit_money: Money
  /** days; 0 = no period control */
  finance_period: number
  finance_tip_period: number
  /** days that have passed since the payment period began */
  diff_days: number

  /** prepaid balance */
  advance: Money
  /** rebate balance */
  cash_back: Money
  /** what the customer owes */
  closing_balance: Money

  /** default delivery address */
  receiver_address?: LocatedAddress
  images: string[]
  field_list: FieldValues
  remark: string
  email: string
  qq_number: string
  wechat_number: string
}

/** What lists show of a customer or of a registration. */
export type CustomerRow = Pick<Customer, 'name' | 'contact_name' | 'mobile'> & { level_name?: string; status: number }

type Limit = 'credit_money' | 'credit_tip_money' | 'finance_period' | 'finance_tip_period'

/** A customer as the form edits it: limits as they were typed, labels as ids. */
export type EditedCustomer = Partial<Omit<Customer, Limit>> &
  Pick<Customer, keyof LocatedAddress | 'images' | 'field_list'> &
  Record<Limit, number | string> & {
    mark_id: number[]
    /** 1 = also makes the address the default delivery address */
    sync_wholesaler_address: 1 | -1
    /** only for a new customer */
    password?: string
    send_sms?: boolean
  }

/** A registration in the ordering client. The registered person becomes a customer when the shop agrees. */
export type Registration = Partial<Omit<Customer, 'status'>> &
  Pick<Customer, 'name' | 'contact_name' | 'mobile'> & {
    wholesaler_register_id: number
    /** 1 = waiting, 2 = agreed, 3 = refused */
    status: 1 | 2 | 3
  }

/** 1 = cash on order, 2 = prepaid, 3 = on account */
export type PayStatus = 1 | 2 | 3

/** Data for invoices and bank transfers. */
export interface Finances {
  finances_name: string
  finances_code: string
  finances_account: string
  finances_bank: string
  finances_bank_card: string
  finances_mobile: string
  finances_address: string
}

/** An entry of the customer's address book. */
export interface CustomerAddress extends LocatedAddress {
  address_id: number
  wholesaler_id: number
  name: string
  mobile: string
  is_default: 1 | -1
}

export interface InvoiceHeader extends Omit<Finances, 'finances_account'> {
  wholesaler_invoice_id: number
  is_default: 1 | -1
  /** 1 = a person, 2 = a company */
  header_type: 1 | 2
}

export interface CustomerLevel {
  level_id: number
  name: string
}

export interface CustomerMark {
  wholesaler_mark_id: number
  name: string
}

export interface BusinessArea {
  business_area_id: number
  name: string
  parent_id: number
  children?: BusinessArea[]
}

/** An additional login of a customer. */
export interface CustomerAccount {
  wholesaler_account_id: number
  wholesaler_id: number
  name: string
  contact_name: string
  user_name: string
  status: 1 | -1
  /** 1 = the account sees prices */
  is_price_show: 1 | -1
}

/** Key figures of a customer: orders, debts, visits and activity in the ordering client. */
export interface CustomerFigures {
  month_order_money: Money
  last_month_order_money: Money
  return_money: Money
  order_count: number
  order_debt: Money
  /** '' = no order yet; the other days use '' in the same way. A cycle is also '' after only one order, visit or talk. */
  last_order_days: number | ''
  order_cycle: number | ''
  visit_cycle: number | ''
  last_visit_days: number | ''
  contact_cycle: number | ''
  last_contact_days: number | ''
  last_login_days: number | ''
  view_count: number
}

export interface CustomerLogin {
  /** 1 = password, 2 = SMS code, 3 = WeChat */
  login_manner: number
  login_time: string
  login_port: string
}

/** A visit to a customer or a talk with them. */
export interface CustomerFollowUp {
  visit_id: number
  salesman_name: string
  /** 1 = visit, 2 = talk */
  task_type: 1 | 2
  content: string
  plan_visit_time: string
  created: string
}

/** A specification that one fixed supplier delivers to the customer. The supplier may still have to be chosen. */
export interface CustomerSupply {
  wholesaler_supplier_id: number
  title: string
  item_sn: string
  images: string[]
  /** such as "500ml", '' for goods without specifications */
  name: string
  supplier_name: string
  supplier_list?: CustomerSupplier[]
}

export interface CustomerSupplier {
  supplier_id: number
  supplier_name: string
  contact_name: string
  mobile: string
}

export const payStatusList: { label: string; value: PayStatus }[] = choices({ 现付: 1, 预付: 2, 后付: 3 })

export const customerTypes: { label: string; value: Customer['type'] }[] = choices({ 会员: 1, 批发商: 2 })

export const recommendTypeList: { label: string; value: Customer['recommend_type'] }[] = choices({ 无: 0, 客户: 1, 员工: 2 })

/** Labels of further fields of a customer, for the form and the detail page. */
export const contactNotes = { remark: '备注信息', email: '电子邮箱', qq_number: 'QQ号码', wechat_number: '微信号' }

export const finances: Record<keyof Finances, string> = {
  finances_name: '发票抬头',
  finances_code: '纳税人识别号',
  finances_account: '开户名称',
  finances_bank: '开户银行',
  finances_bank_card: '银行账号',
  finances_mobile: '联系电话',
  finances_address: '联系地址',
}

/** `exceed`: the limit is exceeded; the shop's settings decide whether orders are refused. `tip`: the limit is nearly reached. */
export type LimitState = 'exceed' | 'tip' | undefined

type Credit = Pick<Customer, 'credit_money' | 'credit_tip_money' | 'use_credit_money'>
type Period = Pick<Customer, 'finance_period' | 'finance_tip_period' | 'diff_days'>

/** Using the whole credit counts as exceeding it. */
export function creditState({ credit_money, credit_tip_money, use_credit_money }: Credit): LimitState {
  if (compare(credit_money, 0) <= 0) return
  const left = subtract(credit_money, use_credit_money)
  if (compare(left, 0) <= 0) return 'exceed'
  if (compare(left, credit_tip_money) <= 0) return 'tip'
}

/** The last day of the period is not overdue yet. */
export function periodState({ finance_period, finance_tip_period, diff_days }: Period): LimitState {
  const left = finance_period - diff_days
  if (Number(finance_period) <= 0) return
  if (left < 0) return 'exceed'
  if (left < finance_tip_period) return 'tip'
}
