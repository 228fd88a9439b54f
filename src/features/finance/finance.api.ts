import type { Money } from '@/common/money'
import { get, post, type Paging, type Rows } from '@/kit/request'

// ——— money that came in from customers or went out to suppliers ———

/** The money of a void bill doesn't count. */
export const BillStatus = { valid: 1, void: 2 } as const
export type BillStatus = (typeof BillStatus)[keyof typeof BillStatus]

interface AnyBill {
  status: BillStatus
  /** 1 = created from a single order or purchase, 2 = created on its own */
  bill_type: 1 | 2
  /** cash discount; included in the amount of the bill */
  discount_money: Money
  examine_remark: string
}

export interface ReceiptBill extends AnyBill {
  receipt_bill_id: number
  receipt_sn: string
  wholesaler_name: string
  receipts_date: string
  receipt_money: Money
}

export interface PaymentBill extends AnyBill {
  payment_bill_id: number
  payment_sn: string
  supplier_name: string
  payment_date: string
  payment_money: Money
}

/** Fields that only the detail page of a bill shows. */
export interface BillDetails {
  payment_method_name: string
  account_account_name: string
  manage_name: string
  image: string[]
  cancel_remark: string
}

/** Sums of all bills that match a list's query, not just of the loaded page. */
interface BillSums {
  count_number: number
  total_money: Money
  total_discount_money: Money
}

interface BillQuery extends Paging {
  search?: string
  start?: string
  end?: string
  /** 0 = all */
  bill_type?: 0 | 1 | 2
  pay_type?: ''
  payment_method_id?: number | ''
  area_id?: number | ''
  manage_id?: number | ''
  /** 1 = without void bills */
  is_hide_cancellation?: 0 | 1
}

/** A new bill. Amounts are sent as the user typed them. */
interface NewBill {
  payment_method_id: number | ''
  type_name: string
  account_id: number | ''
  account_name: string
  offline_money: string
  discount_money: string
  /** If missing, the server sets it. */
  receipts_date?: string
  image: string[]
  examine_remark: string
}

/** `time_type`: `start` and `end` refer to 1 = the time of creation, 2 = the accounting date */
export const receiptBillList = get('/receipt/receiptBillList')<
  BillQuery & { time_type?: 1 | 2 },
  Rows<ReceiptBill> & { info: BillSums & { total_receipt_money: Money } }
>({ info: { count_number: 0 } })
export const createReceiptBill = post('/receipt/createReceiptBill')<
  NewBill & { wholesaler_id: number | ''; contact_name: string; order_id: number[] },
  null
>()
export const receiptBillInfo = get('/receipt/receiptBillInfo')<{ receipt_bill_id: number }, ReceiptBill & BillDetails>({ image: [] })
export const receiptBillOrder = get('/receipt/receiptBillOrder')<
  Paging & { receipt_bill_id: number },
  Rows<{ order_sn: string; created: string; discount_money: Money; paid_price: Money }>
>()
export const cancelReceiptBill = post('/receipt/cancelReceiptBill')<{ receipt_bill_id: number; cancel_remark: string }, null>()

export const paymentBillList = get('/payment/paymentBillList')<
  BillQuery,
  Rows<PaymentBill> & { info: BillSums & { total_payment_money: Money } }
>({ info: { count_number: 0 } })
export const createPaymentBill = post('/payment/createPaymentBill')<
  NewBill & { supplier_id: number | ''; contact_name: string; type: '1'; purchase_sn: string[] },
  null
>()
export const paymentBillInfo = get('/payment/paymentBillInfo')<{ payment_bill_id: number }, PaymentBill & BillDetails>({ image: [] })
export const paymentBillOrder = get('/payment/paymentBillOrder')<
  Paging & { payment_bill_id: number },
  Rows<{ purchase_sn: string; created: string; discount_money: Money; price: Money }>
>()
export const cancelPaymentBill = post('/payment/cancelPaymentBill')<{ payment_bill_id: number; cancel_remark: string }, null>()

// ——— unpaid amounts by customer or supplier ———

interface Period {
  /** `start` and `end` filter the documents by: 1 = time of creation, 2 = accounting date */
  time_type?: 1 | 2
  start?: string
  end?: string
}

export interface Receivable {
  wholesaler_id: number
  wholesaler_name: string
  /** number of orders */
  number: number
  total_payed: Money
  paid_money: Money
  discount_money: Money
  return_money: Money
  unpaid_money: Money
}

export interface Payable {
  supplier_id: number
  supplier_name: string
  /** number of purchases */
  number: number
  total_fee: Money
  /** including cash discounts */
  paid_price: Money
  return_price: Money
  unpaid_price: Money
}

/** The sums are of all customers that match the query, not just of the loaded page. */
export const wholesalerReceivables = get('/finance/wholesalerReceivables')<
  Paging &
    Period & {
      wholesaler_name?: string
      customer_name?: ''
      business_area_id?: number | ''
      department_id?: number | ''
      manage_id?: number | ''
      /** 1 = only customers who still owe something */
      unpaid?: 0 | 1
      /** 1 = highest debt first, 2 = lowest first */
      order_by?: 1 | 2 | ''
    },
  Rows<Receivable> & {
    total_payed: Money
    count_paid_money: Money
    count_discount_money: Money
    count_return_money: Money
    count_unpaid_money: Money
  }
>({ list: [{ number: 0 }] })
export const supplierReceivables = get('/finance/supplierReceivables')<
  Paging &
    Period & {
      search?: string
      business_area_id?: ''
      /** 0 = all */
      warehouse_id?: number | ''
      /** "1" = only suppliers to whom the shop still owes something, "-1" = all */
      unpaid_price_status?: '1' | '-1'
      /** 1 = highest debt first, 2 = lowest first, 0 = the server's order */
      order_by?: 0 | 1 | 2 | ''
    },
  Rows<Payable> & { count_total_fee: Money; count_paid_price: Money; count_return_price: Money; count_unpaid_price: Money }
>()

// ——— accounts of customers and suppliers with the shop ———

export interface CustomerFund {
  wholesaler_id: number
  name: string
  mobile: string
  /** balances of the prepaid account and of the rebate account */
  advance: Money
  cash_back: Money
  total: Money
  code?: string
}

interface AnyMovement {
  deposit_name: string
  pay_sn: string
  /** 1 = money in, others = money out */
  type: number | string
  income_price: Money
  cost_price: Money
  add_time: string
}

export interface CustomerMovement extends AnyMovement {
  /** 1 = prepaid account, others = rebate account */
  finance_type: number | string
  advance_balance: Money
  cash_back_balance: Money
  remark: string
}

export interface SupplierMovement extends AnyMovement {
  advance: Money
  content: string
}

/** A movement that staff enter by hand. The amount is sent as the user typed it. */
interface NewMovement {
  deposit_id: number
  cover: string[]
  add_time: string
  remark?: string
  /** SMS code, if the shop requires one for deductions */
  code: string
}
interface TopUp extends NewMovement {
  income_price: string
  payment_method_id: number | ''
  account_id: number | ''
  account_name: ''
}
interface OfCustomer {
  wholesaler_id: number
  wholesaler_name: string
}
interface OfSupplier {
  supplier_id: number
  supplier_name: string
}

export const wholesalerFinance = get('/finance/wholesalerFinance')<
  Paging & {
    search?: string
    level_id?: number | ''
    type?: number | ''
    business_area_id?: number | ''
    pay_status?: number | string
    mark?: number[] | ''
    manage_id?: number | ''
    /** 2 = highest balance first, 3 = lowest first */
    order_by?: 1 | 2 | 3
  },
  Rows<CustomerFund> & { total_advance: Money; total_cash_back: Money }
>()
export const wholesalerFinanceInfo = get('/finance/wholesalerFinanceInfo')<Paging & OfCustomer, Rows<CustomerMovement>>()
/** `finance_type`: 1 = prepaid account, 2 = rebate account */
export const wholesalerIncome = post('/finance/wholesalerIncome')<TopUp & OfCustomer & { finance_type: 1 | 2; payment: 3 }, null>()
export const wholesalerCost = post('/finance/wholesalerCost')<
  NewMovement & OfCustomer & { finance_type: 1 | 2; cost_price: string },
  null
>()

export const supplierFinance = get('/finance/supplierFinance')<
  Paging & { supplier_name?: string; name?: ''; mobile?: ''; order_by?: 1 | 2 | 3 },
  Rows<OfSupplier & { advance: Money }> & { total_advance: Money }
>()
export const supplierFinanceInfo = get('/finance/supplierFinanceInfo')<Paging & { supplier_id: number }, Rows<SupplierMovement>>()
export const supplierIncome = post('/finance/supplierIncome')<TopUp & OfSupplier & { payment: 1 }, null>()
export const supplierCost = post('/finance/supplierCost')<NewMovement & OfSupplier & { cost_price: string }, null>()

/** The kinds of movements that staff can enter. `type`: "1" = money in, "-1" = money out */
export const paymentTypeList = get('/deposit/allList')<{ type: '1' | '-1' }, { list: { deposit_id: number; name: string }[] }>()

// ——— a customer's statement ———

/**
 * Date and type of a document, and by how much it raises (`receivable_money`) and lowers (`receipt_money`) the customer's debt.
 * Money paid out to the customer has other field names: `payment_…` and `payable_money`.
 */
type StatementFigures =
  | { receipt_time: string; receipt_type_name: string; receivable_money: Money; receipt_money: Money }
  | { payment_time: string; payment_type_name: string; payable_money: Money; payment_money: Money }

/** One document, with the customer's debt after it. */
export type StatementRow = StatementFigures & {
  relation_sn: string
  created: string
  remark: string
  order_remark: string
  closing_balance: Money
}

export const wholesalerBill = get('/receipt/wholesalerBill')<
  OfCustomer & { name: string; search: string; start: string; end: string },
  { opening_balance: Money; closing_balance: Money; receivable_money_sum: Money; receipt_money_sum: Money; list: StatementRow[] }
>()
/** `system_type`: "1" = link, "2" = card of the mini program */
export const wholesalerBillShare = get('/receipt/wholesalerBillShare')<
  { wholesaler_id: number; system_type: '1' | '2'; start: string; end: string },
  { title: string; desc: string; shop_logo: string; url: string; image: string; mini_wechat_id: string; mini_wechat_url: string }
>()

// ——— customers' points ———

export interface PointsAccount {
  wholesaler_id: number
  name: string
  wholesaler_sn: string
  integral_num: number
  level_name: string
}

/** `integral_num` has no sign: `type` says whether the points were added or deducted. */
export interface PointsEntry {
  type: number
  integral_num: number
  order_sn: string
  remark: string
  created: string
}

/** `order_by`: 2 = most points first, 3 = fewest first */
export const wholesalerIntegralList = get('/integral/wholesalerIntegralList')<
  Paging & { name?: string; level_id?: number | ''; order_by?: 1 | 2 | 3 },
  Rows<PointsAccount> & {
    info: { integral_number: number; use_integral_number: number; wholesaler_integral: number; use_rate: number | string }
  }
>()
export const wholesalerIntegral = get('/integral/wholesalerIntegral')<
  Paging & { wholesaler_id: number },
  Rows<PointsEntry> & { integral_num: number }
>()
type PointsChange = { wholesaler_id: number; integral_num: string; remark: string }
export const incIntegral = post('/integral/incIntegral')<PointsChange, null>()
export const decIntegral = post('/integral/decIntegral')<PointsChange, null>()
