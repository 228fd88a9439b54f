import { choices, timeOrDay } from '@/common/choices'
import { yuan, type Money } from '@/common/money'
import { area } from '@/features/customer/customer.filters'
import type { StoredKind } from '@/features/document/kind'
import { salesman } from '@/features/staff/staff.filters'
import { dataOr, type Endpoint, type Reply, type Rows } from '@/kit/request'
import type { Route, RouteFor } from '@/kit/routes'
import type { DrawerFilter, PeriodFilter, TopFilter } from '@/ui/filters/filters'
import type { Option } from '@/ui/options'
import { asListEndpoint } from '@/ui/pagedList'
import { accountPaymentMethod } from '../account.api'
import * as api from '../finance.api'
import { builtInMethods } from '../methods'
import { BillStatus } from '../finance.api'

/** A receipt from a customer or a payment to a supplier, with the same field names. */
export interface Bill extends Pick<api.ReceiptBill, 'status' | 'bill_type' | 'discount_money' | 'examine_remark'> {
  id: number
  sn: string
  partner: string
  date: string
  /** including the cash discount */
  total: Money
}

/** A document, and how much of it a bill has paid. */
interface Settled {
  sn: string
  created: string
  discount: Money
  paid: Money
}

/** Receipts from customers and payments to suppliers share their pages. This is what differs between them. */
export interface BillSide {
  kind: StoredKind<Bill, 'void'>
  actionName: '收款' | '付款'
  partner: '客户' | '供应商'
  /** names of the values of `bill_type`: created from a single document, or on its own */
  types: [single: string, free: string]
  placeholder: string
  list: Endpoint<any, Rows<Bill> & { figures: [string, string][] }>
  bar: TopFilter[]
  drawer: DrawerFilter[]
  add: RouteFor<{}>
  detail: Route
  info: (id: number) => Promise<Bill & api.BillDetails>
  /** the server's name for the id of a bill */
  key: 'receipt_bill_id' | 'payment_bill_id'
  settled: Endpoint<any, Rows<Settled>>
  cancel: (id: number, cancel_remark: string) => Promise<Reply>
}

async function paymentMethods(): Promise<Option[]> {
  const own = await dataOr(accountPaymentMethod(), [])
  return [...builtInMethods.filter(({ search }) => search), ...own].map(({ name, payment_method_id }) => ({
    label: name,
    value: payment_method_id,
  }))
}

const time: PeriodFilter = { title: '支付时间', range: ['start', 'end'], withTime: true, maxDays: 366 }
const hidesVoided: DrawerFilter = { name: '不显示作废单据', field: 'is_hide_cancellation', switch: [1, 0] }

const storedBill = (kind: 'receipt' | 'payment', name: string, done: string, right: string): StoredKind<Bill, 'void'> => ({
  kind,
  name,
  stored: {
    right,
    status: ({ status }) => (status === BillStatus.valid ? [done, 'text-ok'] : ['已作废', 'text-mute']),
    actions: [{ name: '作废', byPage: 'void', when: ({ status }) => status === BillStatus.valid }],
  },
})

const receiptOf = <T extends api.ReceiptBill>({
  receipt_bill_id: id,
  receipt_sn: sn,
  wholesaler_name: partner,
  receipts_date: date,
  receipt_money: total,
  ...bill
}: T) => ({ id, sn, partner, date, total, ...bill })
const paymentOf = <T extends api.PaymentBill>({
  payment_bill_id: id,
  payment_sn: sn,
  supplier_name: partner,
  payment_date: date,
  payment_money: total,
  ...bill
}: T) => ({ id, sn, partner, date, total, ...bill })

export const receipts: BillSide = {
  kind: storedBill('receipt', '收款单', '已收款', 'fund_gathering_receipt'),
  actionName: '收款',
  partner: '客户',
  types: ['订单收款', '收款单'],
  placeholder: '搜索客户名称/联系人/手机号',
  list: asListEndpoint(api.receiptBillList, ({ data: { list, count, info } }) => ({
    list: list.map(receiptOf),
    count,
    figures: [
      ['收款笔数', String(info.count_number)],
      ['收款金额', yuan(info.total_money)],
      ['现金折扣', yuan(info.total_discount_money)],
      ['核销金额', yuan(info.total_receipt_money)],
    ],
  })),
  bar: [
    {
      ...time,
      kinds: timeOrDay('下单时间', '记账日期'),
    },
    { title: '单据类型', field: 'bill_type', options: choices({ 全部: 0, 订单收款: 1, 收款单: 2 }) },
  ],
  drawer: [{ name: '收款方式', field: 'payment_method_id', options: paymentMethods }, { ...area, field: 'area_id' }, salesman, hidesVoided],
  add: 'pages/finance/fundGatheringReceipt/add',
  detail: 'pages/finance/fundGatheringReceipt/detail',
  info: async (receipt_bill_id) => receiptOf((await api.receiptBillInfo({ receipt_bill_id })).data),
  key: 'receipt_bill_id',
  settled: asListEndpoint(api.receiptBillOrder, ({ data: { list, count } }) => ({
    list: list.map((row) => ({ sn: row.order_sn, created: row.created, discount: row.discount_money, paid: row.paid_price })),
    count,
  })),
  cancel: (receipt_bill_id, cancel_remark) => api.cancelReceiptBill({ receipt_bill_id, cancel_remark }),
}

export const payments: BillSide = {
  kind: storedBill('payment', '付款单', '已付款', 'fund_payment_orders'),
  actionName: '付款',
  partner: '供应商',
  types: ['采购单付款', '付款单'],
  placeholder: '搜索付款单号/供应商名称',
  list: asListEndpoint(api.paymentBillList, ({ data: { list, count, info } }) => ({
    list: list.map(paymentOf),
    count,
    figures: [
      ['付款笔数', String(info.count_number)],
      ['付款金额', yuan(info.total_money)],
      ['现金折扣', yuan(info.total_discount_money)],
      ['核销金额', yuan(info.total_payment_money)],
    ],
  })),
  bar: [time, { title: '单据类型', field: 'bill_type', options: choices({ 全部: 0, 采购单付款: 1, 付款单: 2 }) }],
  drawer: [{ name: '付款方式', field: 'payment_method_id', options: paymentMethods }, hidesVoided],
  add: 'pages/finance/fundPaymentOrders/add',
  detail: 'pages/finance/fundPaymentOrders/detail',
  info: async (payment_bill_id) => paymentOf((await api.paymentBillInfo({ payment_bill_id })).data),
  key: 'payment_bill_id',
  settled: asListEndpoint(api.paymentBillOrder, ({ data: { list, count } }) => ({
    list: list.map((row) => ({ sn: row.purchase_sn, created: row.created, discount: row.discount_money, paid: row.price })),
    count,
  })),
  cancel: (payment_bill_id, cancel_remark) => api.cancelPaymentBill({ payment_bill_id, cancel_remark }),
}
