import { isZero, type Money } from '@/common/money'
import * as receiptApi from '@/features/order/receipt.api'
import { builtInMethods } from '@/features/finance/methods'
import { returnRef, returnsOf } from '../chargeback/returns'
import { pay, paymentsOf, type PaymentPart } from '../ledger/money'
import { accountName } from '../names'
import { codePicture } from '../pictures'
import { createRoutes, done, needRow, Refusal, withRight, type Call, type Handlers, type ServerRoute } from '../handlers'
import { SALES } from '../session/rights'
import type { Shop } from '../world'
import { findOrder, readAmount } from './checks'
import { customerRef, orderRef } from './refs'
import type { StoredOrder } from './tables'

const { addcollect, batchOrderAddReceipt, ...reading }: Handlers<typeof receiptApi> = {
  collectHistory({ order_id }, { shop }) {
    const order = findOrder(shop, order_id)
    const payments = [orderRef(order), ...returnsOf(shop, order).map(returnRef)]
      .flatMap((doc) => paymentsOf(shop, doc))
      .sort((a, b) => b.bill.date.localeCompare(a.bill.date))
    return payments.map(({ amount, bill, cause, payment_method_id, account_id }) => ({
      paid_price: amount,
      log_type: bill.way === 'in' ? 1 : 2,
      status: bill.status,
      created: bill.date,
      payment_method_name:
        cause === 'discount' ? '现金折扣' : (builtInMethods.find((row) => row.payment_method_id === payment_method_id)?.name ?? ''),
      account_account_name: accountName(shop, account_id),
      receipt_order_sn: bill.bill_sn,
      manage_name: bill.true_name,
    }))
  },
  async wechatPayQrcode({ order_id }, { shop }) {
    const order = openOrder(findOrder(shop, order_id))
    return { url: await codePicture(`weixin://wxpay/bizpayurl?pr=${order.order_sn}`) }
  },

  addcollect({ order_sn, payment_method_id, account_id, ...form }, call) {
    const order = needRow(call.shop.orders, 'order_sn', order_sn, '订单不存在')
    collect(
      call,
      order,
      [
        { payment_method_id: 1, money: readAmount(form.advance_money, '预存款金额') },
        { payment_method_id: 2, money: readAmount(form.cash_back_money, '返利金额') },
        offlinePart(call.shop, payment_method_id, account_id, readAmount(form.offline_money, '支付金额')),
      ],
      { discount: readAmount(form.discount_money, '折扣金额'), date: form.receipts_date, remark: form.examine_remark, image: form.image },
    )
    return done('收款成功')
  },

  batchOrderAddReceipt({ order_id, payment_method_id, account_id, receipts_date }, call) {
    for (const order of order_id.map((id) => findOrder(call.shop, id))) {
      try {
        collect(call, order, [offlinePart(call.shop, payment_method_id, account_id, order.unpaid_money)], {
          date: receipts_date || undefined,
        })
      } catch (error) {
        if (!(error instanceof Refusal)) throw error
        throw new Refusal('收款失败', 500, { error_msg: [{ order_sn: order.order_sn, msg: error.msg }] })
      }
    }
    return done('收款成功')
  },

  orderInvoice({ order_id }, { shop }) {
    const order = findOrder(shop, order_id)
    if (order.invoice_status === -1) return []
    const { finances_name = order.name, finances_code = '' } = order.invoice
    return [
      {
        finances_name,
        finances_code,
        invoice_type: order.invoice_type,
        invoice_date: order.complated.slice(0, 10),
        invoice_money: order.total_payed,
        invoice_content: '商品明细',
        invoice_code: String(24_430_000_000 + order.order_id),
        remark: order.order_sn,
        images: ['/v3/pictures/text/0052ff/发票.svg'],
      },
    ]
  },
}

export const receiptRoutes: ServerRoute[] = createRoutes(receiptApi, {
  ...withRight(SALES, reading),
  ...withRight('order_list', { addcollect, batchOrderAddReceipt }),
})

function openOrder(order: StoredOrder): StoredOrder {
  if (order.status < 0 || isZero(order.unpaid_money)) throw new Refusal('该订单没有待收金额')
  return order
}

function collect(call: Call, order: StoredOrder, parts: PaymentPart[], more: Omit<Parameters<typeof pay>[3], 'parts'>): void {
  pay(call, customerRef(order), [orderRef(openOrder(order))], { parts, ...more })
}

export function offlinePart({ paymentMethods, accounts }: Shop, method: unknown, account: unknown, amount: Money): PaymentPart {
  const payment_method_id = Number(method)
  if (isZero(amount) || payment_method_id === 1 || payment_method_id === 2) return { payment_method_id, money: amount }
  needRow(paymentMethods, 'payment_method_id', payment_method_id, '请选择支付方式')
  const own = accounts.filter((row) => row.payment_method_id === payment_method_id && row.status === 1)
  const found = own.find((row) => row.account_id === Number(account))
  if (own.length && !found) throw new Refusal('请选择收款账户')
  return { payment_method_id, ...(found && { account_id: found.account_id }), money: amount }
}
