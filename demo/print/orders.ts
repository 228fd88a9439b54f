import { divide, multiply, roundMoney, sum } from '@/common/money'
import { AUXILIARY_UNIT } from '@/common/units'
import { valuesOf } from '@/features/fields/field'
import * as orderPrintApi from '@/features/order/print.api'
import type { PrintedOrder } from '@/features/order/print.api'
import { log } from '../ledger/documents'
import { stockDoc } from '../ledger/stock'
import { findOrder } from '../order/checks'
import { goodsAmountOf } from '../order/prices'
import { orderRef } from '../order/refs'
import type { StoredLine, StoredOrder } from '../order/tables'
import { codePicture } from '../pictures'
import { createRoutes, done, withRight, type Call, type Handlers, type ServerRoute } from '../handlers'
import { SALES } from '../session/rights'
import { sharedLinks } from '../share/links'
import { billOf } from '../shipping/bills'
import { findShipment, goodsLine, shipmentRecord } from '../shipping/records'
import type { StoredShipment } from '../shipping/tables'
import { lineRow } from '../stock/documents'
import type { Shop } from '../world'
import { checkCloudPrinters } from './printers'
import { printedAddress, asOrdered, customerHead, headOf, printLine } from './records'

/** Returns an order line for printing. `original_price` is the unit's normal price, before anybody changed it in the order. */
function orderedLine(shop: Shop, line: StoredLine) {
  const goods = goodsLine(shop, line)
  const unit = goods.unit_info?.find((other) => other.type_unit === line.type_unit) ?? goods.unit_info?.[0]
  return {
    ...printLine(shop, goods),
    original_price: unit?.price ?? line.price,
    ...asOrdered(shop, line),
    assist_unit_total: line.type_unit === AUXILIARY_UNIT ? line.total : undefined,
  }
}

export function printedOrder(call: Call, order: StoredOrder): PrintedOrder {
  const { lines, invoice: _, field_list, ...head } = order
  return {
    ...customerHead(call, order),
    ...headOf(call, `${call.shop.info.shop_name}销售单`, order.total_payed),
    ...head,
    ...valuesOf(field_list),
    field_list,
    is_can_return_order: -1,
    total_fee: goodsAmountOf(lines),
    item_count: sum(lines, (line) => line.total),
    alipay_qrcode: '',
    wechat_pay_qrcode: '',
    item_info: lines.map((line) => orderedLine(call.shop, line)),
  }
}

export function notePrinted(call: Call, order: StoredOrder): void {
  order.print_status = 2
  log(call, orderRef(order), '打印订单')
}

const soldOf = (order: StoredOrder, { former }: StoredShipment, { order_item_id }: Pick<StoredLine, 'order_item_id'>) =>
  (former ?? order.lines).find((line) => line.order_item_id === order_item_id)!

/** Returns the goods of a shipment with the prices that they were sold for. */
export function soldLines(shop: Shop, order: StoredOrder, shipment: StoredShipment) {
  const doc = stockDoc(shop, shipment.stock_id)!
  return shipmentRecord(shop, order, shipment).order_ship_list.map((line, at) => {
    const sold = soldOf(order, shipment, line)
    const { stock_batch_sn, production_time, maturity_time } = lineRow(shop, doc.warehouse_id, doc.lines[at])
    return {
      ...printLine(shop, { ...line, item_sku_id: Number(line.item_sku_id), total: line.unit_number }),
      ...asOrdered(shop, sold),
      order_price: line.price,
      total_fee: roundMoney(divide(multiply(sold.total_fee, line.unit_total), sold.unit_total)),
      stock_batch_sn,
      production_time,
      maturity_time,
    }
  })
}

const { mobileQrCode, wechatAppQrCode, ...others }: Handlers<typeof orderPrintApi> = {
  printInfo: ({ order_id }, call) => [order_id].flat().map((id) => printedOrder(call, findOrder(call.shop, id))),
  shipPrintInfo({ order_id, order_ship_id }, call) {
    const { shop } = call
    const order = findOrder(shop, order_id)
    const stored = findShipment(shop, order_ship_id)
    const shipment = shipmentRecord(shop, order, stored)
    const [way] = shipment.order_ship_logistics
    const customer = customerHead(call, order)
    const lines = soldLines(shop, order, stored)
    return {
      ...customer,
      ...headOf(
        call,
        '发货单',
        sum(lines, (line) => line.total_fee),
      ),
      ...valuesOf(order.field_list),
      ...way,
      order_sn: order.order_sn,
      stock_sn: shipment.stock_sn,
      ship_bill_sn: billOf(shop, order, soldOf(order, stored, stored.lines[0]))?.ship_bill_sn ?? '',
      created: shipment.stock_created,
      warehouse_name: shipment.warehouse_name,
      wholesaler_name: order.name,
      wholesaler_mobile: customer.mobile,
      salesman_name: order.manage_name,
      manage_name: order.manage_name,
      ship_style_name: order.ship_style_name,
      ship_money: order.ship_money,
      receiver_remark: order.receiver_remark,
      receiver_name: order.receiver_name,
      receiver_mobile: order.receiver_mobile,
      receiver_address: printedAddress(order),
      order_ship_list: lines,
    }
  },
  orderCloudPrint({ order_id, printer_id }, call) {
    checkCloudPrinters(call.shop, 'order', printer_id)
    notePrinted(call, findOrder(call.shop, order_id))
    return done('打印任务已发送')
  },
  addOrderPrintLog({ order_id }, call) {
    notePrinted(call, findOrder(call.shop, order_id))
    return done('操作成功')
  },
  mobileQrCode: (_, { shop }) => codePicture(`/web/?shop_id=${shop.info.shop_id}`),
  wechatAppQrCode: (_, { shop }) => codePicture(`/mini/?shop_id=${shop.info.shop_id}`),
  webImageShare: ({ order_id }, call) => codePicture(sharedLinks(call, { kind: 'order', id: findOrder(call.shop, order_id).order_id }).url),
  imageShare: ({ order_id }, call) => codePicture(sharedLinks(call, { kind: 'order', id: findOrder(call.shop, order_id).order_id }).mini),
}

export const orderPrintRoutes: ServerRoute[] = createRoutes(orderPrintApi, { mobileQrCode, wechatAppQrCode, ...withRight(SALES, others) })
