import { compare, isZero, money, multiply, sum } from '@/common/money'
import { pricedQuantity } from '@/common/units'
import { creditState, periodState } from '@/features/customer/customer'
import type * as orderApi from '@/features/order/order.api'
import type { NewOrder } from '@/features/order/order.api'
import type { Order, PickupPoint, Receiver } from '@/features/order/order'
import { ShipMode, OrderStatus, Progress } from '@/features/order/status'
import type { Carry } from '@/features/place/place'
import * as steps from './steps'
import { customerOf, findCustomer } from '../customer/records'
import { goodsOf } from '../goods/records'
import { isHidden } from '../price/shields'
import { Answer, Refusal, withRight, type Call, type Handlers } from '../handlers'
import { SALES } from '../session/rights'
import type { Shop } from '../world'
import { keepAddress } from './addresses'
import { checkedLines, creatorOf, findOrder, invoiceHeaderOf, readAmount, receiverOf, styleOf } from './checks'
import { freightOf, priceLine, readLines, type PricedLine, type SentOrderLine } from './prices'

type PlacingApi = Pick<
  typeof orderApi,
  'invoiceInfo' | 'invoiceList' | 'deliveryStyle' | 'calcFreight' | 'checkMerge' | 'orderCreate' | 'mergeOrderData'
>

const { invoiceInfo, invoiceList, deliveryStyle, calcFreight, ...placing }: Handlers<PlacingApi> = {
  invoiceInfo: (_, { shop }) => shop.orderSettings.invoice,
  invoiceList: ({ wholesaler_id }, { shop }) => shop.invoiceHeaders.filter((row) => row.wholesaler_id === Number(wholesaler_id)),
  deliveryStyle({ address_id }, { shop: { orderSettings } }) {
    const region = String(address_id || '')
    const serves = (cities: number[]) => !cities.length || !region || cities.some((city) => String(city).startsWith(region.slice(0, 4)))
    const delivery_style = orderSettings.styles
      .filter((row) => serves(row.cities))
      .map(({ id, text, is_default }) => ({ id, text, is_default }))
    return { delivery_style, ship_type: orderSettings.ship_type }
  },
  calcFreight({ delivery_style_id, shop_info }, { shop }) {
    const rows = readLines(shop_info) as (SentOrderLine & { unit_type: number })[]
    const goods = rows.filter((line) => line.is_gift !== 1)
    const amount = sum(goods, (line) => multiply(money(line.price), pricedQuantity({ ...line, type_unit: line.unit_type })))
    return { freight: freightOf(shop, delivery_style_id, amount) }
  },
  checkMerge({ wholesaler_id, ship_mode }, call) {
    const order = call.shop.orders.findLast(
      (row) =>
        row.wholesaler_id === wholesaler_id && row.status === OrderStatus.review && row.ship_mode === ship_mode && row.order_type === 1,
    )
    const target = order && { order_id: order.order_id, order_sn: order.order_sn, created: order.created }
    return new Answer(null, { merge: Boolean(order), order: target })
  },
  orderCreate(form, call) {
    const { head, lines } = checked(call, form)
    const order = steps.createOrder(call, head, lines)
    if (form.sync_wholesaler_address === 1) keepAddress(call, order.wholesaler_id, receiverOf(form))
    return new Answer({ order_id: order.order_id }, { msg: '下单成功' })
  },
  mergeOrderData(form, call) {
    const { head, lines } = checked(call, form)
    const order = findOrder(call.shop, form.order_id)
    if (order.wholesaler_id !== head.wholesaler_id) throw new Refusal('只能合并同一客户的订单')
    steps.mergeOrder(call, order, lines, head)
    if (form.sync_wholesaler_address === 1) keepAddress(call, order.wholesaler_id, receiverOf(form))
    return new Answer({ order_id: order.order_id }, { msg: '合并成功' })
  },
}

export const placingRoutes = {
  invoiceInfo,
  deliveryStyle,
  calcFreight,
  ...withRight(SALES, { invoiceList }),
  ...withRight('add_order', placing),
}

/** Checks a new order and returns what is stored of it. Throws a `Refusal` if the shop doesn't accept the order. */
function checked(call: Call, form: NewOrder): { head: steps.NewOrderHead; lines: PricedLine[] } {
  const { shop, now } = call
  const stored = findCustomer(shop, form.wholesaler_id)
  const customer = customerOf(stored, call)
  const { is_credit_money, finance_period_status, out_finance_period_order } = shop.moneyInfo
  if (customer.status !== 1) throw new Refusal(`${customer.name}已被冻结，无法下单`)
  if (out_finance_period_order === -1) {
    if (is_credit_money === 1 && creditState(customer) === 'exceed') throw new Refusal(`${customer.name}的信用额度已超出，无法下单`)
    if (finance_period_status === 1 && periodState(customer) === 'exceed') throw new Refusal(`${customer.name}的账期时间已逾期，无法下单`)
  }

  const sent = readLines(form.item_info)
  const lines = checkedLines(sent.map((line) => priceLine(shop, stored, line)))
  const unchecked = lines.find((line) => goodsOf(shop, line.item_sku_id)!.check_status !== 1)
  if (unchecked) throw new Refusal(`${unchecked.item_title}尚未通过审核，不能下单`)
  const changed = lines.find((line, index) => line.is_gift !== 1 && compare(line.price, money(sent[index].price)))
  if (changed) throw new Refusal(`${changed.item_title}的价格已变动，请返回重新确认`)
  const hidden = lines.find((line) => isHidden(shop, stored, line.item_id))
  if (hidden) throw new Refusal(`${hidden.item_title}不对该客户销售`)
  refuseRepeated(call, stored.wholesaler_id, lines)

  const discount_money = readAmount(form.discount_money, '订单优惠')
  if (!isZero(discount_money) && shop.info.is_discount !== 1) throw new Refusal('店铺未开启订单优惠')
  if (form.is_invoice && shop.info.is_invoice !== 1) throw new Refusal('店铺未开启发票')
  const isPickup = form.ship_mode === ShipMode.pickUp
  if (!shop.orderSettings.ship.ship_mode.includes(form.ship_mode)) throw new Refusal('配送类型不可用')
  const carry = isPickup ? shop.carries.find((row) => row.carry_id === Number(form.carry_id) && row.status === 1) : undefined
  if (isPickup && !carry) throw new Refusal('请选择自提点')

  const head: steps.NewOrderHead = {
    ...receiverOf(form),
    wholesaler_id: customer.wholesaler_id,
    name: customer.name,
    manage_id: customer.manage_id,
    manage_name: customer.manage_name,
    ...creatorOf(shop, form.create_manage_id),
    accounting_date: form.accounting_date || now.slice(0, 10),
    ship_mode: form.ship_mode,
    ...(isPickup ? { ship_style: 1, ship_style_name: '自提方式' } : styleOf(shop, form.ship_style)),
    ...pickupOf(carry),
    consignee_name: isPickup ? form.consignee_name : '',
    consignee_mobile: isPickup ? form.consignee_mobile : '',
    ship_money: isPickup ? money(0) : readAmount(form.ship_money, '运费'),
    discount_money,
    is_invoice: form.is_invoice ? 1 : 0,
    invoice_type: form.invoice_type,
    invoice: invoiceHeaderOf(form),
    receiver_remark: form.receiver_remark ?? '',
    field_list: requiredFields(shop, form.field_list ?? {}),
    ...blankOrder(),
  }
  return { head, lines }
}

export const blankOrder = () =>
  ({
    stock_status: Progress.none,
    ship_status: Progress.none,
    finance_status: 1,
    type: 1,
    order_type: 1,
    pay_voucher_status: -1,
    mark_status: -1,
    print_status: 1,
    invoice_status: -1,
    return_status: 1,
    return_order_sn: [],
    return_order: [],
    order_home_delivery: [],
    order_presell: [],
    complated: '',
    count_item: 0,
    tax_rate: '0.00',
    item_have_tax: 1,
    integral_num: 0,
    coupon_money: money(0),
    order_reduction_money: money(0),
    reduction_from: money(0),
    integral_money: money(0),
    tax_fee: money(0),
    total_payed: money(0),
    paid_money: money(0),
    unpaid_money: money(0),
  }) satisfies Partial<steps.NewOrderHead>

/**
 * Returns an order's fields for its pick-up point, which are empty if the goods are delivered. The point is also the receiver's
 * address, because the goods are sent there.
 */
export const pickupOf = (point?: Carry): Pick<Order, keyof PickupPoint> & Partial<Receiver> => ({
  ...(point && {
    receiver_province: point.province_name,
    receiver_province_id: point.province_id,
    receiver_city: point.city_name,
    receiver_city_id: point.city_id,
    receiver_district: point.district_name,
    receiver_district_id: point.district_id,
    receiver_address: `${point.address}（${point.carry_name}）`,
    receiver_lat: point.latitude,
    receiver_lng: point.longitude,
  }),
  carry_id: point?.carry_id ?? '',
  carry_name: point?.carry_name ?? '',
  carry_contact: point?.carry_contact ?? '',
  carry_mobile: point?.carry_mobile ?? '',
  province_name: point?.province_name ?? '',
  city_name: point?.city_name ?? '',
  district_name: point?.district_name ?? '',
  address: point?.address ?? '',
})

function requiredFields({ info, orderFields }: Shop, values: Order['field_list']): Order['field_list'] {
  if (info.field_open_status !== 1) return values
  const missing = orderFields.find(
    (field) => field.is_required && !String((values as Record<string, unknown>)[field.field_key] ?? '').length,
  )
  if (missing) throw new Refusal(`${missing.field_name}不能为空`)
  return values
}

/**
 * Refuses a repeated order: the same lines for the same customer, by the same staff member, within a minute. It was sent twice
 * by mistake.
 */
function refuseRepeated({ shop, staff, now }: Call, wholesaler_id: number, lines: PricedLine[]): void {
  const content = (rows: PricedLine[]) =>
    JSON.stringify(rows.map((row) => [row.item_sku_id, row.type_unit, row.is_gift, row.total, row.price]))
  const last = shop.orders.findLast((order) => order.wholesaler_id === wholesaler_id && order.status > 0)
  const isRecent = last && Date.parse(now.replace(' ', 'T')) - Date.parse(last.created.replace(' ', 'T')) < 60_000
  if (isRecent && last.create_manage_id === staff.manage_id && content(last.lines) === content(lines)) {
    throw new Refusal(`该订单已提交（${last.order_sn}），请勿重复下单`)
  }
}
