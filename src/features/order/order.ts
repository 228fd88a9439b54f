import { multiply, sum, yuan, type Money, type Quantity } from '@/common/money'
import { lineArithmetic } from '@/common/lineArithmetic'
import { pick } from '@/common/pick'
import { sizeOf, type GoodsUnit, type InUnits, type OrderMultiples, type UnitNames, type UnitType } from '@/common/units'
import type { Finances } from '@/features/customer/customer'
import { withSubtotal } from '@/features/document/lines/line'
import type { FieldValues } from '@/features/fields/field'
import type { GoodsSku } from '@/features/goods/goods'
import type { OrderStatus, Progress, ShipMode } from './status'

/** A goods or gift line of a new or a stored order. It keeps all fields of the goods row that it was picked from. */
export interface OrderLine extends InUnits, UnitNames, OrderMultiples {
  /** '' = line without a specification: the server's prices and gift rules don't apply to it */
  item_sku_id: number | ''
  item_id?: number
  /** 1 = base unit, 2 and 3 = assist units, 4 = auxiliary unit */
  type_unit: number
  /** -1 = one unit, 1 = several units, 2 = counted in an auxiliary unit and priced by the base unit */
  unit_type?: UnitType
  unit_id?: number | string
  /** quantity in the line's unit */
  total: Quantity
  /** quantity in base units */
  unit_total?: Quantity
  price: Money
  total_fee?: Money
  /** price of one base unit of the goods */
  purchase_price?: Money
  /** the auxiliary unit that its goods are counted in */
  assist_unit_id?: number | string
  /** 1 = special price; missing counts as -1 */
  is_bargain?: 1 | -1
  bargain_item_id?: number
  is_gift?: 1 | -1
  /** granted by the shop's gift rules */
  is_buyFree?: boolean
  /** The weight was entered first. The number of boxes is calculated from it until the user enters that number. */
  isByWeight?: boolean
  /** The user has set or confirmed the price. It is kept, even if the shop's price has changed since. */
  isAgreed?: boolean

  item_title: string
  sku_name?: string
  sku_sn?: string
  barcode?: string
  images?: string[]
  item_cover?: string
  remark?: string
  /** an empty list when there are none */
  field_list?: FieldValues | []

  /** only on lines of a stored order */
  order_item_id?: number
  /** 1 = the line was in the order before the user began to edit it. The app sets this itself. */
  is_raw?: 1 | -1
  return_total?: Quantity
  /** 2 = marked as out of stock, in a split order */
  mark_status?: number
  split_type?: number
  split_value?: number
  split_value_name?: string
}

/** What the order list shows of an order. */
export interface OrderRow {
  order_id: number
  order_sn: string
  order_serial_number: number
  wholesaler_id: number
  /** the customer's name */
  name: string
  total_payed: Money
  unpaid_money: Money
  count_item: number
  created: string
  status: OrderStatus
  stock_status: Progress
  ship_status: Progress
  /** 1 = unpaid, 2 = partly paid, 3 = paid, 4 = nothing to pay */
  finance_status: 1 | 2 | 3 | 4
  /** placed: 1 = by staff, 2 = in the mini program, 3 = on the mobile website, 4 = on a computer */
  type: 1 | 2 | 3 | 4
  /** 1 = ordinary, 2 = bundle, 3 = flash sale, 4 = presale, 5 = group purchase, 6 = paid with points */
  order_type: 1 | 2 | 3 | 4 | 5 | 6
  pay_voucher_status: 1 | -1
  /** -1 = not split into shipping bills, 1 = split, 2 = split, with goods marked as out of stock */
  mark_status: -1 | 1 | 2
}

export interface Receiver {
  receiver_name: string
  receiver_mobile: string
  receiver_province: string
  receiver_province_id: number | ''
  receiver_city: string
  receiver_city_id: number | ''
  receiver_district: string
  receiver_district_id: number | ''
  receiver_address: string
  receiver_lat: number | ''
  receiver_lng: number | ''
}

/** The total of an order (`total_payed`), the amounts that it is calculated from, and how much of it is paid. */
export interface OrderMoney {
  ship_money: Money
  coupon_money: Money
  order_reduction_money: Money
  integral_money: Money
  integral_num: number
  discount_money: Money
  tax_rate: string
  /** 1 = the prices include the tax */
  item_have_tax: 1 | -1
  tax_fee: Money
  total_payed: Money
  paid_money: Money
  unpaid_money: Money
}

/** The full record of a stored order. */
export interface Order extends OrderRow, OrderMoney, Receiver, Omit<PickupPoint, 'carry_id'> {
  manage_id: number
  manage_name: string
  create_manage_id: number
  create_manage_name: string
  accounting_date: string
  /** when it was completed */
  complated: string
  /** 1 = not printed, 2 = printed */
  print_status: 1 | 2
  /** -1 = not issued yet */
  invoice_status: -1 | 1
  /** 3 = the customer has asked to return goods */
  return_status: number
  is_can_return_order: 1 | -1
  return_order_sn: string[]
  return_order: { return_order_sn: string; return_order_id: number }[]

  ship_mode: ShipMode
  ship_style: number | ''
  ship_style_name: string
  carry_id: number | ''
  consignee_name: string
  consignee_mobile: string
  order_home_delivery: HomeDelivery | []
  order_presell: PresellProgress | []

  is_invoice: 1 | 0
  invoice_type: string | number
  /** value of the returned goods, deducted from what the customer owes */
  return_money?: Money

  receiver_remark: string
  /** an empty list when there are none */
  field_list: FieldValues | []
}

export interface PickupPoint {
  carry_id: number
  carry_name: string
  carry_contact: string
  carry_mobile: string
  province_name: string
  city_name: string
  district_name: string
  address: string
}

export interface HomeDelivery {
  name: string
  contact: string
  mobile: string
  province: string
  city: string
  district: string
  address: string
}

export interface PresellProgress {
  /** 1 = full payment, 2 = deposit first */
  presell_type: 1 | 2
  /** 2 = paid */
  deposit_status: number
  /** 3 = paid */
  final_pay_status: number
  /** ships: 1 = at `ship_time`, 2 = `pay_ship_day` days after `final_pay_end` */
  ship_time_type: 1 | 2
  ship_time: string
  final_pay_end: string
  pay_ship_day: number
  presell_paid: Money
}

/** Returns the address for delivery from the pick-up point to the customer's door. `undefined`: not requested. */
export const homeDeliveryOf = ({ order_home_delivery: delivery }: Order): HomeDelivery | undefined =>
  delivery && 'name' in delivery ? delivery : undefined

/** Whom an invoice is made out to. */
export interface OrderInvoice extends Omit<Finances, 'finances_account'> {
  /** 1 = person, 2 = company */
  header_type: 1 | 2
}

export interface DeliveryStyle {
  id: number
  text: string
  is_default: 1 | 0
}

/** The shop's offer that lowers the total of large orders ("100 off for 1000 or more"). Empty if none applies. */
export interface Reduction {
  reduction_order_money?: Money
  reduction_money?: Money
}

/** The server's prices for the lines of a new order. */
export interface PricedLines {
  list: (Partial<OrderLine> & Pick<OrderLine, 'item_sku_id' | 'type_unit' | 'price' | 'total_fee'>)[]
  total_fee: Money
  reduction_info: Reduction
  tax_fee?: Money
}

/** Goods at a special price, as the goods picker lists them. */
export interface BargainGoods extends GoodsSku {
  bargain_item_id: number
  /** the unit that the special price is for */
  type_unit: number
  price: Money
  /** 1 = the quantity is limited to `purchase_restriction`, 0 = no limit */
  one_number: 0 | 1
  purchase_restriction: Quantity
}

/** Returns the price of a unit. If the unit has no price of its own, it is calculated from the price of a base unit. */
export const unitPrice = ({ purchase_price }: Pick<OrderLine, 'purchase_price'>, unit: GoodsUnit): Money =>
  unit.price ?? multiply(purchase_price, sizeOf(unit))

const lines = lineArithmetic<OrderLine>({}, unitPrice)

/** Wraps a function that changes a line, so that it also sets `isAgreed`. */
const settingAgreed =
  <Given extends unknown[]>(isAgreed: boolean, change: (...given: Given) => Partial<OrderLine>) =>
  (...given: Given): Partial<OrderLine> => ({ ...change(...given), isAgreed })

/** Quantities, prices and subtotals of order lines. */
export const orderLines = {
  ...lines,
  changePrice: settingAgreed(true, lines.changePrice),
  changeSubtotal: settingAgreed(true, lines.changeSubtotal),
  changeUnit: settingAgreed(false, lines.changeUnit),
  changeTotal: (...change: Parameters<typeof lines.changeTotal>): Partial<OrderLine> => ({
    ...lines.changeTotal(...change),
    isByWeight: undefined,
  }),
}

/** Returns the same key for the same goods in the same unit. Goods at a special price have a key of their own. */
export const lineKey = ({ item_sku_id, type_unit, is_bargain }: Partial<OrderLine>) =>
  `${item_sku_id}/${type_unit || 1}/${is_bargain === 1}`

/** Copies the lines of an old order or a draft for a new order, without ids, returns and marks. Prices no longer count as agreed. */
export const newLines = (old: OrderLine[]): OrderLine[] =>
  old.map((line) => ({
    ...withSubtotal(line),
    order_item_id: undefined,
    is_raw: undefined,
    return_total: undefined,
    mark_status: undefined,
    isAgreed: undefined,
  }))

/**
 * Fields that a line keeps when it takes the server's prices: `remark` and `field_list` aren't sent to the server, and
 * `is_bargain` may be missing in its reply.
 */
const KEPT_FIELDS = ['is_bargain', 'remark', 'field_list'] as const

/**
 * Compares lines with the server's prices. `kept`: the lines that the server still offers, unchanged. `priced`: the same lines
 * at the server's prices. `unavailable`: the lines that it no longer offers.
 */
export function matchPrices(lines: OrderLine[], { list }: PricedLines): Record<'kept' | 'priced' | 'unavailable', OrderLine[]> {
  const unmatched = [...list]
  // A repeated order may contain the same goods twice, so each line takes a row of its own.
  const takeRow = (line: OrderLine) => {
    // Some servers leave out `is_bargain`.
    const index = unmatched.findIndex((row) => lineKey({ ...row, is_bargain: row.is_bargain || line.is_bargain }) === lineKey(line))
    return index < 0 ? undefined : unmatched.splice(index, 1)[0]
  }
  const rows = new Map(lines.map((line) => [line, takeRow(line)]))
  const isUnavailable = (line: OrderLine) => line.item_sku_id !== '' && !rows.get(line)
  const kept = lines.filter((line) => !isUnavailable(line))
  return {
    kept,
    priced: kept.map((line) => ({ ...line, ...rows.get(line), ...pick(KEPT_FIELDS, line) })),
    unavailable: lines.filter(isUnavailable),
  }
}

/** Returns what the server needs to price a line. Without the subtotal, the server uses its current price. */
export const priceRow = (line: OrderLine, hasSubtotal: boolean) => ({
  is_bargain: line.is_bargain || -1,
  item_sku_id: line.item_sku_id,
  type_unit: line.type_unit,
  total: line.total,
  unit_total: line.unit_total,
  is_gift: -1,
  ...(hasSubtotal && { total_fee: line.total_fee }),
})

/** The sum of the subtotals with 2 decimals; gifts cost nothing. */
export const goodsAmount = (goods: OrderLine[]): string => yuan(sum(goods, (line) => line.total_fee))
