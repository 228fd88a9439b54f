import { money, sum } from '@/common/money'
import * as billApi from '@/features/shipping/invoiceShip.api'
import type { PrintedBill, ShipBill, ShipBillLine } from '@/features/shipping/invoiceShip.api'
import { Progress, OrderStatus } from '@/features/order/status'
import { customerOf } from '../customer/records'
import { log, logsOf, type Ref } from '../ledger/documents'
import { customerById } from '../names'
import { findOrder, receiverOf } from '../order/checks'
import type { StoredLine, StoredOrder } from '../order/tables'
import { checkCloudPrinters } from '../print/printers'
import { printedAddress, customerHead, headOf, printLine } from '../print/records'
import { by, filterRows, search, since, until } from '../filters'
import { isBelow, withBelow } from '../trees'
import { createRoutes, done, page, Refusal, withRight, type Call, type ServerRoute } from '../handlers'
import type { Shop } from '../world'
import { findBill, linesOf, markStatusOf, updateMarkStatus } from './bills'
import { billItemId, movedLine, sentRows, shipmentRecord, waitingLines } from './records'
import { shipAll, shippingDetailsOf } from './routes'
import { needRemainingRows, putOutChosen, receive, shipmentsOf, shipStatus, stockStatus } from './shipments'
import type { StoredShipBill as StoredBill } from './tables'

const billRef = ({ ship_bill_id: id }: Pick<StoredBill, 'ship_bill_id'>): Ref => ({ kind: 'shipBill', id })
const orderOf = (shop: Shop, bill: StoredBill) => findOrder(shop, bill.order_id)

/** Returns the shipments that contain goods of a shipping bill. */
function shipmentsFor(shop: Shop, bill: StoredBill) {
  const order = orderOf(shop, bill)
  const ids = linesOf(order, bill).map((line) => line.order_item_id)
  return shipmentsOf(shop, order).filter((row) => row.lines.some((part) => ids.includes(part.order_item_id)))
}

function record(call: Call, bill: StoredBill): ShipBill {
  const { shop } = call
  const order = orderOf(shop, bill)
  const lines = linesOf(order, bill)
  const activeShipments = shipmentsFor(shop, bill).filter((row) => !row.is_cancel)
  const [stock_status, ship_status] = [stockStatus(lines), shipStatus(lines)]
  const isReceived = ship_status === Progress.all && activeShipments.every((row) => row.is_complete === 1)
  const customer = customerById(shop, order.wholesaler_id)!
  const supplier = bill.split_type === 2 && shop.suppliers.find((row) => row.supplier_id === bill.split_value)
  return {
    ...bill,
    ...receiverOf(order),
    order_sn: order.order_sn,
    wholesaler_name: order.name,
    created: order.created,
    status:
      order.status < OrderStatus.delivery
        ? order.status
        : isReceived
          ? OrderStatus.completed
          : ship_status === Progress.all
            ? OrderStatus.shipped
            : OrderStatus.delivery,
    stock_status,
    ship_status,
    mark_status: markStatusOf(order, bill),
    is_complete: isReceived ? 1 : -1,
    finance_status: order.finance_status,
    pay_status: customerOf(customer, call).pay_status,
    return_status: order.return_status === 3 ? 1 : 0,
    joint_status: supplier && supplier.joint_status === 1 ? 1 : -1,
    manage_name: order.manage_name,
    salesman_name: order.manage_name,
    receiver_remark: order.receiver_remark,
    unpaid_money: order.unpaid_money,
  }
}

const billLine = (shop: Shop, line: StoredLine): ShipBillLine => ({ ...movedLine(shop, line), ship_bill_item_id: billItemId(line) })

function printed(call: Call, id: unknown): PrintedBill {
  const bill = findBill(call.shop, id)
  const order = orderOf(call.shop, bill)
  const lines = linesOf(order, bill)
  const total_fee = sum(lines, (line) => line.total_fee)
  const none = money(0)
  const customer = customerHead(call, order)
  return {
    ...customer,
    ...headOf(call, '发货单', total_fee),
    ...record(call, bill),
    receiver_address: printedAddress(order),
    salesman_mobile: customer.manage_mobile,
    ship_style_name: order.ship_style_name,
    create_manage_name: order.create_manage_name,
    total_fee,
    total_payed: total_fee,
    ship_money: none,
    discount_money: none,
    integral_money: none,
    coupon_money: none,
    item_info: lines.map((line) => ({ ...printLine(call.shop, billLine(call.shop, line)), order_price: line.price })),
  }
}

/** Runs an action for a shipping bill, and adds it to the bill's log. */
const act = (call: Call, id: unknown, what: string, run: (order: StoredOrder, lines: StoredLine[], bill: StoredBill) => unknown) => {
  const bill = findBill(call.shop, id)
  const order = orderOf(call.shop, bill)
  run(order, linesOf(order, bill), bill)
  log(call, billRef(bill), what)
  return done(`${what}成功`)
}

export const shipBillRoutes: ServerRoute[] = createRoutes(
  billApi,
  // The right to orders is enough, because split orders are shipped by their bills.
  withRight(['order_list', 'invoice_manage_list'], {
    shipBillList({ time: _time, order_type: _kind, area_id: _area, ...query }, call) {
      const { shop } = call
      // Bills aren't listed before their order has been reviewed, because they can't be shipped yet.
      const rows = shop.shipBills.map((bill) => record(call, bill)).filter((row) => row.status >= OrderStatus.delivery || row.status < 0)
      const customerFor = (row: ShipBill) => customerById(shop, orderOf(shop, row).wholesaler_id)
      const found = filterRows(rows.reverse(), query, {
        key_word: search('wholesaler_name', 'ship_bill_sn', 'order_sn', 'receiver_name', 'receiver_mobile'),
        start: since('created'),
        end: until('created'),
        ship_status: by('ship_status'),
        stock_status: by('stock_status'),
        finance_status: by('finance_status'),
        mark_status: by('mark_status'),
        split_type: by('split_type'),
        split_value: by('split_value'),
        manage_id: (row, id) => !Number(id) || orderOf(shop, row).manage_id === Number(id),
        department_id: (row, ids) =>
          withBelow(shop.departments, 'department_id', [ids].flat().map(Number)).includes(
            shop.staff.find((staff) => staff.manage_id === orderOf(shop, row).manage_id)?.department_id ?? 0,
          ),
        business_area_id: (row, id) => isBelow(shop.businessAreas, 'business_area_id', id, customerFor(row)?.business_area_id),
      })
      return page(found, query)
    },
    shipBillDelete({ ship_bill_id }, call) {
      const { shop } = call
      const bills = ship_bill_id.map((id) => findBill(shop, id))
      if (bills.some((bill) => markStatusOf(orderOf(shop, bill), bill) !== -1)) throw new Refusal('只能删除已作废的发货单')
      shop.shipBills = shop.shipBills.filter((bill) => !bills.includes(bill))
      return done('删除成功')
    },
    shipBillInfo: ({ ship_bill_id }, call) => record(call, findBill(call.shop, ship_bill_id)),
    shipItemList({ ship_bill_id }, { shop }) {
      const bill = findBill(shop, ship_bill_id)
      return linesOf(orderOf(shop, bill), bill).map((line) => billLine(shop, line))
    },
    billNoStockList({ ship_bill_id, warehouse_id }, call) {
      const bill = findBill(call.shop, ship_bill_id)
      const order = orderOf(call.shop, bill)
      return waitingLines(call, order, linesOf(order, bill), warehouse_id)
    },
    billStockList({ ship_bill_id }, { shop }) {
      const bill = findBill(shop, ship_bill_id)
      return shipmentsFor(shop, bill)
        .map((row) => shipmentRecord(shop, orderOf(shop, bill), row))
        .reverse()
    },
    stockOperation: ({ ship_bill_id, warehouse_id, item_info }, call) =>
      act(call, ship_bill_id, '出库', (order, lines) => {
        const rows = sentRows(call, order, item_info, warehouse_id)
        if (rows.some((row) => !lines.some((line) => line.order_item_id === row.order_item_id))) throw new Refusal('商品不属于该发货单')
        putOutChosen(call, order, rows)
      }),
    setMarkStatus({ ship_bill_item_id, status }, call) {
      const order = call.shop.orders.find((row) => row.lines.some((line) => billItemId(line) === ship_bill_item_id))
      const line = order?.lines.find((row) => billItemId(row) === ship_bill_item_id)
      if (!order || !line) throw new Refusal('商品已变更，请刷新后重试')
      if (line.is_out) throw new Refusal('商品已出库')
      line.mark_status = status === 1 ? 2 : 1
      updateMarkStatus(order)
      log(call, { kind: 'order', id: order.order_id }, `${line.item_title}${status === 1 ? '标记缺货' : '取消缺货标记'}`)
      return done(status === 1 ? '标记成功' : '取消成功')
    },
    reassignList: ({ ship_bill_id }, { shop }) =>
      shop.reassigned.filter((row) => row.ship_bill_id === Number(ship_bill_id)).map(({ line }) => billLine(shop, line)),
    shipBillActionLog({ ship_bill_id }, { shop }) {
      const bill = findBill(shop, ship_bill_id)
      const order = orderOf(shop, bill)
      return [
        { true_name: order.create_manage_name, created: bill.created, remark: '订单拆分，生成发货单' },
        ...logsOf(shop, billRef(bill)),
      ]
        .map(({ true_name, created, remark }) => ({ true_name, created, remark }))
        .reverse()
    },
    getShipBillPrintLog: ({ ship_bill_id }, { shop }) => shop.billPrints.filter((row) => row.ship_bill_id === Number(ship_bill_id)),

    shipBillBatchComplete: ({ ship_bill_id }, call) =>
      act(call, ship_bill_id, '收货', (order, _lines, bill) => receive(call, order, shipmentsFor(call.shop, bill))),
    shipBillBatchStock({ ship_bill_ids, warehouse_id }, call) {
      for (const id of ship_bill_ids)
        act(call, id, '出库', (order, lines) => putOutChosen(call, order, needRemainingRows(call.shop, order, lines, warehouse_id)))
      return done('出库成功')
    },
    shipBillBatchShip: ({ ship_bill_id, ...form }, call) =>
      act(call, ship_bill_id, '发货', (order, lines) => shipAll(call, order, lines, shippingDetailsOf(call, form))),
    shipBillCloudPrint({ ship_bill_id, printer_id }, call) {
      checkCloudPrinters(call.shop, 'shipBill', printer_id)
      notePrint(call, ship_bill_id, 1)
      return done('打印任务已发送')
    },
    batchPrintInfo: ({ ship_bill_id }, call) => [ship_bill_id].flat().map((id) => printed(call, id)),
    getPrintInfo: ({ ship_bill_id }, call) => printed(call, ship_bill_id),
    shipBillAddPrintLog({ ship_bill_id, type }, call) {
      notePrint(call, findBill(call.shop, ship_bill_id).ship_bill_id, type)
      return done('操作成功')
    },
  }),
)

export const notePrint = ({ shop, staff, now }: Call, ship_bill_id: number, type: 1 | 2) =>
  void shop.billPrints.unshift({ ship_bill_id, manage_id: staff.manage_id, manage_name: staff.true_name, created: now, bill_type: 2, type })
