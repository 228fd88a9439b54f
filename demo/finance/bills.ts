import { add, sum } from '@/common/money'
import type * as financeApi from '@/features/finance/finance.api'
import { BillStatus, type BillDetails } from '@/features/finance/finance.api'
import type { Ref } from '../ledger/documents'
import { pay, settlementsOf, voidBill, type StoredBill, type PaymentPart } from '../ledger/money'
import { customerById, supplierName } from '../names'
import { findOrder, readAmount } from '../order/checks'
import { offlinePart } from '../order/receipts'
import { orderRef } from '../order/refs'
import { purchaseRef } from '../purchase/debts'
import { filterRows, search, since, until } from '../filters'
import { isBelow } from '../trees'
import { done, page, Refusal, withRight, type Call, type Handlers } from '../handlers'
import type { Shop } from '../world'
import { docOf, methodName, partnerName } from './names'

/** Returns the receipts from customers or the payments to suppliers, the newest first. Refunds are shown with their return instead. */
export const billsOf = ({ bills }: Shop, side: 'customer' | 'supplier') =>
  bills.filter(({ partner, way }) => partner.kind === side && way === (side === 'customer' ? 'in' : 'out')).reverse()

function find(shop: Shop, side: 'customer' | 'supplier', id: unknown): StoredBill {
  const found = billsOf(shop, side).find((row) => row.bill_id === Number(id))
  if (!found) throw new Refusal('单据不存在')
  return found
}

const totalOf = ({ discount, parts }: StoredBill) => sum([{ money: discount }, ...parts], (part) => part.money)

const rowOf = (bill: StoredBill) => ({
  status: bill.status,
  bill_type: bill.isStandalone ? (2 as const) : (1 as const),
  discount_money: bill.discount,
  examine_remark: bill.remark,
})

const receiptOf = (shop: Shop, bill: StoredBill) => ({
  ...rowOf(bill),
  receipt_bill_id: bill.bill_id,
  receipt_sn: bill.bill_sn,
  wholesaler_name: partnerName(shop, bill.partner),
  receipts_date: bill.date,
  receipt_money: totalOf(bill),
})
const paymentOf = (shop: Shop, bill: StoredBill) => ({
  ...rowOf(bill),
  payment_bill_id: bill.bill_id,
  payment_sn: bill.bill_sn,
  supplier_name: partnerName(shop, bill.partner),
  payment_date: bill.date,
  payment_money: totalOf(bill),
})

const detailsOf = (shop: Shop, { parts, true_name, image, cancel_remark }: StoredBill): BillDetails => ({
  payment_method_name: parts.map((part) => methodName(shop, part.payment_method_id)).join('、'),
  account_account_name: parts
    .flatMap((part) => shop.accounts.filter((row) => row.account_id === part.account_id))
    .map((row) => row.account_name)
    .join('、'),
  manage_name: true_name,
  image,
  cancel_remark,
})

/**
 * Sums up the valid bills, and what they have settled. With a payment method, only the money paid that way counts. Without one,
 * money from a partner's own accounts (methods 1 and 2) counts as settled, but not in `total_money`: it had been received
 * before.
 */
export function sumsOf(bills: StoredBill[], payment_method_id?: unknown) {
  const rows = bills.filter((bill) => bill.status === BillStatus.valid)
  const method = Number(payment_method_id)
  const parts = rows.flatMap((bill) => bill.parts.filter((part) => !method || part.payment_method_id === method))
  const total_discount_money = sum(rows, (bill) => bill.discount)
  const isNew = (part: PaymentPart) => Boolean(method) || part.payment_method_id > 2
  return {
    sums: { count_number: rows.length, total_money: sum(parts.filter(isNew), (part) => part.money), total_discount_money },
    settled: add(
      total_discount_money,
      sum(parts, (part) => part.money),
    ),
  }
}

type Query = Parameters<Handlers<typeof financeApi>['receiptBillList']>[0]

/** `fits` tells whether a search text is found in a bill. */
function filter(shop: Shop, side: 'customer' | 'supplier', query: Query, fits: (bill: StoredBill, text: string) => boolean): StoredBill[] {
  const timeOf = (bill: StoredBill) => (Number(query.time_type ?? 2) === 2 ? bill.date : bill.created)
  const customerOf = ({ partner }: StoredBill) => customerById(shop, partner.id)
  return filterRows(billsOf(shop, side), query, {
    time_type: () => true,
    search: fits,
    start: since(timeOf),
    end: until(timeOf),
    bill_type: (bill, type) => !Number(type) || Number(type) === (bill.isStandalone ? 2 : 1),
    pay_type: () => true,
    payment_method_id: (bill, id) => !Number(id) || bill.parts.some((part) => part.payment_method_id === Number(id)),
    area_id: (bill, id) => isBelow(shop.businessAreas, 'business_area_id', id, customerOf(bill)?.business_area_id),
    manage_id: (bill, id) => !Number(id) || customerOf(bill)?.manage_id === Number(id),
    is_hide_cancellation: (bill, hides) => Number(hides) !== 1 || bill.status === BillStatus.valid,
  })
}

interface Sent {
  payment_method_id: unknown
  account_id: unknown
  offline_money: string
  discount_money: string
  receipts_date?: string
  payment_date?: string
  image?: string[]
  examine_remark?: string
}

/** Books a receipt or payment. It pays the oldest documents first. */
function create(call: Call, partner: Ref, docs: { doc: Ref; created: string }[], form: Sent): void {
  const part = offlinePart(call.shop, form.payment_method_id, form.account_id, readAmount(form.offline_money, '金额'))
  pay(
    call,
    partner,
    docs.toSorted((a, b) => a.created.localeCompare(b.created)).map(({ doc }) => doc),
    {
      parts: [part],
      discount: readAmount(form.discount_money, '折扣金额'),
      date: form.receipts_date || form.payment_date || undefined,
      image: form.image,
      remark: form.examine_remark,
      isStandalone: true,
    },
  )
}

type BillApi = Pick<
  typeof financeApi,
  | 'receiptBillList'
  | 'createReceiptBill'
  | 'receiptBillInfo'
  | 'receiptBillOrder'
  | 'cancelReceiptBill'
  | 'paymentBillList'
  | 'createPaymentBill'
  | 'paymentBillInfo'
  | 'paymentBillOrder'
  | 'cancelPaymentBill'
>

export const billRoutes: Handlers<BillApi> = {
  ...withRight('fund_gathering_receipt', {
    receiptBillList(query, { shop }) {
      const inCustomer = search('name', 'contact_name', 'mobile')
      const rows = filter(shop, 'customer', query, ({ partner }, text) =>
        shop.customers.some((row) => row.wholesaler_id === partner.id && inCustomer(row, text)),
      )
      const { sums, settled } = sumsOf(rows, query.payment_method_id)
      return { ...page(rows, query, (bill) => receiptOf(shop, bill)), info: { ...sums, total_receipt_money: settled } }
    },
    receiptBillInfo({ receipt_bill_id }, { shop }) {
      const bill = find(shop, 'customer', receipt_bill_id)
      return { ...receiptOf(shop, bill), ...detailsOf(shop, bill) }
    },
    receiptBillOrder({ receipt_bill_id, ...query }, { shop }) {
      return page(settlementsOf(shop, find(shop, 'customer', receipt_bill_id)), query, ({ doc, amount, discount }) => ({
        order_sn: docOf(shop, doc).sn,
        created: docOf(shop, doc).created,
        discount_money: discount,
        paid_price: amount,
      }))
    },
    cancelReceiptBill({ receipt_bill_id, cancel_remark }, call) {
      voidBill(call, find(call.shop, 'customer', receipt_bill_id), cancel_remark)
      return done('作废成功')
    },
  } satisfies Partial<Handlers<BillApi>>),
  // Staff who may collect the money for one order may also do so for several at once.
  ...withRight(['fund_gathering_receipt', 'fund_gathering', 'order_list'], {
    createReceiptBill({ wholesaler_id, order_id, ...form }, call) {
      const customer = customerById(call.shop, wholesaler_id)
      if (!customer) throw new Refusal('请选择客户')
      const orders = [...new Set(order_id)].map((id) => findOrder(call.shop, id))
      if (orders.some((order) => order.wholesaler_id !== customer.wholesaler_id)) throw new Refusal('只能关联该客户的订单')
      create(
        call,
        { kind: 'customer', id: customer.wholesaler_id },
        orders.map((order) => ({ doc: orderRef(order), created: order.created })),
        form,
      )
      return done('收款成功')
    },
  } satisfies Partial<Handlers<BillApi>>),

  ...withRight('fund_payment_orders', {
    paymentBillList(query, { shop }) {
      const rows = filter(shop, 'supplier', query, (bill, text) =>
        `${bill.bill_sn} ${partnerName(shop, bill.partner)}`.toLowerCase().includes(text.trim().toLowerCase()),
      )
      const { sums, settled } = sumsOf(rows, query.payment_method_id)
      return { ...page(rows, query, (bill) => paymentOf(shop, bill)), info: { ...sums, total_payment_money: settled } }
    },
    paymentBillInfo({ payment_bill_id }, { shop }) {
      const bill = find(shop, 'supplier', payment_bill_id)
      return { ...paymentOf(shop, bill), ...detailsOf(shop, bill) }
    },
    paymentBillOrder({ payment_bill_id, ...query }, { shop }) {
      return page(settlementsOf(shop, find(shop, 'supplier', payment_bill_id)), query, ({ doc, amount, discount }) => ({
        purchase_sn: docOf(shop, doc).sn,
        created: docOf(shop, doc).created,
        discount_money: discount,
        price: amount,
      }))
    },
    cancelPaymentBill({ payment_bill_id, cancel_remark }, call) {
      voidBill(call, find(call.shop, 'supplier', payment_bill_id), cancel_remark)
      return done('作废成功')
    },
  } satisfies Partial<Handlers<BillApi>>),
  ...withRight(['fund_payment_orders', 'fund_payment_purchase', 'procurement_list'], {
    createPaymentBill({ supplier_id, purchase_sn, ...form }, call) {
      if (!supplierName(call.shop, supplier_id)) throw new Refusal('请选择供应商')
      const purchases = call.shop.purchases.filter((row) => purchase_sn.includes(row.purchase_sn))
      if (purchases.length < new Set(purchase_sn).size) throw new Refusal('采购单不存在或已删除')
      if (purchases.some((row) => row.supplier_id !== Number(supplier_id))) throw new Refusal('只能关联该供应商的采购单')
      create(
        call,
        { kind: 'supplier', id: Number(supplier_id) },
        purchases.map((row) => ({ doc: purchaseRef(row), created: row.created })),
        form,
      )
      return done('付款成功')
    },
  } satisfies Partial<Handlers<BillApi>>),
}
