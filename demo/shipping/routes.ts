import { money } from '@/common/money'
import { pick } from '@/common/pick'
import * as collectionApi from '@/features/shipping/collection.api'
import * as shippingApi from '@/features/shipping/shipping.api'
import type { BatchShipForm } from '@/features/shipping/shipping.api'
import { OrderStatus } from '@/features/order/status'
import { changeOrder } from '../order/steps'
import { findOrder } from '../order/checks'
import { isSplit, needOrderStatus } from '../order/refs'
import type { StoredOrder } from '../order/tables'
import { createRoutes, done, needRow, page, Refusal, withRight, type Call, type Handlers, type ServerRoute } from '../handlers'
import { SALES } from '../session/rights'
import { findBill, linesOf } from './bills'
import { findLogistics, findShipment, sentRows, shipmentRecord, waitingLines } from './records'
import {
  needRemainingRows,
  putOut,
  putOutChosen,
  receive,
  remainingRows,
  ship,
  shipmentsOf,
  voidShipment,
  type ShippingDetails,
} from './shipments'
import { pickups } from './pickups'
import { statistics } from './statistics'
import type { StoredShipment } from './tables'

/** Converts the form that ships many documents at once to what a single shipment takes. */
export const shippingDetailsOf = (
  { shop }: Call,
  { ship_type, shipper_id, express_sheet_id, is_subscribe, ...form }: BatchShipForm,
): ShippingDetails => {
  const shipper = shop.shippers.find((row) => row.shipper_id === Number(shipper_id))
  return {
    ...form,
    ship_type: Number(ship_type) as 1 | 2 | 3,
    express_sheet_id: Number(express_sheet_id),
    is_subscribe: Number(is_subscribe) as 0 | 1,
    shipper_id,
    deliver_name: shipper?.name,
    deliver_mobile: shipper?.mobile,
  }
}

/** The fields that a correction of a shipment may change: all but the receiver's address. */
const WRITTEN = ['company_sn', ...shippingApi.CORRECTED.filter((field) => !field.startsWith('receiver_'))] as const

/**
 * Ships the goods that are out of stock and wait. If the shop has no separate step for taking goods out, the rest goes out now,
 * including expired goods, because users can't choose batches there.
 */
export function shipAll(call: Call, order: StoredOrder, lines: StoredOrder['lines'], details: ShippingDetails): void {
  const ids = lines.map((line) => line.order_item_id)
  const waiting = shipmentsOf(call.shop, order).filter(
    (row) => !row.is_cancel && row.is_ship === -1 && row.lines.some((line) => ids.includes(line.order_item_id)),
  )
  const rest = call.shop.orderSettings.process.out_stock === 1 ? [] : remainingRows(call.shop, order, lines)
  ship(call, order, [...waiting, ...(rest.length ? putOut(call, order, rest, -1) : [])], details)
}

const {
  noStockList,
  shipList,
  getOrderShipLogistics,
  logisticsList,
  logisticsInfo,
  deliveryTaskInfo,
  shipperList,
  expressList,
  expressSheetList,
  ...changes
}: Handlers<Omit<typeof shippingApi, keyof (typeof pickups & typeof statistics)>> = {
  noStockList({ order_id, warehouse_id }, call) {
    const order = findOrder(call.shop, order_id)
    return waitingLines(call, order, order.lines, warehouse_id)
  },
  output({ order_id, warehouse_id, item_info }, call) {
    const order = findOrder(call.shop, order_id)
    if (isSplit(order)) throw new Refusal('订单已拆分，请在发货单中出库')
    putOutChosen(call, order, sentRows(call, order, item_info, warehouse_id))
    return done('出库成功')
  },
  shipList({ order_id }, { shop }) {
    const order = findOrder(shop, order_id)
    return shipmentsOf(shop, order)
      .map((row) => shipmentRecord(shop, order, row))
      .reverse()
  },
  deliverShip({ order_id, ship_bill_id, order_ship_id, ...form }, call) {
    const order = findOrder(call.shop, order_id)
    const details = { ...form, cod_money: String(form.cod_money ?? '') }
    if (order_ship_id) ship(call, order, [ownShipment(call, order, order_ship_id)], details)
    else shipAll(call, order, ship_bill_id ? linesOf(order, findBill(call.shop, ship_bill_id)) : order.lines, details)
    return done('发货成功')
  },
  orderComplete({ order_id, order_ship_id, image }, call) {
    const order = findOrder(call.shop, order_id)
    receive(call, order, [ownShipment(call, order, order_ship_id)], image)
    return done('收货成功')
  },
  invalidOrderShip({ order_ship_id }, call) {
    const shipment = findShipment(call.shop, order_ship_id)
    voidShipment(call, findOrder(call.shop, shipment.order_id), shipment)
    return done('作废成功')
  },
  getOrderShipLogistics: ({ order_ship_logistics_id }, { shop }) =>
    pick(shippingApi.CORRECTED, findLogistics(shop, order_ship_logistics_id)),
  editOrderShipLogistics({ order_ship_logistics_id, ...form }, { shop }) {
    const entry = findLogistics(shop, order_ship_logistics_id)
    const shipment = shop.shipments.find((row) => row.logistics.includes(entry))!
    if (shipment.ship_type !== 2 || entry.is_subscribe || shipment.is_complete === 1) throw new Refusal('发货信息不能修改')
    const changed = pick(WRITTEN, { ...entry, ...form })
    if (changed.is_subscribe && !changed.express_sn) throw new Refusal('请填写物流单号')
    Object.assign(entry, changed)
    return done('修改成功')
  },

  editOrderRemark({ order_id, receiver_remark }, call) {
    const order = findOrder(call.shop, order_id)
    needOrderStatus(order, OrderStatus.review)
    changeOrder(call, order, { receiver_remark: receiver_remark.slice(0, 200) }, '修改订单备注')
    return done('修改成功')
  },

  batchStock({ order_id, warehouse_id }, call) {
    for (const id of order_id) {
      const order = findOrder(call.shop, id)
      putOutChosen(call, order, needRemainingRows(call.shop, order, order.lines, warehouse_id))
    }
    return done('出库成功')
  },
  batchShip({ order_id, ...form }, call) {
    for (const id of order_id) {
      const order = findOrder(call.shop, id)
      shipAll(call, order, order.lines, shippingDetailsOf(call, form))
    }
    return done('发货成功')
  },
  orderCompletes({ order_ids }, call) {
    for (const id of order_ids) {
      const order = findOrder(call.shop, id)
      receive(call, order, shipmentsOf(call.shop, order))
    }
    return done('收货成功')
  },

  shipperList: (_, { shop }) => shop.shippers,
  expressList: (_, { shop }) => shop.carriers,
  expressSheetList: (query, { shop }) => page(shop.waybills, query).list,

  logisticsList({ order_sn }, { shop }) {
    const order = needRow(shop.orders, 'order_sn', order_sn, '订单不存在')
    const all = shipmentsOf(shop, order)
      .filter((row) => row.ship_type !== 3)
      .flatMap((row) => row.logistics)
    // Shipments that left together share their parcels.
    const parcels = all.filter((row, index) => !row.express_sn || all.findIndex((other) => other.express_sn === row.express_sn) === index)
    return {
      order_info: { order_sn },
      order_ship_list: parcels.map((row) => ({ ...row, created: row.ship_time })),
      delivery_task_list: shop.deliveryTasks.filter((row) => row.order_id === order.order_id),
    }
  },
  logisticsInfo({ stock_sn, express_sn }, { shop }) {
    const parcel = shop.shipments.flatMap((row) => row.logistics).find((row) => row.stock_sn === stock_sn && row.express_sn === express_sn)
    if (!parcel?.is_subscribe) throw new Refusal('暂无物流信息')
    const { express_name, receiver_province, receiver_city, receiver_district, receiver_address } = parcel
    return {
      logo: '',
      express_company: express_name,
      express_sn,
      receiver_province,
      receiver_city,
      receiver_district,
      receiver_address,
      traces: tracesOf(shop, parcel),
    }
  },
  deliveryTaskInfo: ({ delivery_task_id }, { shop }) => needRow(shop.deliveryTasks, 'delivery_task_id', delivery_task_id, '配送任务不存在'),
}

const collections: Handlers<typeof collectionApi> = {
  orderReturnCollection({ order_ship_id }, { shop }) {
    const { cod_money, returned, logistics, ship_type } = findShipment(shop, order_ship_id)
    const [first] = logistics
    return {
      info: { collection_money: money(cod_money), show_name: (ship_type === 3 ? first?.deliver_name : first?.express_name) ?? '' },
      list: returned,
    }
  },
}

export const shippingRoutes: ServerRoute[] = [
  ...createRoutes(shippingApi, {
    shipperList,
    expressList,
    expressSheetList,
    ...withRight(SALES, { noStockList, shipList, getOrderShipLogistics, logisticsList, logisticsInfo, deliveryTaskInfo }),
    ...withRight(['order_list', 'invoice_manage_list'], changes),
    ...pickups,
    ...statistics,
  }),
  ...createRoutes(collectionApi, withRight(SALES, collections)),
]

function ownShipment({ shop }: Call, order: StoredOrder, id: number): StoredShipment {
  const shipment = findShipment(shop, id)
  if (shipment.order_id !== order.order_id) throw new Refusal('出库单不属于该订单')
  return shipment
}

/** Where a parcel has been since it was handed over, the newest first. */
function tracesOf({ info }: Call['shop'], { ship_time, receiver_city, receiver_district }: StoredShipment['logistics'][number]) {
  const at = (hours: number) => new Date(Date.parse(`${ship_time.replace(' ', 'T')}Z`) + hours * 3_600_000)
  const steps = [
    [0, '已揽收', `${info.shop_name}的包裹已由快递员揽收`],
    [5, '运输中', '包裹已到达长沙转运中心'],
    [16, '运输中', `包裹已到达${receiver_city}集散点，准备派送`],
    [20, '派送中', `快递员正在${receiver_district}派送，请保持电话畅通`],
    [22, '已签收', '包裹已签收，感谢使用'],
  ] as const
  const now = Date.now() - new Date().getTimezoneOffset() * 60_000
  return steps
    .filter(([hours], index) => !index || at(hours).getTime() < now)
    .map(([hours, Remark, AcceptStation]) => ({
      Remark,
      AcceptStation,
      AcceptTime: at(hours).toISOString().slice(0, 19).replace('T', ' '),
    }))
    .reverse()
}
