import { isZero } from '@/common/money'
import * as receiptApi from '@/features/order/receipt.api'
import * as books from '../books'
import { Answer, Refusal, serve, type Route } from '../serve'
import { findOrder } from './checks'

export const receiptRoutes: Route[] = serve(receiptApi, {
  batchOrderAddReceipt({ order_id, payment_method_id, account_id }, call) {
    for (const id of order_id) {
      const order = findOrder(call.shop, id)
      const refuse = (msg: string) => new Refusal('收款失败', 500, { error_msg: [{ order_sn: order.order_sn, msg }] })
      if (Number(payment_method_id) > 2 && !account_id) throw refuse('请选择收款账户')
      if (order.status < 0 || isZero(order.unpaid_money)) throw refuse('该订单没有待收金额')
      try {
        books.receive(call, order, order.unpaid_money, Number(payment_method_id))
      } catch (error) {
        throw error instanceof Refusal ? refuse(String(error.msg)) : error
      }
    }
    return new Answer(null, { msg: '收款成功' })
  },
})
