import { add, divide, money, multiply, quantity, roundMoney, subtract, sum, type Money } from '@/common/money'
import { AUXILIARY_UNIT, UnitType } from '@/common/units'
import { ReturnStatus } from '@/features/chargeback/chargeback.api'
import { RetailOrderStatus } from '@/features/retail/retailOrder.api'
import { seededRandom, type Random } from '../random'
import { skusOf, unitsIn } from '../goods/records'
import type { StoredGoods } from '../goods/tables'
import { localTime, nextId, type Shop, type World } from '../world'
import { seedRequisitions } from './requisitions'
import { PROVIDERS, seedStores } from './seedStores'
import type { RetailTables, StoredRetailLine, StoredRetailOrder, StoredRetailReturn, StoredStore } from './tables'

const MINUTE = 60_000
const DAY = 1440 * MINUTE
const HOMES = ['阳光100', '湘江世纪城', '梅溪青秀', '万科城', '融科东南海', '恒大华府', '中海国际社区', '北辰三角洲', '保利麓谷林语']
const RIDERS = [
  ['曾凡', '15974120331'],
  ['龙海波', '18874931207'],
  ['向军', '13548660914'],
  ['石磊', '15111479826'],
]

/** Creates stores, with three months of sales in every status and for every type of delivery. */
export function seedRetail(world: World): void {
  for (const shop of world.shops) {
    Object.assign(shop, {
      retailStores: [],
      retailItems: [],
      storeItems: [],
      storeAdmins: [],
      retailOrders: [],
      retailReturns: [],
      freight: [],
      retailRequisitions: [],
    } satisfies RetailTables)
  }
  const [shop] = world.shops
  const random = seededRandom(1701)
  seedStores(world, shop)
  const goods = shop.goods.filter((row, index) => row.status === 1 && row.check_status === 1 && index % 3 !== 1)
  for (const { item_id } of goods) shop.retailItems.push({ retail_item_id: nextId(world), item_id })
  for (const [place, { retail_store_id }] of shop.retailStores.entries()) {
    for (const [index, { item_id }] of goods.entries()) {
      if ((index + place) % 4 === 0)
        shop.storeItems.push({ retail_store_item_id: nextId(world), retail_store_id, item_id, status: index % 7 === 3 ? -1 : 1 })
    }
  }

  const midnight = new Date().setHours(0, 0, 0, 0)
  const earlier = Array.from({ length: 91 * 3 }, (_, index) => midnight - (91 - Math.floor(index / 3)) * DAY + (480 + random(780)) * MINUTE)
  const today = Array.from({ length: 12 }, (_, index) => Date.now() - (7 + index * 31) * MINUTE)
  const times = [...earlier, ...today].sort((a, b) => a - b)
  times.forEach((time, index) => shop.retailOrders.push(sell(world, shop, time, times.length - 1 - index, random)))
  returnSome(world, shop, random)
  payCouriers(world, shop, random)
  seedRequisitions(world)
}

const orderSn = (prefix: string, time: number, serial: number) =>
  `${prefix}-${localTime(new Date(time)).slice(0, 10).replaceAll('-', '')}-${String(serial).padStart(4, '0')}`

/**
 * Creates an order. `place` counts from the newest order: the newest 18 are open, or were just cancelled. Of the others, most are
 * completed and some cancelled.
 */
function sell(world: World, shop: Shop, time: number, place: number, random: Random): StoredRetailOrder {
  const isOpen = ({ status }: StoredStore) => status === 1 || time < Date.now() - 45 * DAY
  const stores = shop.retailStores.filter(isOpen)
  // The main store sells most.
  const store = stores[random(3) ? random(stores.length) : 0]
  const ways = [...(store.retail_store_type.includes('1') ? [1] : []), ...store.delivery_method.map((method) => (method === 1 ? 3 : 2))]
  const retail_ship_type = ways[random(ways.length)] as 1 | 2 | 3
  const status = place < 18 ? ([10, 30, 10, 35, 40, 30, 40, -10, 35, 40] as const)[place % 10] : random(17) ? 50 : -10
  const buyers = shop.customers.filter((row) => row.type === 1)
  const buyer = buyers[random(buyers.length)]
  const created = localTime(new Date(time))
  const lines = linesOf(world, shop, store, random)
  const total_fee = sum(lines, (line) => line.total_fee)
  const isLarge = Number(total_fee) > 80

  const ship_money = retail_ship_type === 1 || isLarge ? money(0) : money(store.base_fee || 6)
  const coupon_money = money(isLarge && random(4) === 0 ? 5 : 0)
  const order_reduction_money = money(isLarge && random(5) === 0 ? 10 : 0)
  const integral_num = isLarge && random(6) === 0 ? 300 : 0
  const integral_money = money(integral_num / 100)
  const discount_money = money(random(12) ? 0 : 1)
  const is_invoice = random(9) ? 0 : 1
  const tax_fee = roundMoney(is_invoice ? divide(multiply(total_fee, 9), 109) : money(0))
  const total_payed = subtract(add(total_fee, ship_money), add(coupon_money, order_reduction_money, integral_money, discount_money))
  // Some pay when they collect their goods.
  const isPaid = status === 50 || (status > 0 && !(retail_ship_type === 1 && place % 2))
  const paid_money = isPaid ? total_payed : money(0)

  const isBooked = retail_ship_type !== 1 && store.is_reservation === 1 && random(3) === 0
  const booked = (minutes: number) => (isBooked ? localTime(new Date(time + minutes * MINUTE)) : '')
  const home = {
    receiver_province: store.province_name,
    receiver_city: store.city_name,
    receiver_district: store.district_name,
    receiver_address: `${HOMES[random(HOMES.length)]}${1 + random(20)}栋${1 + random(30)}0${1 + random(4)}室`,
  }
  const delivered = retail_ship_type !== 1
  const isAbnormal = status === 35 && retail_ship_type === 2 && place % 4 === 3
  const retail_ship_status = !delivered ? 0 : isAbnormal ? -1 : { [-10]: -2, 10: 0, 30: 1, 35: 2 + (place % 2), 40: 4, 50: 5 }[status]
  const rider = retail_ship_status >= 2 ? RIDERS[random(RIDERS.length)] : ['', '']
  const person = buyer.contact_name || '王女士'
  return {
    retail_order_id: nextId(world),
    order_sn: orderSn('LS', time, shop.retailOrders.length + 1),
    retail_store_id: store.retail_store_id,
    wholesaler_id: buyer.wholesaler_id,
    name: buyer.contact_name,
    mobile: buyer.mobile,
    created,
    accounting_date: localTime(new Date(time + (random(8) ? 0 : DAY))).slice(0, 10),
    status,
    stock_status: status >= 35 ? 3 : 1,
    cancel_status: (status === 10 || status === 30) && place % 5 === 2 ? 1 : -1,
    is_abnormal: isAbnormal ? 1 : -1,
    print_status: status === 10 || place % 6 === 0 ? 1 : 2,
    finance_status: isPaid ? 3 : 1,
    retail_ship_type,
    retail_ship_status,
    courier_name: rider[0],
    courier_mobile: rider[1],
    intra_code: retail_ship_type === 2 && retail_ship_status > 0 ? Object.keys(PROVIDERS)[random(3)] : '',
    ship_time_type: isBooked ? 1 : 0,
    ship_time_range_start: booked(120),
    ship_time_range_end: booked(150),
    consignee_name: delivered ? '' : person,
    consignee_mobile: delivered ? '' : buyer.mobile,
    receiver_name: delivered ? person : '',
    receiver_mobile: delivered ? buyer.mobile : '',
    ...(delivered ? home : { receiver_province: '', receiver_city: '', receiver_district: '', receiver_address: '' }),
    receiver_remark: random(5) ? '' : ['放门口，到了发信息', '香菜不要，葱多给一点', '请挑新鲜的，上次有坏果'][random(3)],
    is_invoice,
    invoice_status: is_invoice && status === 50 ? 1 : -1,
    ship_money,
    coupon_money,
    order_reduction_money,
    integral_money,
    integral_num,
    discount_money,
    tax_rate: is_invoice ? '9.00' : '0',
    item_have_tax: 1,
    tax_fee,
    total_fee,
    total_payed,
    paid_money,
    unpaid_money: status < 0 ? money(0) : subtract(total_payed, paid_money),
    stocked: status >= 35 ? localTime(new Date(time + 25 * MINUTE)) : '',
    shipped: status >= 40 ? localTime(new Date(time + 40 * MINUTE)) : '',
    lines,
  }
}

function linesOf(world: World, shop: Shop, store: StoredStore, random: Random): StoredRetailLine[] {
  const own = shop.storeItems.filter((row) => row.retail_store_id === store.retail_store_id)
  const chosen = new Set(Array.from({ length: 1 + random(5) }, () => own[random(own.length)].item_id))
  return [...chosen].map((item_id, index) =>
    lineOf(
      world,
      shop.goods.find((row) => row.item_id === item_id)!,
      index,
      random,
    ),
  )
}

function lineOf(world: World, goods: StoredGoods, index: number, random: Random): StoredRetailLine {
  const skus = skusOf(goods)
  const type_unit =
    goods.unit_type === UnitType.auxiliary ? AUXILIARY_UNIT : goods.unit_type === UnitType.several && random(6) === 0 ? 2 : 1
  const total = quantity(1 + random(type_unit === 1 ? 4 : 2))
  const unit_total = multiply(total, unitsIn(goods, type_unit))
  const is_gift = index > 1 && random(8) === 0 ? 1 : -1
  const is_bargain = is_gift === -1 && random(9) === 0 ? 1 : -1
  const basePrice = is_gift === 1 ? money(0) : roundMoney(multiply(goods.retail_price, is_bargain === 1 ? 0.8 : 1))
  const price = type_unit === AUXILIARY_UNIT ? basePrice : roundMoney(multiply(basePrice, unitsIn(goods, type_unit)))
  return {
    retail_order_item_id: nextId(world),
    item_id: goods.item_id,
    item_sku_id: skus[random(skus.length)].item_sku_id,
    type_unit,
    total,
    unit_total,
    price,
    total_fee: roundMoney(multiply(price, type_unit === AUXILIARY_UNIT ? unit_total : total)),
    cost: roundMoney(multiply(goods.cost_price, unit_total)),
    is_gift,
    is_bargain,
    mark_status: random(25) ? 1 : 2,
  }
}

/** Creates returns in every status. Some aren't linked to an order, and for some the goods needn't come back. */
function returnSome(world: World, shop: Shop, random: Random): void {
  const done = shop.retailOrders.filter(
    (row) => row.status === RetailOrderStatus.completed && row.lines.some((line) => line.is_gift === -1),
  )
  const chosen = [...done.slice(0, -24).filter((_, index) => index % 11 === 4), ...done.slice(-24).filter((_, index) => index % 2)]
  for (const [index, order] of chosen.entries()) {
    const left = chosen.length - 1 - index
    const status = left < 12 ? ([10, 20, 30, 40, 10, 50, 40, -10, 20, 50] as const)[left % 10] : 50
    const time = Math.min(new Date(order.created).getTime() + (1 + random(2)) * DAY, Date.now() - (3 + left * 9) * MINUTE)
    const bought = order.lines.find((line) => line.is_gift === -1)!
    const total = bought.type_unit === 1 && Number(bought.total) > 1 ? quantity(1) : bought.total
    const share = Number(total) / Number(bought.total)
    const line = {
      ...bought,
      total,
      // Only lines in base units are returned in part.
      unit_total: share < 1 ? total : bought.unit_total,
      total_fee: roundMoney(multiply(bought.total_fee, share)),
      cost: roundMoney(multiply(bought.cost, share)),
    }
    const return_order_type = index % 6 === 5 ? 2 : 1
    shop.retailReturns.push({
      retail_return_order_id: nextId(world),
      return_order_sn: orderSn('LT', time, index + 1),
      type: index % 5 === 3 ? 1 : 2,
      return_order_type,
      status,
      retail_store_id: order.retail_store_id,
      retail_order_id: index % 5 === 3 ? 0 : order.retail_order_id,
      wholesaler_id: order.wholesaler_id,
      created: localTime(new Date(time)),
      accounting_date: localTime(new Date(time)).slice(0, 10),
      remark: index % 3 ? '' : '客户到店说明，外包装破损',
      remark_image: index % 6 ? [] : ['/v3/pictures/text/d9822b/破损.svg', '/v3/pictures/text/8a97ab/外箱.svg'],
      deliver_remark: ['质量问题', '与描述不符', '不想要了', ''][index % 4],
      shiped: status >= 30 ? localTime(new Date(time + 2 * 60 * MINUTE)) : '0000-00-00 00:00:00',
      express_name: status >= 30 && index % 2 ? '飞鹿快送' : '',
      express_sn: status >= 30 && index % 2 ? `FL${7_730_114 + index * 37}` : '',
      refunded: refundedOf(status, index, line.total_fee),
      stocked: return_order_type === 1 && status === 50 ? localTime(new Date(time + 26 * 60 * MINUTE)) : '',
      lines: [line],
    })
  }
  shop.retailReturns.sort((a, b) => a.created.localeCompare(b.created))
}

const refundedOf = (status: StoredRetailReturn['status'], index: number, fee: Money): Money =>
  status === ReturnStatus.completed ? fee : status === ReturnStatus.received && index % 2 ? roundMoney(divide(fee, 2)) : money(0)

/** Each delivery by courier is paid from an account that the shop tops up. */
function payCouriers(world: World, shop: Shop, random: Random): void {
  const change = (
    created: string,
    change_type_text: string,
    amount: number,
    own: { order?: StoredRetailOrder; sn?: string; remark?: string } = {},
  ) =>
    shop.freight.push({
      retail_delivery_cost_id: nextId(world),
      created,
      retail_order_id: own.order?.retail_order_id ?? 0,
      intra_code: own.order?.intra_code ?? '',
      kdn_order_sn: own.sn ?? '',
      change_type_text,
      change_amount: money(amount),
      change_remark: own.remark ?? '',
    })
  let left = 0
  for (const order of shop.retailOrders.filter((row) => row.intra_code)) {
    const after = (minutes: number) => localTime(new Date(new Date(order.created).getTime() + minutes * MINUTE))
    if (left < 30) {
      change(after(-20), '充值', 300)
      left += 300
    }
    const sn = `PS${order.retail_order_id}${1000 + random(9000)}`
    const fee = 6 + random(9) + (random(2) ? 0.5 : 0)
    change(after(6), '运费扣除', fee, { order, sn })
    const tip = random(14) ? 0 : 2
    if (tip) change(after(11), '小费', tip, { order, sn, remark: '高峰时段加价' })
    left -= fee + tip
    if (random(18) === 0) {
      change(after(90), '退还运费', -fee, { order, sn, remark: '骑手超时，平台退回' })
      left += fee
    }
  }
  shop.freight.sort((a, b) => a.created.localeCompare(b.created))
}
