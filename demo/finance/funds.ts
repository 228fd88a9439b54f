import { add, compare, multiply, sum, type Money } from '@/common/money'
import type * as financeApi from '@/features/finance/finance.api'
import { findCustomer } from '../customer/records'
import type { Ref } from '../ledger/documents'
import { accountChangesOf, adjustAccount, balance } from '../ledger/money'
import { readAmount } from '../order/checks'
import { offlinePart } from '../order/receipts'
import { by, filterRows, search } from '../filters'
import { isBelow } from '../trees'
import { done, needRow, page, Refusal, withRight, type Call, type Handlers } from '../handlers'
import { needSecurityCode } from '../session/securityCode'
import type { Shop } from '../world'
import { docOf } from './names'

/** Kind of top-up for money that the customer paid in. With the other kinds, the shop gives the money to the customer. */
export const PAID_IN = 1

/** Kinds of entries that staff can make by hand. `way`: 1 = adds money, -1 = takes it out */
const KINDS = [
  { deposit_id: PAID_IN, name: '预存款充值', way: 1 },
  { deposit_id: 2, name: '返利发放', way: 1 },
  { deposit_id: 3, name: '赔付补偿', way: 1 },
  { deposit_id: 4, name: '后台扣款（客户）', way: -1 },
  { deposit_id: 5, name: '余额退还', way: -1 },
  { deposit_id: 11, name: '后台扣款（供应商）', way: -1 },
]

type AccountChange = ReturnType<typeof accountChangesOf>[number]

function nameOf({ entered, isReversal, cause, bill_id, amount, partner }: AccountChange): string {
  const isCustomer = partner.kind === 'customer'
  if (entered) return KINDS.find((row) => row.deposit_id === entered.deposit_id)!.name
  if (cause === 'opening') return '期初余额'
  if (cause === 'top-up') return isReversal ? '单据作废' : isCustomer ? '收款单转入' : '付款单转入'
  if (isReversal) return '单据作废'
  if (compare(amount, 0) < 0) return isCustomer ? '订单付款' : '采购单付款'
  if (bill_id) return '退货退款'
  return isCustomer ? '订单退回' : '采购单退回'
}

const rowOf = (shop: Shop, row: AccountChange) => {
  const isIn = compare(row.amount, 0) > 0
  return {
    deposit_name: nameOf(row),
    pay_sn: row.entered?.sn ?? shop.bills.find((bill) => bill.bill_id === row.bill_id)?.bill_sn ?? (row.doc ? docOf(shop, row.doc).sn : ''),
    type: isIn ? 1 : 2,
    income_price: isIn ? row.amount : multiply(row.amount, 0),
    cost_price: isIn ? multiply(row.amount, 0) : multiply(row.amount, -1),
    add_time: row.entered?.add_time ?? row.created,
  }
}

interface Sent {
  deposit_id: number
  add_time: string
  cover: string[]
  remark?: string
}

function book(
  call: Call,
  partner: Ref,
  finance_type: unknown,
  way: 1 | -1,
  amount: Money,
  form: Sent,
  how?: { payment_method_id: number; account_id?: number },
): void {
  if (!KINDS.some((row) => row.deposit_id === Number(form.deposit_id) && row.way === way)) throw new Refusal('请选择类型')
  if (!/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/.test(form.add_time)) throw new Refusal('请选择日期时间')
  if (compare(amount, 0) <= 0) throw new Refusal('请输入金额')
  const { deposit_id, add_time, cover: image = [], remark = '' } = form
  adjustAccount(call, partner, Number(finance_type) === 2 ? 'cash_back' : 'advance', multiply(amount, way), {
    entered: { deposit_id: Number(deposit_id), add_time, image, remark },
    ...how,
  })
}

const customerRef = (shop: Shop, id: number): Ref => ({ kind: 'customer', id: findCustomer(shop, id).wholesaler_id })

function supplierRef(shop: Shop, id: unknown): Ref {
  needRow(shop.suppliers, 'supplier_id', id, '供应商不存在')
  return { kind: 'supplier', id: Number(id) }
}

/** `order`: 2 = highest balance first, 3 = lowest first */
function sorted<T>(rows: T[], order: unknown, held: (row: T) => Money): T[] {
  const direction = { 2: -1, 3: 1 }[Number(order)]
  return direction ? rows.toSorted((a, b) => direction * compare(held(a), held(b))) : rows
}

type FundApi = Pick<
  typeof financeApi,
  | 'wholesalerFinance'
  | 'wholesalerFinanceInfo'
  | 'wholesalerIncome'
  | 'wholesalerCost'
  | 'supplierFinance'
  | 'supplierFinanceInfo'
  | 'supplierIncome'
  | 'supplierCost'
  | 'paymentTypeList'
>

export const fundRoutes: Handlers<FundApi> = {
  ...withRight('fund_customer_capital', {
    wholesalerFinance({ order_by, ...query }, { shop }) {
      const found = filterRows(
        shop.customers.filter((row) => !row.is_deleted),
        query,
        {
          search: search('name', 'contact_name', 'mobile'),
          level_id: by('level_id'),
          type: by('type'),
          business_area_id: (row, id) => isBelow(shop.businessAreas, 'business_area_id', id, row.business_area_id),
          pay_status: by('pay_status'),
          mark: (row, marks) => row.mark_id.some((id) => [marks].flat().map(Number).includes(id)),
          manage_id: by('manage_id'),
        },
      )
      const rows = sorted(found, order_by, (row) => add(row.advance, row.cash_back))
      return {
        ...page(rows, query, ({ wholesaler_id, name, mobile, advance, cash_back }) => ({
          wholesaler_id,
          name,
          mobile,
          advance,
          cash_back,
          total: add(advance, cash_back),
        })),
        total_advance: sum(rows, (row) => row.advance),
        total_cash_back: sum(rows, (row) => row.cash_back),
      }
    },
    wholesalerFinanceInfo({ wholesaler_id, ...query }, { shop }) {
      return page(accountChangesOf(shop, customerRef(shop, wholesaler_id)), query, (row) => ({
        ...rowOf(shop, row),
        finance_type: row.account === 'advance' ? 1 : 2,
        advance_balance: row.balances.advance,
        cash_back_balance: row.balances.cash_back,
        remark: row.entered?.remark ?? '',
      }))
    },
    wholesalerIncome({ wholesaler_id, finance_type, income_price, payment_method_id, account_id, ...form }, call) {
      const { money, ...how } = offlinePart(call.shop, payment_method_id, account_id, readAmount(income_price, '充值金额'))
      book(call, customerRef(call.shop, wholesaler_id), finance_type, 1, money, form, how)
      return done('充值成功')
    },
    wholesalerCost({ wholesaler_id, finance_type, cost_price, code, ...form }, call) {
      const useUp = needSecurityCode(call, code)
      book(call, customerRef(call.shop, wholesaler_id), finance_type, -1, readAmount(cost_price, '扣款金额'), form)
      useUp()
      return done('扣款成功')
    },
  } satisfies Partial<Handlers<FundApi>>),

  ...withRight('fund_supplier_capital', {
    supplierFinance({ order_by, ...query }, { shop }) {
      const all = shop.suppliers.map((row) => ({
        ...row,
        advance: balance(shop, { account: 'advance', partner: { kind: 'supplier', id: row.supplier_id } }),
      }))
      const rows = sorted(
        filterRows(all, query, { supplier_name: search('supplier_name'), name: search('contact_name'), mobile: search('mobile') }),
        order_by,
        (row) => row.advance,
      )
      return {
        ...page(rows, query, ({ supplier_id, supplier_name, advance }) => ({ supplier_id, supplier_name, advance })),
        total_advance: sum(rows, (row) => row.advance),
      }
    },
    supplierFinanceInfo({ supplier_id, ...query }, { shop }) {
      return page(accountChangesOf(shop, supplierRef(shop, supplier_id)), query, (row) => ({
        ...rowOf(shop, row),
        advance: row.balances.advance,
        content: row.entered?.remark ?? '',
      }))
    },
    supplierIncome({ supplier_id, income_price, payment_method_id, account_id, ...form }, call) {
      const { money, ...how } = offlinePart(call.shop, payment_method_id, account_id, readAmount(income_price, '充值金额'))
      book(call, supplierRef(call.shop, supplier_id), 1, 1, money, form, how)
      return done('充值成功')
    },
    supplierCost({ supplier_id, cost_price, code, ...form }, call) {
      const useUp = needSecurityCode(call, code)
      book(call, supplierRef(call.shop, supplier_id), 1, -1, readAmount(cost_price, '扣款金额'), form)
      useUp()
      return done('扣款成功')
    },
  } satisfies Partial<Handlers<FundApi>>),

  paymentTypeList: ({ type }) => ({
    list: KINDS.filter((row) => row.way === Number(type)).map(({ deposit_id, name }) => ({ deposit_id, name })),
  }),
}
