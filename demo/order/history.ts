import type * as orderApi from '@/features/order/order.api'
import { writeRemark, remarksOf } from '../remarks'
import { attachVoucher, logsOf, vouchersOf } from '../ledger/documents'
import { done, Refusal, withRight, type Handlers } from '../handlers'
import { SALES } from '../session/rights'
import { findOrder } from './checks'
import { orderRef } from './refs'

type History = 'editLogList' | 'remarkList' | 'addRemark' | 'orderReceipt' | 'addReceipt' | 'receiptVoucher'

const {
  addRemark,
  addReceipt,
  ...reading
}: Pick<Handlers<typeof orderApi>, History> = {
  editLogList: ({ order_id }, { shop }) => logsOf(shop, orderRef(findOrder(shop, order_id))).reverse(),
  remarkList: ({ order_id }, { shop }) => remarksOf(shop, orderRef(findOrder(shop, order_id)), 'note'),
  addRemark({ order_id, content }, call) {
    writeRemark(call, orderRef(findOrder(call.shop, order_id)), 'note', String(content))
    return done('添加成功')
  },
  orderReceipt({ order_id }, { shop }) {
    const order = findOrder(shop, order_id)
    return vouchersOf(shop, orderRef(order)).map(({ created, image, content }) => ({
      created,
      image,
      remark: content,
      wholesaler_name: order.name,
    }))
  },
  addReceipt({ order_id, image, remark: content }, call) {
    if (!image.length && !content) throw new Refusal('请上传凭证')
    const order = findOrder(call.shop, order_id)
    attachVoucher(call, orderRef(order), content, image)
    order.pay_voucher_status = 1
    return done('上传成功')
  },
  receiptVoucher({ order_id }, { shop }) {
    const order = findOrder(shop, order_id)
    return remarksOf(shop, orderRef(order), 'receipt').map(({ created, image, content }, index) => ({
      created,
      image,
      remark: content,
      voucher_type: index % 2 ? 2 : 1,
      source: index % 2 ? 3 : 1,
      related_sn: order.order_sn,
    }))
  },
}

/** Routes for what was done to an order, and for the notes and photos that staff added. */
export const historyRoutes = { ...withRight(SALES, reading), ...withRight('order_list', { addRemark, addReceipt }) }
