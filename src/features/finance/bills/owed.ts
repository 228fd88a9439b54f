import { timeOrDay } from '@/common/choices'
import { add, isZero, money, sum, type Money } from '@/common/money'
import { customerInfo, customerList } from '@/features/customer/customer.api'
import type { Customer } from '@/features/customer/customer'
import { orderList } from '@/features/order/order.api'
import { purchaseList } from '@/features/purchase/purchase.api'
import { getSupplierInfo, supplierList, type Supplier } from '@/features/supplier/supplier.api'
import type { RecordKind } from '@/kit/records'
import type { Endpoint, Reply, Rows } from '@/kit/request'
import type { Route } from '@/kit/routes'
import type { PeriodFilter } from '@/ui/filters/filters'
import { asListEndpoint } from '@/ui/pagedList'
import { createPaymentBill, createReceiptBill } from '../finance.api'
import { lacksAccount, type Payment } from '../payment'

/** The customer or supplier of a bill. */
export interface Partner {
  id: number
  name: string
  mobile: string
  /** total debt */
  owes?: Money
}

/** An order or purchase that isn't fully paid. */
export interface OwedDocument {
  id: number
  sn: string
  created: string
  unpaid: Money
}

/** The form of a bill. Amounts are kept as the user typed them. */
export interface BillForm {
  partner?: Partner
  docs: OwedDocument[]
  payment: Payment
  money: string
  discount: string
  date: string
  image: string[]
  remark: string
}

/** What differs between entering receipts from customers and payments to suppliers. */
export interface OwedSide {
  kind: RecordKind
  name: string
  actionName: '收款' | '付款'
  partner: '客户' | '供应商'
  owes: string
  words: { method: string; account: string; money: string; time: string }
  source: Route
  /** the server's name for the id of the customer or supplier */
  key: 'wholesaler_id' | 'supplier_id'
  find: (id: number) => Promise<Partner>
  /** The list of orders or purchases. With `unpaidQuery` in its query, it has only those still to be paid, the oldest first. */
  docs: Endpoint<any, Rows<OwedDocument>>
  unpaidQuery: object
  time: PeriodFilter
  /** returns what is still missing in the form */
  problem?: (form: BillForm) => string | undefined
  send: (form: BillForm) => Promise<Reply>
}

/** Searching by name may find many similar names: the right one may not be among the ten rows that servers return by default. */
const limit = 100

/** Returns the total still to be paid for these documents. */
export const unpaidTotal = (docs: readonly OwedDocument[]): Money => sum(docs, (doc) => doc.unpaid)

/** Returns the amount that a bill settles: the money plus the cash discount. */
export const settledAmount = (form?: BillForm): Money => add(money(form?.money), money(form?.discount))

export const customerPartner = ({ wholesaler_id: id, name, mobile, closing_balance: owes }: Customer): Partner => ({
  id,
  name,
  mobile,
  owes,
})

export const supplierPartner = ({ supplier_id: id, supplier_name: name, mobile, closing_balance: owes }: Supplier): Partner => ({
  id,
  name,
  mobile,
  owes,
})

function sentOf({ payment, money, discount, date, image, remark }: BillForm) {
  const { isWithout: _, ...sent } = payment
  return { ...sent, offline_money: money, discount_money: discount, receipts_date: date || undefined, image, examine_remark: remark }
}

export const fromCustomers: OwedSide = {
  kind: 'receipt',
  name: '收款单',
  actionName: '收款',
  partner: '客户',
  owes: '应收余额：',
  words: { method: '收款方式:', account: '收款账户:', money: '金额:', time: '收款时间:' },
  source: 'pages/finance/fundGatheringReceipt/source',
  key: 'wholesaler_id',
  async find(wholesaler_id) {
    const { data } = await customerInfo({ wholesaler_id })
    // Some servers send the debt only in lists.
    const rows = data.closing_balance ? [] : (await customerList({ search: data.name, limit })).data.list
    return customerPartner(rows.find((row) => row.wholesaler_id === wholesaler_id) ?? data)
  },
  docs: asListEndpoint(orderList, ({ data: { list, count } }) => ({
    list: list.map(({ order_id: id, order_sn: sn, created, unpaid_money: unpaid }) => ({ id, sn, created, unpaid })),
    count,
  })),
  unpaidQuery: { finance_status: 4, orderby: 2 },
  time: {
    title: '时间',
    range: ['start', 'end'],
    kinds: timeOrDay('下单日期', '记账日期'),
    starts: '本月',
    withTime: true,
    maxDays: 366,
  },
  send: (form) =>
    createReceiptBill({
      ...sentOf(form),
      wholesaler_id: form.partner?.id ?? '',
      contact_name: form.partner?.mobile ?? '',
      order_id: form.docs.map((doc) => doc.id),
    }),
}

export const forSuppliers: OwedSide = {
  kind: 'payment',
  name: '付款单',
  actionName: '付款',
  partner: '供应商',
  owes: '应付余额：',
  words: { method: '付款方式:', account: '付款账户:', money: '付款金额:', time: '付款时间:' },
  source: 'pages/finance/fundPaymentOrders/source',
  key: 'supplier_id',
  async find(supplier_id) {
    // Purchases may have no supplier. Their `supplier_id` is negative.
    if (supplier_id < 0) return { id: supplier_id, name: '不指定', mobile: '' }
    const { data } = await getSupplierInfo({ supplier_id })
    const { list } = (await supplierList({ name: data.supplier_name, limit })).data
    return supplierPartner(list.find((row) => row.supplier_id === supplier_id) ?? data)
  },
  docs: asListEndpoint(purchaseList, ({ data: { list, count } }) => ({
    list: list.map(({ purchase_id: id, purchase_sn: sn, created, unpaid_price: unpaid }) => ({ id, sn, created, unpaid })),
    count,
  })),
  unpaidQuery: { can_payment: 1 },
  time: {
    title: '全部时间',
    range: ['start_time', 'end_time'],
    kinds: timeOrDay('采购日期', '交货日期'),
    withTime: true,
    maxDays: 366,
  },
  problem({ payment, money: amount, discount }) {
    if (!payment.payment_method_id) return '请选择支付方式'
    if (lacksAccount(payment)) return '请选择收款帐户'
    if (isZero(money(amount)) && isZero(money(discount))) return '请填写金额'
  },
  send: (form) =>
    createPaymentBill({
      ...sentOf(form),
      type: '1',
      supplier_id: form.partner?.id ?? '',
      contact_name: form.partner?.mobile ?? '',
      purchase_sn: form.docs.map((doc) => doc.sn),
    }),
}
