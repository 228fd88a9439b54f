import { yuan, type Money } from '@/common/money'
import { area, customerMark } from '@/features/customer/customer.filters'
import { customerTypes, payStatusList } from '@/features/customer/customer'
import { customerLevels } from '@/features/customer/options'
import { salesman } from '@/features/staff/staff.filters'
import type { Query } from '@/kit/pages'
import type { RecordKind } from '@/kit/records'
import type { Endpoint, Reply, Rows } from '@/kit/request'
import type { Route } from '@/kit/routes'
import type { DrawerFilter, TopFilter } from '@/ui/filters/filters'
import { withAll } from '@/ui/options'
import { asListEndpoint } from '@/ui/pagedList'
import * as api from '../finance.api'
import type { Payment } from '../payment'

type Balance = [label: string, amount: Money]

/** A customer or supplier, with the balances of their accounts. */
interface Fund {
  id: number
  name: string
  mobile?: string
  balances: Balance[]
  /** the query with which its pages are opened */
  query: Query
}

/** Money that came into an account or went out of it. */
export interface Movement {
  name: string
  sn: string
  isIn: boolean
  amount: Money
  time: string
  facts: [label: string, value: string][]
  remark: string
}

type Funds = Rows<Fund> & { totals: Balance[] }

/** A movement as staff enter it. */
export interface FundForm {
  deposit_id: number
  deposit_name: string
  /** 1 = prepaid account, 2 = rebate account */
  finance_type: 1 | 2
  money: string
  payment: Payment
  cover: string[]
  add_time: string
  remark: string
}

/** What differs between the accounts of customers (prepaid and rebates) and of suppliers (only prepaid). They share their pages. */
export interface FundSide {
  kind: RecordKind
  title: string
  placeholder: string
  search: string
  bar: TopFilter[]
  drawer: DrawerFilter[]
  funds: Endpoint<any, Funds>
  movements: Endpoint<any, Rows<Movement>>
  /** returns the part of a page's query that requests need */
  requestQuery: (query: Query) => object
  detail: Route
  income: Route
  cost: Route
  hasRebates?: boolean
  method: string
  /** the default kind of deduction */
  deduction: readonly [id: number, name: string]
  send: (way: 'income' | 'cost', query: Query, form: FundForm, code: string) => Promise<Reply>
}

const order: TopFilter = {
  title: '排序',
  field: 'order_by',
  options: [
    { label: '默认', value: 1 },
    { label: '倒序', value: 2 },
    { label: '正序', value: 3 },
  ],
}

const isIn = ({ type }: { type: number | string }) => String(type) === '1'
const movementOf = (row: Pick<api.SupplierMovement, 'deposit_name' | 'pay_sn' | 'type' | 'income_price' | 'cost_price' | 'add_time'>) => ({
  name: row.deposit_name,
  sn: row.pay_sn,
  isIn: isIn(row),
  amount: isIn(row) ? row.income_price : row.cost_price,
  time: row.add_time,
})

const sent = ({ deposit_id, cover, add_time, remark }: FundForm, code: string) => ({ deposit_id, cover, add_time, remark, code })
const paid = ({ money, payment: { payment_method_id, account_id } }: FundForm) => ({
  income_price: money,
  payment_method_id,
  account_id,
  account_name: '' as const,
})

export const customerFunds: FundSide = {
  kind: 'customer',
  title: '客户资金',
  placeholder: '搜索客户名称/联系人/手机号',
  search: 'search',
  bar: [
    { title: '客户等级', field: 'level_id', options: withAll(customerLevels) },
    { title: '客户类型', field: 'type', options: [{ label: '全部', value: 0 }, ...customerTypes] },
    order,
  ],
  drawer: [area, { name: '结算方式', field: 'pay_status', options: payStatusList }, customerMark, salesman],
  funds: asListEndpoint(api.wholesalerFinance, ({ data: { list, count, total_advance, total_cash_back } }): Funds => ({
    list: list.map(({ wholesaler_id, name, mobile, advance, cash_back, total, code = '' }) => ({
      id: wholesaler_id,
      name,
      mobile,
      query: { wholesaler_id, name, code },
      balances: [
        ['预存款账户', advance],
        ['返利账户', cash_back],
        ['总计', total],
      ],
    })),
    count,
    totals: [
      ['预存款账户余额总计', total_advance],
      ['返利账户余额总计', total_cash_back],
    ],
  })),
  movements: asListEndpoint(api.wholesalerFinanceInfo, ({ data: { list, count } }): Rows<Movement> => ({
    list: list.map((row) => ({
      ...movementOf(row),
      remark: row.remark,
      facts:
        String(row.finance_type) === '1'
          ? [
              ['账户类型', '预存款账户'],
              ['预存款余额', yuan(row.advance_balance)],
            ]
          : [
              ['账户类型', '返利帐户'],
              ['返利余额', yuan(row.cash_back_balance)],
            ],
    })),
    count,
  })),
  requestQuery: ({ wholesaler_id, name }) => ({ wholesaler_id: Number(wholesaler_id), wholesaler_name: name }),
  detail: 'pages/finance/fundCustomerCapital/detail',
  income: 'pages/finance/fundCustomerCapital/income',
  cost: 'pages/finance/fundCustomerCapital/cost',
  hasRebates: true,
  method: '支付方式:',
  deduction: [4, '后台扣款（客户）'],
  send(way, { wholesaler_id, name, code: own = '' }, form, code) {
    const body = {
      wholesaler_id: Number(wholesaler_id),
      wholesaler_name: String(name),
      finance_type: form.finance_type,
      ...sent(form, code || String(own)),
    }
    return way === 'income'
      ? api.wholesalerIncome({ ...body, ...paid(form), payment: 3 })
      : api.wholesalerCost({ ...body, cost_price: form.money })
  },
}

export const supplierFunds: FundSide = {
  kind: 'supplier',
  title: '供应商资金',
  placeholder: '搜索供应商名称',
  search: 'supplier_name',
  bar: [order],
  drawer: [],
  funds: asListEndpoint(api.supplierFinance, ({ data: { list, count, total_advance } }): Funds => ({
    list: list.map(({ supplier_id, supplier_name, advance }) => ({
      id: supplier_id,
      name: supplier_name,
      query: { supplier_id, supplier_name },
      balances: [['预付款账户', advance]],
    })),
    count,
    totals: [['预付款账户余额总计', total_advance]],
  })),
  movements: asListEndpoint(api.supplierFinanceInfo, ({ data: { list, count } }): Rows<Movement> => ({
    list: list.map((row) => ({ ...movementOf(row), remark: row.content, facts: [['预付款余额', yuan(row.advance)]] })),
    count,
  })),
  requestQuery: ({ supplier_id }) => ({ supplier_id: Number(supplier_id) }),
  detail: 'pages/finance/fundSupplierCapital/detail',
  income: 'pages/finance/fundSupplierCapital/income',
  cost: 'pages/finance/fundSupplierCapital/cost',
  method: '付款方式:',
  deduction: [11, '后台扣款（供应商）'],
  send(way, { supplier_id, supplier_name }, form, code) {
    const body = { supplier_id: Number(supplier_id), supplier_name: String(supplier_name), ...sent(form, code) }
    return way === 'income'
      ? api.supplierIncome({ ...body, ...paid(form), payment: 1 })
      : api.supplierCost({ ...body, cost_price: form.money })
  },
}
