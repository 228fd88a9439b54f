import { isZero, quantity, sum, type Quantity } from '@/common/money'
import type * as orderApi from '@/features/retail/retailOrder.api'
import {
  RetailOrderStatus,
  RetailShipType,
  type DeliveryLog,
  type RetailLine,
  type RetailOrder,
  type RetailOrderRow,
  type ShipLine,
} from '@/features/retail/retailOrder.api'
import { goodsOf, matchesText } from '../goods/records'
import { warehouseName } from '../names'
import { shownLine } from '../order/prices'
import { by, exactly, filterRows, search, since, until } from '../filters'
import { needRow, page, withRight, type Handlers } from '../handlers'
import { localTime, type Shop } from '../world'
import { PROVIDERS } from './seedStores'
import { findStore } from './stores'
import type { StoredRetailLine, StoredRetailOrder } from './tables'

const find = ({ retailOrders }: Shop, id: unknown): StoredRetailOrder => needRow(retailOrders, 'retail_order_id', id, '订单不存在')

export const sells = (shop: Shop, lines: StoredRetailLine[], text: string) =>
  lines.some((line) => matchesText(goodsOf(shop, line.item_sku_id)!, String(text)))
export const after = ({ created }: { created: string }, minutes: number) =>
  localTime(new Date(new Date(created).getTime() + minutes * 60_000))
const returnsOf = ({ retailReturns }: Shop, { retail_order_id }: StoredRetailOrder) =>
  retailReturns.filter((row) => row.retail_order_id === retail_order_id)

function rowOf(shop: Shop, order: StoredRetailOrder): RetailOrderRow {
  const {
    retail_order_id,
    order_sn,
    created,
    name,
    mobile,
    status,
    stock_status,
    cancel_status,
    is_abnormal,
    retail_ship_type,
    total_fee,
    lines,
  } = order
  const { retail_store_name } = findStore(shop, order.retail_store_id)
  return {
    retail_order_id,
    order_sn,
    created,
    name,
    mobile,
    retail_store_name,
    status,
    stock_status,
    cancel_status,
    is_abnormal,
    retail_ship_type,
    total_fee,
    item_count: lines.length,
  }
}

function recordOf(shop: Shop, order: StoredRetailOrder): RetailOrder {
  const { lines: _lines, ...head } = order
  const store = findStore(shop, order.retail_store_id)
  const returns = returnsOf(shop, order)
  const return_order = returns.map(({ return_order_sn, retail_return_order_id }) => ({ return_order_sn, retail_return_order_id }))
  const numbers = return_order.map((row) => row.return_order_sn)
  return {
    ...head,
    ...rowOf(shop, order),
    store_province_name: store.province_name,
    store_city_name: store.city_name,
    store_district_name: store.district_name,
    store_detail_address: store.detail_address,
    return_order_sn: numbers.length > 1 ? numbers : (numbers[0] ?? ''),
    return_order,
    return_money: sum(returns, (row) => row.refunded),
  }
}

/** Returns a line as it is sent: ids and amounts as they were stored, the rest from the catalogue. */
export const retailLine = <T extends StoredRetailLine>(shop: Shop, { cost: _cost, ...line }: T) =>
  shownLine(shop, line as never) as unknown as RetailLine & Omit<T, 'cost'>

const lineOf =
  (shop: Shop, order: StoredRetailOrder) =>
  (line: StoredRetailLine): RetailLine => {
    const back = returnsOf(shop, order)
      .filter((row) => row.status > 0)
      .flatMap((row) => row.lines)
      .filter((row) => row.retail_order_item_id === line.retail_order_item_id)
    return { ...retailLine(shop, line), return_total: sum(back, (row) => row.total) }
  }

/**
 * Returns a line of a shipment. The app's names are misleading: `ship_total` is what still waits in the store, `stock_total` what
 * has been shipped.
 */
const shipLineOf =
  (shop: Shop, order: StoredRetailOrder) =>
  (line: StoredRetailLine): ShipLine => {
    const none: Quantity = quantity(0)
    const { total, unit_total } = line
    const goods = goodsOf(shop, line.item_sku_id)!
    const isFresh = goods.item_type2 === '冷藏' && order.stocked
    return {
      ...retailLine(shop, line),
      retail_order_ship_list_id: line.retail_order_item_id,
      unit_number: total,
      ...(order.shipped
        ? { ship_total: none, ship_unit_total: none, stock_total: total, stock_unit_total: unit_total }
        : { ship_total: unit_total, ship_unit_total: total, stock_total: none, stock_unit_total: none }),
      ...(isFresh && {
        shelf_life: goods.shelf_life,
        stock_batch_sn: `PC${order.stocked.slice(2, 10).replaceAll('-', '')}`,
        production_time: after(order, -2880).slice(0, 10),
        maturity_time: after(order, (goods.shelf_life! - 2) * 1440).slice(0, 10),
      }),
    }
  }

/** Returns the delivery log of an order, newest first. */
function stepsOf({ status, retail_ship_type, retail_ship_status: way, courier_name, ...order }: StoredRetailOrder): DeliveryLog[] {
  const steps: [number, boolean, string, Partial<DeliveryLog>?][] = [
    [0, true, '买家已下单，等待门店确认'],
    [6, status >= RetailOrderStatus.stockOut, '门店已确认订单'],
    [7, retail_ship_type === RetailShipType.courier && way >= 1, '正在为您呼叫骑手'],
    [9, way === -1, '呼叫骑手失败', { desc: '附近运力紧张，请稍后重新呼叫' }],
    [
      12,
      way >= 2,
      retail_ship_type === RetailShipType.courier ? '骑手已接单' : '配送员已接单',
      { desc: `${courier_name}正在赶往门店`, btn: { text: '联系骑手' } },
    ],
    [22, way >= 3, '已到店取货'],
    [40, status >= RetailOrderStatus.underWay, retail_ship_type === RetailShipType.pickUp ? '商品已备好，等待提货' : '商品正在配送中'],
    [75, status === RetailOrderStatus.completed, retail_ship_type === RetailShipType.pickUp ? '买家已提货' : '买家已签收'],
    [15, status < 0, '订单已取消'],
  ]
  return steps.flatMap(([minutes, is, content, more]) => (is ? [{ content, created: after(order, minutes), ...more }] : [])).reverse()
}

export const retailOrderHandlers = withRight<Handlers<typeof orderApi>>('storeOrder', {
  retailOrderList(query, call) {
    const { shop } = call
    const found = filterRows(shop.retailOrders, query, {
      search: search('order_sn', 'name', 'mobile', 'receiver_name', 'receiver_mobile', 'consignee_name', 'consignee_mobile'),
      start: since('created'),
      end: until('created'),
      retail_store_id: by('retail_store_id'),
      status: by('status'),
      finance_status: by('finance_status'),
      print_status: by('print_status'),
      return_order_status: (row, state) => !Number(state) || returnsOf(shop, row).length > 0 === (Number(state) === 1),
      retail_ship_type: by('retail_ship_type'),
      retail_ship_status: (row, state) => row.retail_ship_type !== RetailShipType.pickUp && exactly('retail_ship_status')(row, state),
      item_search: (row, text) => sells(shop, row.lines, text),
    })
    return page(found.reverse(), query, (row) => rowOf(shop, row))
  },
  retailOrderShow: ({ retail_order_id }, { shop }) => recordOf(shop, find(shop, retail_order_id)),
  retailOrderItems({ retail_order_id }, { shop }) {
    const order = find(shop, retail_order_id)
    return order.lines.map(lineOf(shop, order))
  },
  retailOrderInvoice({ retail_order_id }, { shop }) {
    const order = find(shop, retail_order_id)
    return order.is_invoice ? { finances_name: order.name || '个人' } : null
  },
  deliveryInfo({ retail_order_id }, { shop }) {
    const order = find(shop, retail_order_id)
    const { courier_name, courier_mobile, intra_code } = order
    const costs = shop.freight.filter((row) => row.retail_order_id === order.retail_order_id)
    return {
      order_info: { ...order, lines: undefined, ship_manage_name: courier_name, ship_manage_mobile: courier_mobile } as never,
      delivery_logs: order.retail_ship_type === RetailShipType.pickUp ? [] : stepsOf(order),
      ...(intra_code && {
        call_log: {
          intra_name: PROVIDERS[intra_code].intraName,
          total_amount: sum(costs, (row) => row.change_amount),
          courier_name,
          courier_mobile,
        },
      }),
    }
  },
  retailShipList({ retail_order_id }, { shop }) {
    const order = find(shop, retail_order_id)
    if (!order.stocked) return []
    const { warehouse_id, contact_person } = findStore(shop, order.retail_store_id)
    return [
      {
        retail_order_ship_id: order.retail_order_id,
        stock_sn: order.order_sn.replace('LS', 'LC'),
        warehouse_name: warehouseName(shop, warehouse_id),
        stock_created: order.stocked,
        stock_name: contact_person,
        ship_time: order.shipped,
        order_ship_list: order.lines.map(shipLineOf(shop, order)),
      },
    ]
  },
  retailNoStockList({ retail_order_id }, { shop }) {
    const order = find(shop, retail_order_id)
    return order.stocked || order.status < 0 ? [] : order.lines.map(shipLineOf(shop, order))
  },
  getDeliveryRouteMap({ retail_order_id }, { shop }) {
    const { retail_ship_status } = find(shop, retail_order_id)
    return retail_ship_status >= 2 ? { map_url: `/v3/route/${retail_order_id}` } : null
  },

  retailCollectHistory({ retail_order_id }, { shop }) {
    const order = find(shop, retail_order_id)
    const part = { status: 1, payment_method_name: '微信支付', account_account_name: '', manage_name: '' }
    const refunds = returnsOf(shop, order).filter((row) => !isZero(row.refunded))
    return [
      ...refunds.map((row) => ({
        ...part,
        paid_price: row.refunded,
        log_type: 2,
        created: after(row, 1500),
        receipt_order_sn: row.return_order_sn,
      })),
      ...(isZero(order.paid_money)
        ? []
        : [
            {
              ...part,
              paid_price: order.paid_money,
              log_type: 1,
              created: after(order, 1),
              receipt_order_sn: order.order_sn.replace('LS', 'SK'),
            },
          ]),
    ]
  },
  retailEditLogList({ retail_order_id }, { shop }) {
    const order = find(shop, retail_order_id)
    const { contact_person } = findStore(shop, order.retail_store_id)
    return stepsOf(order).map(({ created, content }, index, { length }) => ({
      created,
      true_name: index === length - 1 ? order.name || order.mobile : contact_person,
      remark: content,
    }))
  },
  retailOrderReceipt({ retail_order_id }, { shop }) {
    const order = find(shop, retail_order_id)
    if (isZero(order.paid_money) || order.lines.length % 2) return []
    return [
      {
        created: after(order, 2),
        wholesaler_name: order.name || order.mobile,
        image: ['/v3/pictures/text/00a870/已付.svg'],
        remark: '付款截图',
      },
    ]
  },
  retailReceiptVoucher({ retail_order_id }, { shop }) {
    const order = find(shop, retail_order_id)
    if (order.status !== RetailOrderStatus.completed || order.retail_ship_type === RetailShipType.pickUp) return []
    return [
      {
        voucher_type: 2,
        source: 3,
        created: after(order, 75),
        related_sn: order.order_sn,
        image: ['/v3/pictures/text/3a7afe/送达.svg'],
        remark: '已放门口',
      },
    ]
  },
})
