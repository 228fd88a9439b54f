import type { Action, StoredKind } from '@/features/document/kind'
import { confirmExceeded } from '@/features/document/lines/stockHints'
import { SHIPPING } from '@/features/session/rights'
import { confirm } from '@/kit/dialog'
import { navigateTo } from '@/kit/pages'
import type { Order } from './order'
import { batchDelete, financeCheck, orderBack, orderCheck, orderInvalid } from './order.api'
import { Progress, OrderStatus, orderStatusText, orderStatusTone } from './status'

const actions: Action<Order, 'copy'>[] = [
  {
    name: '退回',
    when: ({ status }) => status === OrderStatus.financeReview || status === OrderStatus.delivery,
    // Orders in an earlier status have no link to the page "出库/发货记录", so they don't get the hint.
    ask: ({ status, stock_status }) => ({
      message:
        status === OrderStatus.delivery && stock_status > Progress.none
          ? '确定退回该订单吗？\n已出库的商品不能再减少或删除，尚未发货的可先在“出库/发货记录”中作废'
          : '确定退回该订单吗？',
    }),
    send: async ({ order_id }) => ({ ...(await orderBack({ order_id })), msg: '操作成功' }),
  },
  {
    name: '作废',
    when: ({ status }) => status === OrderStatus.review || status === OrderStatus.completed,
    ask: '确定作废该订单吗?',
    check: async ({ stock_status, order_id }) => stock_status === Progress.none || confirmExceeded({ type: 5, document_id: order_id }),
    send: ({ order_id }) => orderInvalid({ order_id }),
  },
  { name: '再来一单', right: 'add_order', byPage: 'copy', when: ({ status }) => [-20, -10, 10, 50].includes(status) },
  {
    name: '审核',
    when: ({ status }) => status === OrderStatus.review,
    ask: '确认审核该订单？',
    send: ({ order_id }) => orderCheck({ order_id }),
    next: true,
  },
  {
    name: '财务审核',
    when: ({ status }) => status === OrderStatus.financeReview,
    ask: '确认同意财务审核？',
    send: ({ order_id }) => financeCheck({ order_id }),
    next: true,
  },
  {
    name: '出库',
    right: SHIPPING,
    when: ({ status, stock_status }) => status === OrderStatus.delivery && stock_status !== Progress.all,
    open: deliver,
    next: true,
  },
  {
    name: '发货',
    right: SHIPPING,
    when: ({ status, stock_status, ship_status }) =>
      status === OrderStatus.delivery && stock_status === Progress.all && ship_status !== Progress.all,
    open: deliver,
    next: true,
  },
  {
    name: '删除',
    when: ({ status }) => status === OrderStatus.cancelled || status === OrderStatus.void,
    ask: '确定删除该订单吗?',
    send: ({ order_id }) => batchDelete({ order_id: [order_id] }),
    closesPage: true,
  },
  {
    name: '退货',
    right: ['add_return_order', 'order_list'],
    when: ({ is_can_return_order }) => is_can_return_order === 1,
    open: ({ order_id, wholesaler_id, name }) => navigateTo('pages/chargeback/chargeback-add/index', { order_id, wholesaler_id, name }),
  },
]

export const storedOrder: StoredKind<Order, 'copy'> = {
  kind: 'order',
  name: '销售单',
  stored: { right: 'order_list', status: (order) => [orderStatusText(order), orderStatusTone(order)], actions },
}

/** Opens the page where goods leave the warehouse and are shipped. For a split order, it opens the list of shipping bills. */
async function deliver({ order_id, order_sn, return_status, mark_status }: Order): Promise<void> {
  if (return_status === 3 && !(await confirm('该订单有商品申请退货，是否确定发货?'))) return
  if (mark_status === -1) await navigateTo('pages/order/order-delivery/index', { id: order_id })
  else await navigateTo('pages/invoiceShip/invoice/index', { order_sn })
}
