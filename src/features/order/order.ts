import { multiply, sum, yuan, type Money, type Quantity } from '@/common/money'
import { documentLines } from '@/common/lines'
import { pick } from '@/common/pick'
import { sizeOf, type GoodsUnit, type InUnits, type OrderMultiples, type UnitNames, type UnitType } from '@/common/units'
import type { Finances } from '@/features/customer/customer'
import { withSubtotal } from '@/features/document/lines/line'
import type { FieldValues } from '@/features/fields/field'
import type { GoodsSku } from '@/features/goods/goods'
import type { OrderStatus, Progress, ShipMode } from './status'

/** One goods or gift line, under entry or stored. It carries every field of the goods row that it was picked from. */
export interface OrderLine extends InUnits, UnitNames, OrderMultiples {
  /** '' for a line without a specification, which prices and gift rules leave alone */
  item_sku_id: number | ''
  item_id?: number
  /** 1 base unit, 2 and 3 assist units, 4 auxiliary unit */
  type_unit: number
  /** -1 one unit, 1 several, 2 counted in an auxiliary unit and priced by the base unit */
  unit_type?: UnitType
  unit_id?: number | string
  /** quantity in the line's unit */
  total: Quantity
  /** quantity in base units */
  unit_total?: Quantity
  price: Money
  total_fee?: Money
  /** the goods' price of a base unit */
  purchase_price?: Money
  /** the auxiliary unit that its goods are counted in */
  assist_unit_id?: number | string
  /** 1 special price; missing counts as -1 */
  is_bargain?: 1 | -1
  bargain_item_id?: number
  is_gift?: 1 | -1
  /** granted by the shop's gift rules */
  is_buyFree?: boolean
  /** Its weight was entered first: the boxes follow it until they are chosen themselves. */
  isByWeight?: boolean
  /** Its price was set by hand, or chosen over another one: it stands, whatever the shop asks by now. */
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

  /** of lines that stand in a stored order */
  order_item_id?: number
  is_raw?: 1 | -1
  return_total?: Quantity
  /** 2 = short in a split order */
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
  /** the customer's */
  name: string
  total_payed: Money
  /** still to be paid */
  unpaid_money: Money
  count_item: number
  created: string
  status: OrderStatus
  stock_status: Progress
  ship_status: Progress
  /** 1 unpaid, 2 partly, 3 paid, 4 nothing to pay */
  finance_status: 1 | 2 | 3 | 4
  /** 1 placed by staff, 2 mini program, 3 phone page, 4 computer */
  type: 1 | 2 | 3 | 4
  /** 1 ordinary, 2 bundle, 3 flash sale, 4 presale, 5 group purchase, 6 points */
  order_type: 1 | 2 | 3 | 4 | 5 | 6
  pay_voucher_status: 1 | -1
  /** -1 not split into shipping bills, 1 split, 2 short */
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

/** What an order comes to, and what of it has been paid. */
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
  /** 1 not printed, 2 printed */
  print_status: 1 | 2
  /** -1 none yet */
  invoice_status: -1 | 1
  /** 3 = goods wait for their return */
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
  /** what returned goods have paid of it */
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
  /** 1 paid in full, 2 a deposit first */
  presell_type: 1 | 2
  deposit_status: number
  final_pay_status: number
  ship_time_type: 1 | 2
  ship_time: string
  final_pay_end: string
  pay_ship_day: number
  presell_paid: Money
}

/** From the pick-up point to the customer's door, if he has asked for that. */
export const homeDeliveryOf = ({ order_home_delivery: delivery }: Order): HomeDelivery | undefined =>
  delivery && 'name' in delivery ? delivery : undefined

/** Whom an invoice is made out to. */
export interface OrderInvoice extends Omit<Finances, 'finances_account'> {
  /** 1 a person, 2 a company */
  header_type: 1 | 2
}

export interface DeliveryStyle {
  id: number
  text: string
  is_default: 1 | 0
}

/** The full-reduction offer that applies, if any. */
export interface Reduction {
  reduction_order_money?: Money
  reduction_money?: Money
}

/** What the server says of lines under entry. */
export interface PricedLines {
  list: (Partial<OrderLine> & Pick<OrderLine, 'item_sku_id' | 'type_unit' | 'price' | 'total_fee'>)[]
  total_fee: Money
  reduction_info: Reduction
  tax_fee?: Money
}

/** A special price, as the goods picker lists it. */
export interface BargainGoods extends GoodsSku {
  bargain_item_id: number
  /** the unit that the special price is for */
  type_unit: number
  price: Money
  /** 0 = no limit, else `purchase_restriction` is one */
  one_number: 0 | 1
  purchase_restriction: Quantity
}

/** A unit without a price of its own costs what its base units cost. */
export const unitPrice = ({ purchase_price }: Pick<OrderLine, 'purchase_price'>, unit: GoodsUnit): Money =>
  unit.price ?? multiply(purchase_price, sizeOf(unit))

const lines = documentLines<OrderLine>({}, unitPrice)

/** Notes whether somebody has agreed on the price that a change leaves. */
const agreed =
  <Given extends unknown[]>(isAgreed: boolean, change: (...given: Given) => Partial<OrderLine>) =>
  (...given: Given): Partial<OrderLine> => ({ ...change(...given), isAgreed })

/** Quantities, prices and subtotals of order lines. */
export const orderLines = {
  ...lines,
  changePrice: agreed(true, lines.changePrice),
  changeSubtotal: agreed(true, lines.changeSubtotal),
  changeUnit: agreed(false, lines.changeUnit),
  changeTotal: (...change: Parameters<typeof lines.changeTotal>): Partial<OrderLine> => ({
    ...lines.changeTotal(...change),
    isByWeight: undefined,
  }),
}

/** The same goods in the same unit are one line; a special price stands apart. */
export const lineKey = ({ item_sku_id, type_unit, is_bargain }: Partial<OrderLine>) =>
  `${item_sku_id}/${type_unit || 1}/${is_bargain === 1}`

/** Lines of a stored order or a draft for a new one: what has become of them there, and was agreed, stays behind. */
export const newLines = (old: OrderLine[]): OrderLine[] =>
  old.map((line) => ({
    ...withSubtotal(line),
    order_item_id: undefined,
    is_raw: undefined,
    return_total: undefined,
    mark_status: undefined,
    isAgreed: undefined,
  }))

/** What a line keeps: the server isn't told its remark and fields, and may leave out that its price is a special one. */
const OWN = ['is_bargain', 'remark', 'field_list'] as const

/** The lines that the server still offers, as they are (`kept`) and at its prices (`priced`), and those that are gone. */
export function layPrices(lines: OrderLine[], { list }: PricedLines): Record<'kept' | 'priced' | 'gone', OrderLine[]> {
  const left = [...list]
  // A repeated order may hold the same goods twice: each line has a price of its own.
  const take = (line: OrderLine) => {
    // Servers may leave out whether a price is a special one.
    const index = left.findIndex((row) => lineKey({ ...row, is_bargain: row.is_bargain || line.is_bargain }) === lineKey(line))
    return index < 0 ? undefined : left.splice(index, 1)[0]
  }
  const rows = new Map(lines.map((line) => [line, take(line)]))
  const isGone = (line: OrderLine) => line.item_sku_id !== '' && !rows.get(line)
  const kept = lines.filter((line) => !isGone(line))
  return {
    kept,
    priced: kept.map((line) => ({ ...line, ...rows.get(line), ...pick(OWN, line) })),
    gone: lines.filter(isGone),
  }
}

/** What the server needs of a line to price it. Without subtotals it prices every line afresh. */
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
