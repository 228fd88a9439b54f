import { compare, isZero, money, multiply, sum } from '@/common/money'
import { getTotal } from '@/common/units'
import { creditState, periodState } from '@/features/customer/customer'
import { addressOf } from '@/features/order/address/address'
import * as orderApi from '@/features/order/order.api'
import type { NewOrder, OrderQuery } from '@/features/order/order.api'
import type { Order, OrderRow, PickupPoint, Receiver } from '@/features/order/order'
import * as splitApi from '@/features/order/order_split_settings.api'
import * as books from '../books'
import { customerOf, findCustomer } from '../customer/routes'
import { matchesText, skuRow, skusOf, stockSale } from '../goods/records'
import { startExport } from '../media/tasks'
import { by, filterRows, search, withBelow } from '../rest'
import { Answer, hasRight, need, page, Refusal, serve, type Call, type Route } from '../serve'
import { nextId, type Shop } from '../world'
import { addressRoutes } from './addresses'
import { freightOf, giftsFor, goodsAmountOf, isOffered, priced, readLines, reductionOf, shownLine, taxOn, taxRate, type PricedLine, type SentLine } from './prices'
import type { StoredOrder } from './tables'

const done = (msg = '操作成功') => new Answer(null, { msg })

export const orderRoutes: Route[] = [
  ...serve(splitApi, {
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
      books.reassign(call, order, order.lines.find((line) => line.order_item_id === order_item_id)!, mark)
      return done('改派成功')
    },
  }),
  ...serve(orderApi, {
    orderList(query, call) {
      if (!hasRight(call, 'order_list') && !hasRight(call, 'add_order')) throw new Refusal('没有权限')
      const { list, count } = page(filterOrders(call, query), query)
      return { list: list.map(rowOf), count }
    },
    orderInfo: ({ order_id }, { shop }) => recordOf(findOrder(shop, order_id)),
    orderItemShow: ({ order_id }, { shop }) => findOrder(shop, order_id).lines.map((line) => shownLine(shop, line)),
    orderInvoiceInfo: ({ order_id }, { shop }) => findOrder(shop, order_id).invoice,

    orderCheck({ order_id }, call) {
      books.review(call, findOrder(call.shop, order_id))
      return done('审核成功')
    },
    financeCheck({ order_id }, call) {
      books.financeReview(call, findOrder(call.shop, order_id))
      return done('审核成功')
    },
    orderBack({ order_id }, call) {
      books.sendBack(call, findOrder(call.shop, order_id))
      return done()
    },
    orderInvalid({ order_id }, call) {
      books.voidOrder(call, findOrder(call.shop, order_id))
      return done('作废成功')
    },
    batchDelete({ order_id }, call) {
      books.deleteOrders(call, [order_id].flat().map((id) => findOrder(call.shop, id)))
      return done('删除成功')
    },
    orderEdit({ order_id, item_info }, call) {
      const order = findOrder(call.shop, order_id)
      const customer = findCustomer(call.shop, order.wholesaler_id)
      const sent = readLines(item_info)
      const held = order.lines.map((line) => line.order_item_id)
      if (sent.some((line) => line.order_item_id && !held.includes(line.order_item_id))) throw new Refusal('订单商品已被修改，请返回刷新后重试')
      books.editLines(call, order, checkedLines(sent.map((line) => priced(call.shop, customer, line, true))))
      return done('修改成功')
    },

    editOrderAccountingDate({ order_id, accounting_date }, call) {
      if (!/^\d{4}-\d\d-\d\d$/.test(accounting_date)) throw new Refusal('请选择记账日期')
      return edit(call, order_id, 10, { accounting_date }, `修改记账日期为${accounting_date}`)
    },
    editOrderManage({ order_id, create_manage_id }, call) {
      const creator = creatorOf(call.shop, create_manage_id)
      return edit(call, order_id, 40, creator, `修改下单人为${creator.create_manage_name}`)
    },
    editShipStyle({ order_id, ship_style }, call) {
      const style = styleOf(call.shop, ship_style)
      return edit(call, order_id, 10, style, `修改配送方式为${style.ship_style_name}`)
    },
    editInvoiceInfo({ order_id, ...invoice }, call) {
      const order = findOrder(call.shop, order_id)
      return edit(call, order_id, 10, { invoice: { ...order.invoice, ...headerOf(invoice) } }, '修改发票信息')
    },
    editOrderField: ({ order_id, field_list }, call) => edit(call, order_id, 10, { field_list }, '修改自定义字段'),
    editReceiver({ order_id, sync_wholesaler_address, ...fields }, call) {
      const receiver = receiverOf(fields)
      if (!receiver.receiver_address) throw new Refusal('请填写详细地址')
      const answer = edit(call, order_id, 10, receiver, '修改收货信息')
      if (sync_wholesaler_address === 1) keepAddress(call, findOrder(call.shop, order_id).wholesaler_id, receiver)
      return answer
    },
    editFreight({ order_id, ship_money }, call) {
      return edit(call, order_id, 40, { ship_money: amountOf(ship_money, '运费') }, `修改运费为${Number(ship_money)}元`)
    },
    editAmount({ order_id, discount_money }, call) {
      return edit(call, order_id, 10, { discount_money: amountOf(discount_money, '优惠金额') }, `修改订单优惠为${Number(discount_money)}元`)
    },
    orderInfoExcel({ order_id }, call) {
      const orders = order_id.map((id) => findOrder(call.shop, id))
      const rows = orders.flatMap((order) =>
        order.lines.map((line) => [order.order_sn, order.name, line.item_title, line.sku_name, line.total, line.unit_name, line.price, line.total_fee]),
      )
      return startExport(call, orders.map((order) => order.order_sn).join('_'), [['单号', '客户', '商品', '规格', '数量', '单位', '单价', '小计'], ...rows])
    },
    orderShare({ order_id, type, system_type }, { shop }) {
      const order = findOrder(shop, order_id)
      const url = `/share/order?order_id=${order_id}${type === 2 ? '&pay=1' : ''}`
      return {
        title: `${shop.info.shop_name}的订单`,
        desc: type === 2 ? `您有一笔订单待支付：${order.order_sn}` : `订单${order.order_sn}`,
        url,
        image: `/v3/pictures/text/${type === 2 ? 'ff7d00/待付' : '0052ff/订单'}.svg`,
        img_log: shop.info.shop_logo,
        mini_wechat_id: system_type === 2 ? 'gh_demo' : '',
        mini_wechat_url: system_type === 2 ? url : '',
      }
    },

    orderPrice({ wholesaler_id, item_info, is_invoice, invoice_type }, { shop }) {
      const customer = findCustomer(shop, wholesaler_id)
      const list = readLines(item_info).filter((line) => isOffered(shop, line)).map((line) => priced(shop, customer, line))
      const total_fee = goodsAmountOf(list)
      return {
        list: list.map((line) => shownLine(shop, line)),
        total_fee,
        reduction_info: reductionOf(shop, total_fee) ?? {},
        ...(is_invoice === 1 && { tax_fee: taxOn(shop, total_fee, taxRate(shop, invoice_type)) }),
      }
    },
    getGiftItem({ wholesaler_id, item_info }, { shop }) {
      const gifts = giftsFor(shop, findCustomer(shop, wholesaler_id), readLines(item_info))
      return gifts.map((line) => ({ purchase_price: line.price, ...shownLine(shop, line), title: line.item_title }))
    },
    fieldOrder: (_, { shop }) => shop.orderFields,
    fieldOrderItemList: (_, { shop }) => shop.orderItemFields,
    itemPriceList(query, { shop }) {
      const customer = findCustomer(shop, query.wholesaler_id)
      const often = query.is_often ? boughtBy(shop, query.wholesaler_id, query.is_often === 1 ? 2 : 1) : undefined
      const offered = shop.goods.filter((goods) => matches(shop, goods, query) && (query.is_gift !== 1 || goods.is_gift)).flatMap((goods) =>
        skusOf(goods)
          .filter((sku) => (!often || often.has(sku.item_sku_id)) && (query.is_stock_sale !== 1 || compare(stockSale(shop, [sku]), 0) > 0))
          .map((sku) => ({ goods, sku })),
      )
      const { list, count } = page(offered, query)
      return { list: list.map(({ goods, sku }) => skuRow(shop, goods, sku, customer.level_id)), count }
    },
    getBargainGoodsList(query, { shop }) {
      findCustomer(shop, query.wholesaler_id)
      const rows = shop.bargains.flatMap((bargain) => {
        const goods = shop.goods.find((row) => row.sku.some((sku) => sku.item_sku_id === bargain.item_sku_id))
        const sku = goods && skusOf(goods).find((row) => row.item_sku_id === bargain.item_sku_id)
        return sku && matches(shop, goods, query) ? [{ ...skuRow(shop, goods, sku), ...bargain }] : []
      })
      return page(rows.filter((row) => query.is_stock_sale !== 1 || compare(row.stock_sale, 0) > 0), query)
    },

    invoiceInfo: (_, { shop }) => shop.orderSettings.invoice,
    invoiceList: ({ wholesaler_id }, { shop }) => shop.invoiceHeaders.filter((row) => row.wholesaler_id === Number(wholesaler_id)),
    deliveryStyle({ address_id }, { shop: { orderSettings } }) {
      const region = String(address_id || '')
      const serves = (cities: number[]) => !cities.length || !region || cities.some((city) => String(city).startsWith(region.slice(0, 4)))
      const delivery_style = orderSettings.styles.filter((row) => serves(row.cities)).map(({ id, text, is_default }) => ({ id, text, is_default }))
      return { delivery_style, ship_type: orderSettings.ship_type }
    },
    calcFreight({ delivery_style_id, shop_info }, { shop }) {
      const rows = readLines(shop_info) as (SentLine & { unit_type: number })[]
      const goods = rows.filter((line) => line.is_gift !== 1)
      const amount = sum(goods, (line) => multiply(money(line.price), getTotal({ ...line, type_unit: line.unit_type })))
      return { freight: freightOf(shop, delivery_style_id, amount) }
    },
    checkMerge({ wholesaler_id, ship_mode }, call) {
      need(call, 'add_order')
      const order = call.shop.orders.findLast((row) => row.wholesaler_id === wholesaler_id && row.status === 10 && row.ship_mode === ship_mode && row.order_type === 1)
      const target = order && { order_id: order.order_id, order_sn: order.order_sn, created: order.created }
      return new Answer(null, { merge: Boolean(order), order: target })
    },
    orderCreate(form, call) {
      const { head, lines } = checked(call, form)
      const order = books.createOrder(call, head, lines)
      if (form.sync_wholesaler_address === 1) keepAddress(call, order.wholesaler_id, receiverOf(form))
      return new Answer({ order_id: order.order_id }, { msg: '下单成功' })
    },
    mergeOrderData(form, call) {
      const { head, lines } = checked(call, form)
      const order = findOrder(call.shop, form.order_id)
      if (order.wholesaler_id !== head.wholesaler_id) throw new Refusal('只能合并同一客户的订单')
      books.mergeOrder(call, order, lines, head)
      return new Answer({ order_id: order.order_id }, { msg: '合并成功' })
    },
    ...addressRoutes,
  }),
]

function findOrder(shop: Shop, id: unknown): StoredOrder {
  const order = shop.orders.find((row) => row.order_id === Number(id))
  if (!order) throw new Refusal('订单不存在')
  return order
}

const ROW = [
  'order_id', 'order_sn', 'order_serial_number', 'wholesaler_id', 'name', 'total_payed', 'count_item', 'created', 'status', 'stock_status',
  'ship_status', 'finance_status', 'type', 'order_type', 'pay_voucher_status', 'mark_status',
] as const

const rowOf = (order: StoredOrder) => Object.fromEntries(ROW.map((key) => [key, order[key]])) as unknown as OrderRow

function recordOf(order: StoredOrder): Order {
  return { ...order, lines: undefined, invoice: undefined } as Order
}

/** The states that a list may ask for: 30 waits for its goods to go out, 35 has them out and waits to be shipped. */
function isInState(order: StoredOrder, state: number): boolean {
  if (state === 30) return order.status === 30 && order.stock_status !== 3
  return state === 35 ? order.status === 30 && order.stock_status === 3 : order.status === state
}

/** Newest first, unless an order by amount is asked for. */
function filterOrders({ shop }: Call, query: OrderQuery): StoredOrder[] {
  const customerOfOrder = (order: StoredOrder) => shop.customers.find((row) => row.wholesaler_id === order.wholesaler_id)
  const inArea = (order: StoredOrder, id: unknown) =>
    !Number(id) || withBelow(shop.businessAreas, 'business_area_id', [Number(id)]).includes(customerOfOrder(order)?.business_area_id ?? 0)
  const inRegion = (order: StoredOrder, code: unknown) =>
    !Number(code) || [order.receiver_province_id, order.receiver_city_id, order.receiver_district_id].includes(Number(code))
  const timeOf = (order: StoredOrder) => (Number(query.time_type) === 2 ? order.accounting_date : order.created)
  const found = filterRows(shop.orders, query, {
    key_word: search('name', 'order_sn'),
    status: (order, state) => !Number(state) || isInState(order, Number(state)),
    finance_status: (order, state) => !Number(state) || (order.status > 0 && order.finance_status === Number(state)),
    time_type: () => true,
    start: (order, start) => timeOf(order) >= start.slice(0, timeOf(order).length),
    end: (order, end) => timeOf(order) <= end.slice(0, timeOf(order).length),
    time: () => true,
    department_id: (order, id) => {
      const manager = shop.staff.find((row) => row.manage_id === order.manage_id)
      return !Number(id) || withBelow(shop.departments, 'department_id', [Number(id)]).includes(manager?.department_id ?? 0)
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
  }).reverse()
  const direction = { 3: -1, 4: 1 }[Number(query.orderby)]
  return direction ? found.sort((a, b) => direction * compare(a.total_payed, b.total_payed)) : found
}

function edit(call: Call, id: number, last: number, change: Partial<StoredOrder>, remark: string): Answer<null> {
  const order = findOrder(call.shop, id)
  if (order.status < 0 || order.status > last) throw new Refusal('订单状态已变更，不能修改')
  books.changeOrder(call, order, change, remark)
  return done('修改成功')
}

function amountOf(value: unknown, name: string) {
  if (String(value ?? '').trim() && !Number.isFinite(Number(value))) throw new Refusal(`${name}格式错误`)
  if (compare(money(value), 0) < 0) throw new Refusal(`${name}不能为负数`)
  return money(value)
}

function creatorOf(shop: Shop, id: unknown) {
  const staff = shop.staff.find((row) => row.manage_id === Number(id) && row.status === 1)
  if (!staff) throw new Refusal('下单人不存在')
  return { create_manage_id: staff.manage_id, create_manage_name: staff.true_name }
}

function styleOf({ orderSettings }: Shop, id: unknown) {
  const style = orderSettings.styles.find((row) => row.id === Number(id))
  if (!style) throw new Refusal('请选择配送方式')
  return { ship_style: style.id, ship_style_name: style.text }
}

const RECEIVER = [
  'receiver_name', 'receiver_mobile', 'receiver_province', 'receiver_province_id', 'receiver_city', 'receiver_city_id', 'receiver_district',
  'receiver_district_id', 'receiver_address', 'receiver_lat', 'receiver_lng',
] as const
const HEADER = ['header_type', 'finances_name', 'finances_code', 'finances_address', 'finances_mobile', 'finances_bank', 'finances_bank_card'] as const

const receiverOf = (form: Partial<Receiver>) => Object.fromEntries(RECEIVER.map((key) => [key, form[key] ?? ''])) as unknown as Receiver
const headerOf = (form: Partial<NewOrder>) => Object.fromEntries(HEADER.flatMap((key) => (form[key] === undefined ? [] : [[key, form[key]]])))

/** The receiver becomes the customer's default address. */
function keepAddress({ shop, world }: Call, wholesaler_id: number, receiver: Receiver): void {
  const place = addressOf(receiver)
  const held = shop.customerAddresses.find((row) => row.wholesaler_id === wholesaler_id && row.is_default === 1)
  if (held) Object.assign(held, place)
  else shop.customerAddresses.push({ address_id: nextId(world), wholesaler_id, is_default: 1, ...place })
}

function checkedLines(lines: PricedLine[]): PricedLine[] {
  if (!lines.some((line) => line.is_gift !== 1)) throw new Refusal('请选择商品')
  if (lines.length > 400) throw new Refusal('单次最多提交200个商品')
  return lines
}

/** A new order as the books take it, or the reason why the shop doesn't. */
function checked(call: Call, form: NewOrder): { head: books.OrderHead; lines: PricedLine[] } {
  need(call, 'add_order')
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
  const lines = checkedLines(sent.map((line) => priced(shop, stored, line)))
  const changed = lines.find((line, index) => line.is_gift !== 1 && compare(line.price, money(sent[index].price)))
  if (changed) throw new Refusal(`${changed.item_title}的价格已变动，请返回重新确认`)
  refuseRepeated(call, stored.wholesaler_id, lines)

  const discount_money = amountOf(form.discount_money, '订单优惠')
  if (!isZero(discount_money) && shop.info.is_discount !== 1) throw new Refusal('店铺未开启订单优惠')
  if (form.is_invoice && shop.info.is_invoice !== 1) throw new Refusal('店铺未开启发票')
  const isPickup = form.ship_mode === 2
  if (!shop.orderSettings.ship.ship_mode.includes(form.ship_mode)) throw new Refusal('配送类型不可用')
  const carry = isPickup ? shop.carries.find((row) => row.carry_id === Number(form.carry_id) && row.status === 1) : undefined
  if (isPickup && !carry) throw new Refusal('请选择自提点')

  const head: books.OrderHead = {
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
    ship_money: isPickup ? money(0) : amountOf(form.ship_money, '运费'),
    discount_money,
    is_invoice: form.is_invoice ? 1 : 0,
    invoice_type: form.invoice_type,
    invoice: headerOf(form),
    receiver_remark: form.receiver_remark ?? '',
    field_list: requiredFields(shop, form.field_list ?? {}),
    ...BLANK,
  }
  return { head, lines }
}

/** What an order starts with, whoever places it. */
export const BLANK = {
  stock_status: 1, ship_status: 1, finance_status: 1, type: 1, order_type: 1, pay_voucher_status: -1, mark_status: -1, print_status: 1,
  invoice_status: -1, return_status: 1, is_can_return_order: -1, return_order_sn: [], return_order: [], order_home_delivery: [],
  order_presell: [], complated: '', count_item: 0, tax_rate: '0.00', item_have_tax: 1, integral_num: 0,
  coupon_money: money(0), order_reduction_money: money(0), integral_money: money(0), tax_fee: money(0), total_payed: money(0),
  paid_money: money(0), unpaid_money: money(0),
} satisfies Partial<books.OrderHead>

/** What an order notes of the place where its customer collects it, if he does. */
export const pickupOf = (point?: PickupPoint): Pick<Order, keyof PickupPoint> => ({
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
  const missing = orderFields.find((field) => field.is_required && !String((values as Record<string, unknown>)[field.field_key] ?? '').length)
  if (missing) throw new Refusal(`${missing.field_name}不能为空`)
  return values
}

/** The same order of the same customer within a minute was sent twice, not wanted twice. */
function refuseRepeated({ shop, staff, now }: Call, wholesaler_id: number, lines: PricedLine[]): void {
  const content = (rows: PricedLine[]) => JSON.stringify(rows.map((row) => [row.item_sku_id, row.type_unit, row.is_gift, row.total, row.price]))
  const last = shop.orders.findLast((order) => order.wholesaler_id === wholesaler_id && order.status > 0)
  const isRecent = last && Date.parse(now.replace(' ', 'T')) - Date.parse(last.created.replace(' ', 'T')) < 60_000
  if (isRecent && last.create_manage_id === staff.manage_id && content(last.lines) === content(lines)) {
    throw new Refusal(`该订单已提交（${last.order_sn}），请勿重复下单`)
  }
}

function matches(shop: Shop, goods: Shop['goods'][number], { name, search: text, category_id, brand_id }: orderApi.GoodsQuery): boolean {
  return (
    matchesText(goods, String(name ?? '')) &&
    matchesText(goods, String(text ?? '')) &&
    (!Number(category_id) || withBelow(shop.categories, 'category_id', [Number(category_id)]).includes(goods.category_id)) &&
    (!Number(brand_id) || goods.brand_id === Number(brand_id))
  )
}

/** Specifications that a customer has ordered so many times. */
function boughtBy(shop: Shop, wholesaler_id: number, times: number): Set<number> {
  const counts = new Map<number, number>()
  for (const order of shop.orders) {
    if (order.wholesaler_id !== Number(wholesaler_id) || order.status < 0) continue
    for (const id of new Set(order.lines.map((line) => line.item_sku_id))) counts.set(id, (counts.get(id) ?? 0) + 1)
  }
  return new Set([...counts].filter(([, count]) => count >= times).map(([id]) => id))
}
