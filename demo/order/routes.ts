import { compare, isZero, yuan } from '@/common/money'
import { pick } from '@/common/pick'
import * as orderApi from '@/features/order/order.api'
import type { OrderQuery } from '@/features/order/order.api'
import type { Order, OrderRow } from '@/features/order/order'
import * as splitApi from '@/features/split/order_split_settings.api'
import * as summaryApi from '@/features/order/order-putout-summary.api'
import { OrderStatus, Progress } from '@/features/order/status'
import { canReturn, returnedMoney, returnedTotal } from '../chargeback/returns'
import { customerById } from '../names'
import * as steps from './steps'
import { findCustomer } from '../customer/records'
import { startExport } from '../media/tasks'
import { by, filterRows, search, since, until } from '../filters'
import { isBelow } from '../trees'
import { createRoutes, done, page, Refusal, withRight, type Call, type Handlers, type ServerRoute } from '../handlers'
import { SALES } from '../session/rights'
import { sharedLinks } from '../share/links'
import { reassign } from '../shipping/bills'
import { addressRoutes, keepAddress } from './addresses'
import { checkedLines, creatorOf, findOrder, invoiceHeaderOf, readAmount, receiverOf, styleOf } from './checks'
import { historyRoutes } from './history'
import { offerRoutes } from './offers'
import { placingRoutes } from './placing'
import { priceEditedLine, readLines, shownLine, type SentOrderLine } from './prices'
import type { Shop } from '../world'
import { summaryRoutes } from './summary'
import type { StoredOrder } from './tables'

const { orderSplitInfo, editOrderReassign }: Handlers<typeof splitApi> = {
  orderSplitInfo: (_, { shop: { info, orderSettings } }) => ({
    order_split_status: info.order_split_status,
    order_merge_status: info.order_merge_status,
    order_split_type: info.order_split_type,
    custom_split_name: info.custom_split_name,
    custom_value_list: orderSettings.custom_value_list,
  }),
  editOrderReassign({ order_item_id, ...mark }, call) {
    const order = call.shop.orders.find((row) => row.lines.some((line) => line.order_item_id === order_item_id))
    if (!order) throw new Refusal('订单商品已变更，请刷新后重试')
    reassign(
      call,
      order,
      order.lines.find((line) => line.order_item_id === order_item_id)!,
      mark,
    )
    return done('改派成功')
  },
}

type OwnApi = Omit<typeof orderApi, keyof (typeof historyRoutes & typeof offerRoutes & typeof placingRoutes & typeof addressRoutes)>

const {
  orderList,
  orderInfo,
  orderItemShow,
  orderInvoiceInfo,
  orderInfoExcel,
  orderShare,
  orderSaleStock,
  fieldOrder,
  fieldOrderItemList,
  ...changes
}: Handlers<OwnApi> = {
  orderList(query, call) {
    return page(filterOrders(call, query), query, rowOf)
  },
  orderInfo: ({ order_id }, { shop }) => recordOf(shop, findOrder(shop, order_id)),
  orderItemShow: ({ order_id }, { shop }) =>
    findOrder(shop, order_id).lines.map((line) => ({ ...shownLine(shop, line), return_total: returnedTotal(shop, line) })),
  orderInvoiceInfo: ({ order_id }, { shop }) => findOrder(shop, order_id).invoice,

  orderCheck({ order_id }, call) {
    steps.review(call, findOrder(call.shop, order_id))
    return done('审核成功')
  },
  financeCheck({ order_id }, call) {
    steps.financeReview(call, findOrder(call.shop, order_id))
    return done('审核成功')
  },
  orderBack({ order_id }, call) {
    steps.sendBack(call, findOrder(call.shop, order_id))
    return done()
  },
  orderInvalid({ order_id }, call) {
    const order = findOrder(call.shop, order_id)
    const { paid_money } = order
    steps.voidOrder(call, order)
    return done(isZero(paid_money) ? '作废成功' : `作废成功，已收的${yuan(paid_money)}元转为客户的预存款`)
  },
  batchDelete({ order_id }, call) {
    steps.deleteOrders(
      call,
      [order_id].flat().map((id) => findOrder(call.shop, id)),
    )
    return done('删除成功')
  },
  orderEdit({ order_id, item_info }, call) {
    const order = findOrder(call.shop, order_id)
    const customer = findCustomer(call.shop, order.wholesaler_id)
    const sent = readLines(item_info)
    const heldAs = (line: SentOrderLine) => order.lines.find((row) => row.order_item_id === line.order_item_id)
    if (sent.some((line) => line.order_item_id && !heldAs(line))) throw new Refusal('订单商品已被修改，请返回刷新后重试')
    steps.editLines(call, order, checkedLines(sent.map((line) => priceEditedLine(call.shop, customer, line, heldAs(line)))))
    return done('修改成功')
  },

  editOrderAccountingDate({ order_id, accounting_date }, call) {
    if (!/^\d{4}-\d\d-\d\d$/.test(accounting_date)) throw new Refusal('请选择记账日期')
    return edit(call, order_id, { accounting_date }, `修改记账日期为${accounting_date}`)
  },
  editOrderManage({ order_id, create_manage_id }, call) {
    const creator = creatorOf(call.shop, create_manage_id)
    return edit(call, order_id, creator, `修改下单人为${creator.create_manage_name}`, OrderStatus.shipped)
  },
  editShipStyle({ order_id, ship_style }, call) {
    const style = styleOf(call.shop, ship_style)
    return edit(call, order_id, style, `修改配送方式为${style.ship_style_name}`)
  },
  editInvoiceInfo({ order_id, ...invoice }, call) {
    const order = findOrder(call.shop, order_id)
    return edit(call, order_id, { invoice: { ...order.invoice, ...invoiceHeaderOf(invoice) } }, '修改发票信息')
  },
  editOrderField: ({ order_id, field_list }, call) => edit(call, order_id, { field_list }, '修改自定义字段'),
  editReceiver({ order_id, sync_wholesaler_address, ...fields }, call) {
    const receiver = receiverOf(fields)
    if (!receiver.receiver_address) throw new Refusal('请填写详细地址')
    const answer = edit(call, order_id, receiver, '修改收货信息')
    if (sync_wholesaler_address === 1) keepAddress(call, findOrder(call.shop, order_id).wholesaler_id, receiver)
    return answer
  },
  editFreight({ order_id, ship_money }, call) {
    return edit(call, order_id, { ship_money: readAmount(ship_money, '运费') }, `修改运费为${Number(ship_money)}元`, OrderStatus.shipped)
  },
  editAmount({ order_id, discount_money }, call) {
    return edit(call, order_id, { discount_money: readAmount(discount_money, '优惠金额') }, `修改订单优惠为${Number(discount_money)}元`)
  },
  orderInfoExcel({ order_id }, call) {
    const orders = order_id.map((id) => findOrder(call.shop, id))
    const rows = orders.flatMap((order) =>
      order.lines.map((line) => [
        order.order_sn,
        order.name,
        line.item_title,
        line.sku_name,
        line.total,
        line.unit_name,
        line.price,
        line.total_fee,
      ]),
    )
    return startExport(call, orders.map((order) => order.order_sn).join('_'), [
      ['单号', '客户', '商品', '规格', '数量', '单位', '单价', '小计'],
      ...rows,
    ])
  },
  orderShare({ order_id, type, system_type }, call) {
    const { shop } = call
    const order = findOrder(shop, order_id)
    const { url, mini } = sharedLinks(call, { kind: 'order', id: order.order_id })
    return {
      title: `${shop.info.shop_name}的订单`,
      desc: type === 2 ? `您有一笔订单待支付：${order.order_sn}` : `订单${order.order_sn}`,
      url,
      image: `/v3/pictures/code/${encodeURIComponent(url)}.svg`,
      img_log: shop.info.shop_logo,
      mini_wechat_id: system_type === 2 ? 'gh_demo' : '',
      mini_wechat_url: system_type === 2 ? mini : '',
    }
  },

  orderSaleStock: (_, { shop }) => ({ order_process: shop.orderSettings.process }),
  fieldOrder: (_, { shop }) => shop.orderFields,
  fieldOrderItemList: (_, { shop }) => shop.orderItemFields,
}

export const orderRoutes: ServerRoute[] = [
  ...createRoutes(splitApi, { orderSplitInfo, ...withRight(['order_list', 'invoice_manage_list'], { editOrderReassign }) }),
  ...createRoutes(summaryApi, summaryRoutes),
  ...createRoutes(orderApi, {
    orderSaleStock,
    fieldOrder,
    fieldOrderItemList,
    ...withRight(SALES, { orderList, orderInfo, orderItemShow, orderInvoiceInfo, orderInfoExcel, orderShare }),
    ...withRight('order_list', changes),
    ...historyRoutes,
    ...offerRoutes,
    ...placingRoutes,
    ...addressRoutes,
  }),
]

const ROW = [
  'order_id',
  'order_sn',
  'order_serial_number',
  'wholesaler_id',
  'name',
  'total_payed',
  'unpaid_money',
  'count_item',
  'created',
  'status',
  'stock_status',
  'ship_status',
  'finance_status',
  'type',
  'order_type',
  'pay_voucher_status',
  'mark_status',
] as const

const rowOf = (order: StoredOrder): OrderRow => pick(ROW, order)

function recordOf(shop: Shop, order: StoredOrder): Order {
  return {
    ...order,
    return_money: returnedMoney(shop, order),
    is_can_return_order: canReturn(shop, order) ? 1 : -1,
    lines: undefined,
    invoice: undefined,
    reduction_from: undefined,
  } as Order
}

/**
 * Returns whether an order matches the state that a list asks for. 30 = waits for its goods to go out of stock, 35 = the goods
 * are out and wait to be shipped, others = its status.
 */
function isInState(order: StoredOrder, state: number): boolean {
  if (state === 30) return order.status === OrderStatus.delivery && order.stock_status !== Progress.all
  return state === 35 ? order.status === OrderStatus.delivery && order.stock_status === Progress.all : order.status === state
}

/** Returns the orders that a query asks for, newest first unless it asks for another sequence. */
export function filterOrders({ shop }: Call, query: OrderQuery): StoredOrder[] {
  const customerOfOrder = (order: StoredOrder) => customerById(shop, order.wholesaler_id)
  const inArea = (order: StoredOrder, id: unknown) =>
    isBelow(shop.businessAreas, 'business_area_id', id, customerOfOrder(order)?.business_area_id)
  const inRegion = (order: StoredOrder, code: unknown) =>
    !Number(code) || [order.receiver_province_id, order.receiver_city_id, order.receiver_district_id].includes(Number(code))
  const timeOf = (order: StoredOrder) => (Number(query.time_type) === 2 ? order.accounting_date : order.created)
  const found = filterRows(shop.orders, query, {
    key_word: search('name', 'order_sn'),
    status: (order, state) => !Number(state) || isInState(order, Number(state)),
    // 4 = orders that aren't fully paid
    finance_status: (order, state) =>
      !Number(state) ||
      (order.status > 0 && (Number(state) === 4 ? compare(order.unpaid_money, 0) > 0 : order.finance_status === Number(state))),
    time_type: () => true,
    start: since(timeOf),
    end: until(timeOf),
    time: () => true,
    department_id: (order, id) => {
      const manager = shop.staff.find((row) => row.manage_id === order.manage_id)
      return isBelow(shop.departments, 'department_id', id, manager?.department_id)
    },
    business_area_id: inArea,
    area_id: inArea,
    area_code: inRegion,
    pca: inRegion,
    wholesaler_id: by('wholesaler_id'),
    level_id: (order, id) => !Number(id) || customerOfOrder(order)?.level_id === Number(id),
    manage_id: by('manage_id'),
    create_manage_id: by('create_manage_id'),
    order_type: by('order_type'),
    return_order_status: (order, state) => !Number(state) || order.return_order_sn.length > 0 === (Number(state) === 1),
    type: by('type'),
    ship_mode: by('ship_mode'),
    ship_style: by('ship_style'),
    order_item: (order, text) => order.lines.some((line) => `${line.item_title} ${line.sku_sn}`.includes(text.trim())),
    orderby: () => true,
  })
  if (Number(query.orderby) !== 2) found.reverse()
  const direction = { 3: -1, 4: 1 }[Number(query.orderby)]
  return direction ? found.sort((a, b) => direction * compare(a.total_payed, b.total_payed)) : found
}

/** Changes an order that hasn't got beyond the status `last`. */
function edit(call: Call, id: number, change: Partial<StoredOrder>, remark: string, last: OrderStatus = OrderStatus.review) {
  const order = findOrder(call.shop, id)
  if (order.status < 0 || order.status > last) throw new Refusal('订单状态已变更，不能修改')
  steps.changeOrder(call, order, change, remark)
  return done('修改成功')
}
