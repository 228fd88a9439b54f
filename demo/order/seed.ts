import { compare, isZero, money, quantity, subtract, type Money } from '@/common/money'
import { AUXILIARY_UNIT, UnitType } from '@/common/units'
import { receiverOf } from '@/features/order/address/address'
import { ShipMode, OrderStatus } from '@/features/order/status'
import { staffName } from '../names'
import * as steps from './steps'
import { writeRemark } from '../remarks'
import { attachVoucher, type ActionContext } from '../ledger/documents'
import { balance, post } from '../ledger/money'
import type { StoredCustomer } from '../customer/tables'
import { seededRandom, type Random } from '../random'
import type { StoredGoods } from '../goods/tables'
import { skusOf } from '../goods/records'
import { setSpecial } from '../price/special'
import type { PriceTables } from '../price/tables'
import { openShipping, shippingDetailsOf } from '../shipping/seed'
import { putOut, receive, remainingRows, ship } from '../shipping/shipments'
import { planDeliveries } from '../stock/seed'
import { localTime, type Ledger, type Shop, type Staff, type World } from '../world'
import { priceLine, type PricedLine } from './prices'
import { blankOrder, pickupOf } from './placing'
import { orderRef } from './refs'
import type { OrderSettings, StoredOrder } from './tables'

const DAYS = 90
/**
 * One gift box costs more than this, to test how long figures fit on the screen. It is never ordered, because it would dwarf
 * all other sales.
 */
const DEAREST = 100_000

/** Creates three months of orders up to today, each through the same operations as in the app. */
export function seedOrders(world: World): void {
  world.shops.forEach((shop, index) => {
    open(world, shop, index)
    const random = seededRandom(11 + index)
    const owing = shop.customers.filter((row) => compare(row.use_credit_money, 0) > 0)
    const debts: Debts = new Map(
      owing.map(({ wholesaler_id, use_credit_money: known, owed_since: since }) => [wholesaler_id, { known, left: known, since }]),
    )
    for (const { wholesaler_id: id, advance, cash_back, created } of shop.customers) {
      const partner = { kind: 'customer', id } as const
      post({ shop, now: created }, [
        { partner, account: 'advance', cause: 'opening', amount: advance },
        { partner, account: 'cash_back', cause: 'opening', amount: cash_back },
      ])
    }
    const inStock = new Set(shop.stock.filter((row) => compare(row.stock, 0) > 0).map((row) => row.item_sku_id))
    const onHand = shop.goods.filter((goods) => goods.sku.every((sku) => inStock.has(sku.item_sku_id)))
    const count = index ? 60 : 330
    const plans = Array.from({ length: count }, (_, number) => plan(shop, onHand, number, count, random))
    plans.sort((a, b) => a.created.getTime() - b.created.getTime())
    const needs = plans.flatMap(({ created, lines }) =>
      lines.map(({ item_sku_id, unit_total }) => ({ item_sku_id, total: Number(unit_total), from: created.getTime() })),
    )
    const deliver = planDeliveries(world, shop, Date.now() - (DAYS + 1) * 86_400_000, needs)
    if (shop.info.exceed_inventory_stockout === 1) {
      // One order waits for goods that have sold out.
      const waiting = plans.find((row) => row.status === OrderStatus.review)!
      const { sku } = shop.goods.find(
        (goods) => goods.unit_type === UnitType.single && goods.sku.every((row) => !inStock.has(row.item_sku_id)),
      )!
      waiting.lines.unshift(priceLine(shop, waiting.customer, { item_sku_id: sku[0].item_sku_id, type_unit: 1, total: quantity(6) }))
    }
    for (const row of plans) {
      deliver(row.created.getTime())
      place(world, shop, row, debts)
    }
    deliver(Date.now())
    for (const customer of owing) {
      const { known, since } = debts.get(customer.wholesaler_id)!
      const partner = { kind: 'customer', id: customer.wholesaler_id } as const
      const amount = money(105 + 5 * random(80))
      if (isZero(balance(shop, { account: 'debt', partner })))
        post({ shop, now: since }, [{ partner, account: 'debt', cause: 'opening', amount }])
      // The credit limit is scaled with the debt, so that the customer stays as close to the limit, or as far beyond it, as planned.
      const share = Math.min(1, Number(customer.use_credit_money) / Number(known))
      customer.credit_money = money(Math.floor(Number(customer.credit_money) * share))
      customer.credit_tip_money = money(Math.floor(Number(customer.credit_tip_money) * share))
    }
  })
}

/** The debt that is planned for each customer (`known`), and how much of it their orders have yet to make up (`left`). */
type Debts = Map<number, { known: Money; left: Money; since: string }>

interface Plan {
  created: Date
  customer: StoredCustomer
  staff: Staff
  lines: PricedLine[]
  status: OrderStatus
  /** how far an order in delivery has come: 0 nothing out, 1 partly out, 2 partly shipped, 3 all out, 4 all out and partly shipped */
  step: number
  /** share that has been paid */
  paid: 0 | 0.5 | 1
  number: number
}

/** Plans an order. Old orders are completed; the newer an order, the more likely it is still open. */
function plan(shop: Shop, onHand: StoredGoods[], number: number, count: number, random: Random): Plan {
  const age = Math.floor(((count - 1 - number) / count) ** 1.3 * DAYS)
  const created = new Date(Date.now() - age * 86_400_000)
  created.setHours(8 + random(10), random(60), random(60))
  if (!age) moveBeforeNow(created)
  const customers = shop.customers.filter((row) => row.status === 1)
  // Few customers order most.
  const customer = customers[Math.floor((random(1000) / 1000) ** 2 * customers.length)]
  const salesmen = shop.staff.filter((row) => row.status === 1 && (row.is_salesman === 1 || row.type === 1))
  const staff = random(3)
    ? salesmen[random(salesmen.length)]
    : (salesmen.find((row) => row.manage_id === customer.manage_id) ?? salesmen[0])
  const late = ([10, 10, 10, 20, 20, 30, 30, 30, 30, 30, 40, -20, -10] as const)[number % 13]
  const status = age > 26 ? (number % 19 ? 50 : -20) : age > 9 ? (number % 4 ? 50 : 40) : late
  const paid = status >= 40 ? (random(5) ? 1 : age > 26 ? 1 : ([0, 0.5] as const)[random(2)]) : status > 10 && !random(4) ? 1 : 0
  return { created, customer, staff, lines: goodsFor(shop, onHand, customer, random), status, step: number % 5, paid, number }
}

/** Scales the time of an order that is placed today, so that it lies between midnight and now. The orders keep their sequence. */
function moveBeforeNow(created: Date): void {
  const midnight = new Date().setHours(0, 0, 0, 0)
  created.setTime(midnight + ((created.getTime() - midnight) / 86_400_000) * (Date.now() - midnight))
}

function goodsFor(shop: Shop, onHand: StoredGoods[], customer: StoredCustomer, random: Random): PricedLine[] {
  const lines = new Map<number, PricedLine>()
  const wanted = 1 + random(6) + (random(12) ? 0 : 14)
  for (let index = 0; index < wanted; index++) {
    const drawn = random(onHand.length)
    const goods = [...onHand.slice(drawn), ...onHand].find((row) => compare(row.purchase_price, DEAREST) < 0)!
    const skus = skusOf(goods)
    const { item_sku_id } = skus[random(skus.length)]
    const type_unit = goods.unit_type === UnitType.auxiliary ? AUXILIARY_UNIT : goods.unit_type === UnitType.several && random(2) ? 2 : 1
    const total = quantity(type_unit === 1 ? 2 + random(30) : 1 + random(6))
    const is_gift = index > 2 && goods.is_gift ? 1 : -1
    lines.set(item_sku_id, priceLine(shop, customer, { item_sku_id, type_unit, total, is_gift }))
  }
  return [...lines.values()]
}

function place(world: World, shop: Shop, row: Plan, debts: Debts): void {
  const { created, staff } = row
  const at = (hours: number) => localTime(new Date(Math.min(created.getTime() + hours * 3_600_000, Date.now())))
  const context = { world, shop, staff, now: at(0) }
  const order = steps.createOrder(context, headOf(shop, row, context.now), row.lines)
  const later = (hours: number, person = staff) => ({ ...context, staff: person, now: at(hours) })
  const owner = shop.staff[0]

  if (row.status === OrderStatus.cancelled || row.status === OrderStatus.void) return steps.voidOrder(later(2), order, row.status)
  if (row.status >= OrderStatus.financeReview) steps.review(later(1, owner), order)
  if (row.status >= OrderStatus.delivery) steps.financeReview(later(3, owner), order)
  if (row.status === OrderStatus.delivery) shipPartly(later(6, owner), order, row.step)
  if (row.status >= OrderStatus.shipped) {
    const shipments = putOut(later(6, owner), order)
    ship(later(20, owner), order, shipments, shippingDetailsOf(shop, order))
    if (row.status === OrderStatus.completed) receive(later(48), order, shipments)
  }
  pay(later(30, owner), order, row, debts)
  addPictures(later(30, owner), order, row)
  if (order.status === OrderStatus.completed && order.is_invoice === 1) order.invoice_status = 1
}

function addPictures(context: ActionContext, order: StoredOrder, { number }: Plan): void {
  const picture = (text: string) => `/v3/pictures/text/597ef7/${text}.svg`
  if (order.pay_voucher_status === 1) attachVoucher(context, orderRef(order), '客户已转账，截图存档', [picture('转账')])
  if (order.status === OrderStatus.completed && number % 4 === 0) {
    writeRemark(context, orderRef(order), 'receipt', '', [picture('送达'), picture('门头')])
    writeRemark(context, orderRef(order), 'receipt', '外箱完好，已当面点清', [picture('签字')])
  }
  if (number % 5 === 2) writeRemark(context, orderRef(order), 'note', '客户要求和上一单一起送，仓库已留货')
}

/** Takes an order in delivery as far as the `step` of its plan says. */
function shipPartly(context: ActionContext, order: StoredOrder, step: number): void {
  const { shop } = context
  const [first, ...others] = order.lines.slice(0, step > 2 ? undefined : Math.ceil(order.lines.length / 2))
  if (!step) return
  const shipments = putOut(context, order, remainingRows(shop, order, [first]))
  if (others.length) putOut(context, order, remainingRows(shop, order, others))
  if ((step === 2 || step === 4) && order.lines.length > 1) ship(context, order, shipments, shippingDetailsOf(shop, order))
}

/**
 * Pays for an order. Customers end up with the debt that is planned for them: an order that would exceed it is paid in full,
 * unless it is still in review.
 */
function pay(context: ActionContext, order: StoredOrder, { paid, customer, number }: Plan, debts: Debts): void {
  const part = paid === 1 ? order.total_payed : money(Math.floor(Number(order.total_payed) * paid))
  const owed = subtract(order.total_payed, part)
  const debt = debts.get(customer.wholesaler_id)
  const isCovered = debt ? order.accounting_date >= debt.since && compare(debt.left, owed) >= 0 : isZero(customer.credit_money)
  if (debt && isCovered) debt.left = subtract(debt.left, owed)
  const amount = isCovered || order.status === OrderStatus.review ? part : order.total_payed
  if (compare(amount, 0) > 0) steps.receivePayment(context, order, amount, 3 + (number % 3))
}

export function headOf(
  shop: Shop,
  { customer, staff, number }: Pick<Plan, 'customer' | 'staff' | 'number'>,
  created: string,
): steps.NewOrderHead {
  const place = shop.customerAddresses.find((row) => row.wholesaler_id === customer.wholesaler_id && row.is_default === 1) ?? customer
  const style = shop.orderSettings.styles[number % 7 ? 1 : 2]
  const carry = shop.info.shop_id === 1 && number % 9 === 4 ? shop.carries[number % 5] : undefined
  const receiver = receiverOf({ ...place, name: customer.contact_name || customer.mobile, mobile: customer.mobile })
  const type = ([1, 1, 1, 2, 1, 3, 1, 4] as const)[number % 8]
  // `Object.assign`, because spreading records of this size is a hundred times slower.
  return Object.assign(
    {},
    blankOrder(),
    receiver,
    pickupOf(carry),
    {
      wholesaler_id: customer.wholesaler_id,
      name: customer.name,
      manage_id: customer.manage_id,
      manage_name: staffName(shop, customer.manage_id),
      // Orders that customers placed themselves have no creator.
      create_manage_id: type === 1 ? staff.manage_id : 0,
      create_manage_name: type === 1 ? staff.true_name : '',
      accounting_date: created.slice(0, 10),
      type,
      print_status: number % 3 ? 1 : 2,
      pay_voucher_status: number % 11 ? -1 : 1,
      ship_mode: carry ? 2 : 1,
      ship_style: carry ? 1 : style.id,
      ship_style_name: carry ? '自提方式' : style.text,
      consignee_name: carry ? customer.contact_name || customer.name : '',
      consignee_mobile: carry ? customer.mobile : '',
      ship_money: money(carry || number % 3 ? 0 : 10),
      discount_money: money(0),
      is_invoice: shop.info.is_invoice === 1 && number % 12 === 5 ? 1 : 0,
      invoice_type: number % 12 === 5 ? '1' : 0,
      invoice:
        number % 12 === 5
          ? { header_type: 2, finances_name: customer.finances_name || customer.name, finances_code: customer.finances_code }
          : {},
      receiver_remark: ['', '', '请在上午10点前送到', '', '送货前电话联系', ''][number % 6],
      field_list: shop.orderFields.length ? { order_field_1: '1', order_field_2: String(1 + (number % 3)) } : {},
    } as const,
    kindOf(number, created),
  )
}

/** Most orders are ordinary; a few come from offers in the customers' own ordering app, like presales. */
function kindOf(number: number, created: string): Partial<StoredOrder> {
  const order_type = ({ 5: 4, 9: 2, 13: 3, 17: 5, 21: 6 } as const)[number % 25] ?? 1
  if (order_type === 6) return { order_type, integral_num: 500, integral_money: money(5) }
  if (order_type !== 4) return { order_type }
  const day = (days: number) => localTime(new Date(Date.parse(created.replace(' ', 'T')) + days * 86_400_000))
  const presell_type = number % 2 ? 2 : 1
  return {
    order_type,
    order_presell: {
      presell_type,
      deposit_status: 1,
      final_pay_status: 1,
      presell_paid: money(0),
      ship_time_type: 2,
      ship_time: day(5),
      final_pay_end: day(3),
      pay_ship_day: 2,
    },
  }
}

function open(world: World, shop: Shop, index: number): void {
  const on = index ? 0 : 1
  shop.orders = []
  shop.deletedOrders = {}
  Object.assign(shop, openShipping(shop), {
    returns: [],
    stockDocs: [],
    batches: [],
    holds: {},
    postings: [],
    sums: {},
    bills: [],
    logs: [],
    vouchers: [],
    remarks: [],
  } satisfies Omit<Ledger, 'stock'> & Pick<Shop, 'returns' | 'remarks'>)
  Object.assign(shop, { specialPrices: [], shields: [] } satisfies PriceTables)
  for (const goods of shop.goods.filter((_, place) => place % 4 === 0)) {
    for (const sku of skusOf(goods))
      setSpecial(
        { world, shop },
        goods,
        sku.item_sku_id,
        { type: 1, of: 4 },
        { price: money(Math.round(Number(sku.purchase_price) * 95) / 100) },
      )
  }
  const options = (...names: string[]) => names.map((name, at) => ({ field_select_list_id: at + 1, name }))
  shop.orderFields = index
    ? []
    : [
        { field_key: 'order_field_1', field_name: '结算备注', field_type: 1, is_required: 0, is_edit: 1 },
        {
          field_key: 'order_field_2',
          field_name: '送达时段',
          field_type: 3,
          is_required: 1,
          is_edit: 1,
          select_list: options('上午', '下午', '晚间'),
        },
        {
          field_key: 'order_field_3',
          field_name: '客户类型',
          field_type: 3,
          is_required: 0,
          is_edit: 1,
          quote_field_key: 'wholesaler_1',
          select_list: options('餐饮', '零售', '食堂'),
        },
      ]
  shop.orderItemFields = index
    ? []
    : [
        {
          field_key: 'item_field_1',
          field_name: '加工要求',
          field_type: 4,
          is_required: 0,
          is_edit: 1,
          select_list: options('切片', '去皮', '分装', '贴标'),
        },
        { field_key: 'item_field_2', field_name: '期望生产日期', field_type: 5, time_type: 1, is_required: 0, is_edit: 1 },
      ]
  shop.orderSettings = settings(shop, on)
  // Chilled goods have a truck of their own, so most orders have two shipping bills.
  const [, , chilled] = shop.orderSettings.custom_value_list
  for (const goods of chilled ? shop.goods.filter((row) => row.item_type2 === '冷藏') : [])
    Object.assign(goods, { split_type: 5, split_value: chilled.split_type_id, split_value_name: chilled.type_value })
}

function settings(shop: Shop, on: 0 | 1): OrderSettings {
  const sku = (place: number) => shop.goods[place].sku[0].item_sku_id
  return {
    process: { out_stock: 1, ship: 1, completed: 1 },
    ship: { ship_mode: on ? [ShipMode.delivery, ShipMode.pickUp] : [ShipMode.delivery], is_address_status: on },
    ship_type: on ? 1 : 2,
    styles: [
      { id: 1, text: '自提方式', is_default: 0, cities: [], freight: money(0), free_from: money(0) },
      { id: 2, text: '市内配送', is_default: 1, cities: [4301], freight: money(10), free_from: money(300) },
      { id: 3, text: '物流托运', is_default: 0, cities: [], freight: money(35), free_from: money(0) },
      { id: 5, text: '快递', is_default: 0, cities: [], freight: money(18), free_from: money(0) },
    ],
    invoice: {
      invoice_config: {
        1: { is_select: 1, is_default: 1, tax_rate: '3.00' },
        2: { is_select: 1, is_default: 0, tax_rate: '13.00' },
        3: { is_select: 0, is_default: 0, tax_rate: '0.00' },
      },
      item_have_tax: -1,
      is_invoice: 1,
    },
    reductions: on
      ? [
          { reduction_order_money: money(3000), reduction_money: money(30) },
          { reduction_order_money: money(8000), reduction_money: money(120) },
        ]
      : [],
    gifts: on ? [{ item_sku_id: sku(17), buy: quantity(24), gift_sku_id: sku(26) }] : [],
    custom_value_list: on
      ? ['早班车', '午班车', '冷链车'].map((type_value, at) => ({ split_type_id: at + 1, type_value, is_default: at ? 0 : 1 }))
      : [],
    config: {
      order_copy: on ? COPY : '',
      ship_copy: on ? SHIP_COPY : '',
      ship_shield_mobile: -1,
      is_show_last_purchase_price: on,
    },
    channels: { is_wechat_status: on, is_mini_status: on },
  }
}

const COPY: OrderSettings['config']['order_copy'] = {
  header: [
    { key: 'customerName', label: '客户' },
    { key: 'orderNo', label: '单号' },
    { key: 'orderTime', label: '下单时间' },
    { key: 'salesman', label: '业务员' },
  ],
  goods: [
    { key: 'goodsName', label: '商品', rowId: 1 },
    { key: 'goodsSpec', label: '规格', rowId: 1, include: true },
    { key: 'goodsNum', label: '数量', rowId: 2 },
    { key: 'goodsUnit', label: '单位', rowId: 2 },
    { key: 'goodsMoney', label: '小计', rowId: 2 },
  ],
  footer: [
    { key: 'freight', label: '运费' },
    { key: 'payMoney', label: '应收' },
    { key: 'waitMoney', label: '待收' },
    { key: 'receiver', label: '收货人' },
    { key: 'receiverPhone', label: '电话' },
    { key: 'receiverAddress', label: '地址' },
    { key: 'orderRemark', label: '备注' },
  ],
  config: { sort: ['header', 'goods', 'footer'], divider: '：', include: ['（', '）'], clearEmpty: true },
}

const SHIP_COPY: OrderSettings['config']['ship_copy'] = {
  header: [
    { key: 'customerName', label: '客户' },
    { key: 'shipNo', label: '发货单' },
    { key: 'orderNo', label: '订单' },
  ],
  goods: [
    { key: 'goodsName', label: '商品', rowId: 1 },
    { key: 'goodsSpec', label: '规格', rowId: 1, include: true },
    { key: 'goodsNum', label: '数量', rowId: 2 },
    { key: 'goodsUnit', label: '单位', rowId: 2 },
  ],
  footer: [
    { key: 'receiver', label: '收货人' },
    { key: 'receiverPhone', label: '电话' },
    { key: 'receiverAddress', label: '地址' },
    { key: 'orderRemark', label: '备注' },
  ],
  config: { sort: ['header', 'goods', 'footer'], divider: '：', include: ['（', '）'], clearEmpty: true },
}
