import { compare, divide, isZero, money, multiply, quantity, roundMoney, subtract, sum, type Money, type Quantity } from '@/common/money'
import { AUXILIARY_UNIT, UnitType, inChosenUnit, pricedQuantity } from '@/common/units'
import type { Sku } from '@/features/goods/goods'
import type { OrderLine } from '@/features/order/order'
import { readJson } from '../requestParams'
import { needRow, Refusal } from '../handlers'
import type { Shop } from '../world'
import type { StoredCustomer } from '../customer/tables'
import { goodsOf, salesWarehouses, skuName, skusOf, unitsIn } from '../goods/records'
import { pricedUnits, skuRow } from '../goods/rows'
import type { StoredGoods } from '../goods/tables'
import { stockAt } from '../ledger/stock'
import { isHidden } from '../price/shields'
import type { StoredLine, StoredOrder } from './tables'

/** A line as the phone sends it. */
export type SentOrderLine = Partial<Omit<StoredLine, 'item_sku_id'>> & { item_sku_id?: number | '' }

function findSku(shop: Shop, id: unknown): { goods: StoredGoods; sku: Sku } {
  const goods = goodsOf(shop, Number(id))
  const sku = goods && skusOf(goods).find((row) => row.item_sku_id === Number(id))
  if (sku) return { goods, sku }
  const sold = shop.orders.flatMap((order) => order.lines).find((line) => line.item_sku_id === Number(id))
  throw new Refusal(`${sold?.item_title ?? '商品'}不存在或已删除`)
}

export function readLines(text: string): SentOrderLine[] {
  const lines = readJson(text)
  if (Array.isArray(lines)) return lines as SentOrderLine[]
  throw new Refusal('商品数据格式错误')
}

/** Lines that were in the order before keep their `order_item_id`. */
export type PricedLine = Omit<StoredLine, 'order_item_id' | 'warehouse_id' | 'mark_status'> & Partial<Pick<StoredLine, 'order_item_id'>>

/**
 * Returns a sent line with the goods, units and price that the server has for it. A price that was sent counts only with
 * `canSetPrice`, which is the shop's setting by default, and never for gifts and special prices.
 */
export function priceLine(
  shop: Shop,
  customer: StoredCustomer,
  sent: SentOrderLine,
  canSetPrice = shop.info.order_edit_price === 1,
): PricedLine {
  const { goods, sku } = findSku(shop, sent.item_sku_id)
  const type_unit = Number(sent.type_unit) || 1
  const total = quantity(sent.total)
  const unit_total =
    type_unit === AUXILIARY_UNIT && !isZero(sent.unit_total) ? quantity(sent.unit_total) : multiply(total, unitsIn(goods, type_unit))
  const counted = pricedQuantity({ type_unit, total, unit_total })
  const units = pricedUnits(shop, goods, sku, customer, counted)
  const unit = units.find((other) => other.type_unit === type_unit)
  if (!hasUnit(goods, units, type_unit)) throw new Refusal(`${goods.title}没有该单位`)
  if (compare(total, 0) <= 0) throw new Refusal(`${goods.title}的数量必须大于0`)

  const is_gift = Number(sent.is_gift) === 1 ? 1 : -1
  const bargain = Number(sent.is_bargain) === 1 && is_gift === -1 ? findBargain(shop, sent, goods) : undefined
  const usual = bargain?.price ?? unit?.price ?? units[0].price
  const isOpen = canSetPrice && !bargain && is_gift === -1
  const total_fee = isOpen && sent.total_fee !== undefined ? roundMoney(sent.total_fee) : undefined
  const own = isOpen && sent.price !== undefined ? money(sent.price) : total_fee && roundMoney(divide(total_fee, counted))
  const price = own ?? usual
  if (compare(price, 0) < 0) throw new Refusal(`${goods.title}的单价不能为负数`)

  return {
    item_id: goods.item_id,
    item_sku_id: sku.item_sku_id,
    item_title: goods.title,
    sku_name: skuName(sku),
    sku_sn: sku.sku_sn,
    type_unit,
    unit_name: unit?.name ?? goods.unit_name,
    total,
    unit_total,
    price,
    total_fee: is_gift === 1 ? money(0) : (total_fee ?? roundMoney(multiply(price, counted))),
    is_gift,
    is_bargain: bargain ? 1 : -1,
    bargain_item_id: bargain?.bargain_item_id,
    remark: sent.remark,
    field_list: sent.field_list,
    out_total: quantity(0),
    ship_total: quantity(0),
  }
}

/**
 * Returns an edited line of a stored order. What was agreed stays valid, even if the goods have changed or been deleted since:
 * the size of the unit as long as the quantity stays the same, and a special price as long as the quantity doesn't grow.
 */
export function priceEditedLine(shop: Shop, customer: StoredCustomer, sent: SentOrderLine, held?: StoredLine): PricedLine {
  const { order_item_id } = sent
  const type_unit = Number(sent.type_unit) || 1
  const total = quantity(sent.total)
  const more = held ? compare(total, held.total) : 1
  const isSame = held?.item_sku_id === Number(sent.item_sku_id) && held.type_unit === type_unit
  if (!held || !isSame || (held.is_bargain === 1 && more > 0)) return { ...priceLine(shop, customer, sent, true), order_item_id }
  if (compare(total, 0) <= 0) throw new Refusal(`${held.item_title}的数量必须大于0`)

  const goods = goodsOf(shop, held.item_sku_id)
  const size = goods ? unitsIn(goods, type_unit) : divide(held.unit_total, held.total)
  const isWeighed = type_unit === AUXILIARY_UNIT && !isZero(sent.unit_total)
  const unit_total = isWeighed ? quantity(sent.unit_total) : more ? multiply(total, size) : held.unit_total
  const isOpen = held.is_bargain !== 1 && held.is_gift !== 1
  const price = isOpen && sent.price !== undefined ? money(sent.price) : held.price
  if (compare(price, 0) < 0) throw new Refusal(`${held.item_title}的单价不能为负数`)
  const worth = roundMoney(multiply(price, pricedQuantity({ type_unit, total, unit_total })))
  const isUntouched = !more && !compare(unit_total, held.unit_total) && !compare(price, held.price)
  const own = isOpen && sent.total_fee !== undefined ? roundMoney(sent.total_fee) : isUntouched ? held.total_fee : worth
  const total_fee = held.is_gift === 1 ? money(0) : own
  return { ...held, total, unit_total, price, total_fee, remark: sent.remark, field_list: sent.field_list }
}

/** Adds the catalogue's details to a line, with the prices of a customer if one is given. */
export function shownLine<T extends PricedLine>(shop: Shop, line: T, customer?: StoredCustomer): T & OrderLine {
  const goods = shop.goods.find((row) => row.item_id === line.item_id)
  const sku = goods?.sku.find((row) => row.item_sku_id === line.item_sku_id)
  if (!goods || !sku) return line
  const row = skuRow(shop, goods, sku, customer)
  return {
    ...row,
    item_cover: row.thumb,
    base_unit_name: row.unit_name,
    assist1_name: row.assist1_unit_name,
    assist2_name: row.assist2_unit_name,
    unit_id: row.unit_info.find((unit) => unit.type_unit === line.type_unit)?.unit_id ?? row.assist_unit_id,
    ...line,
  }
}

const bargainOf = (shop: Shop, { item_sku_id, type_unit }: SentOrderLine) =>
  shop.bargains.find((row) => row.item_sku_id === Number(item_sku_id) && row.type_unit === (Number(type_unit) || 1))

/** Returns whether a customer can still order the goods in the unit of the line, and at its special price if it has one. */
export function isOffered(shop: Shop, customer: StoredCustomer, line: SentOrderLine): boolean {
  const goods = goodsOf(shop, Number(line.item_sku_id))
  const sku = goods && skusOf(goods).find((row) => row.item_sku_id === Number(line.item_sku_id))
  if (!sku || goods.check_status !== 1 || isHidden(shop, customer, goods.item_id)) return false
  return (
    hasUnit(goods, pricedUnits(shop, goods, sku), Number(line.type_unit) || 1) &&
    (Number(line.is_bargain) !== 1 || Boolean(bargainOf(shop, line)))
  )
}

const hasUnit = ({ unit_type }: StoredGoods, units: { type_unit: number }[], type_unit: number) =>
  type_unit === AUXILIARY_UNIT ? unit_type === UnitType.auxiliary : units.some((unit) => unit.type_unit === type_unit)

function findBargain(shop: Shop, sent: SentOrderLine, goods: StoredGoods) {
  const found = bargainOf(shop, sent)
  if (!found) throw new Refusal(`${goods.title}的特价已结束`)
  if (found.one_number && compare(quantity(sent.total), found.purchase_restriction) > 0) {
    throw new Refusal(`${goods.title}限购${Number(found.purchase_restriction)}`)
  }
  return found
}

/** Returns the largest reduction that the shop grants for this amount of goods. */
export const reductionOf = ({ orderSettings }: Shop, amount: Money) =>
  orderSettings.reductions
    .filter((offer) => compare(amount, offer.reduction_order_money) >= 0)
    .sort((a, b) => compare(b.reduction_money, a.reduction_money))[0]

/** Returns the tax rate of a new order; 0 without an invoice. */
export function taxFor({ orderSettings: { invoice } }: Shop, is_invoice: unknown, invoice_type: unknown): Tax {
  const kind = is_invoice ? invoice.invoice_config[String(invoice_type)] : undefined
  return { tax_rate: kind?.is_select ? kind.tax_rate : '0.00', item_have_tax: invoice.item_have_tax }
}

export type Tax = Pick<StoredOrder, 'tax_rate' | 'item_have_tax'>

/** Returns the tax that is added to an amount, or that is already part of it if prices include tax (`item_have_tax` 1). */
export function taxOn(amount: Money, { tax_rate, item_have_tax }: Tax): Money {
  const percent = Number(tax_rate)
  const whole = item_have_tax === 1 ? 100 + percent : 100
  return roundMoney(divide(multiply(amount, percent), whole))
}

export function freightOf({ orderSettings }: Shop, styleId: unknown, amount: Money): Money {
  const style = needRow(orderSettings.styles, 'id', styleId, '配送方式不存在')
  return !isZero(style.free_from) && compare(amount, style.free_from) >= 0 ? money(0) : style.freight
}

/** Converts base units to the unit that goods are ordered in: boxes for weighed goods, base units for all others. */
export function inOrderUnit({ info }: Shop, goods: StoredGoods, unit_total: Quantity) {
  if (goods.unit_type !== UnitType.auxiliary) return { type_unit: 1, total: unit_total }
  const type_unit = AUXILIARY_UNIT
  return { type_unit, unit_total, total: inChosenUnit({ ...goods, type_unit }, unit_total, info.item_num_accuracy) }
}

/**
 * Returns the gifts that the shop's rules add to an order. Gifts that aren't available are left out, because users can't remove
 * a gift from the order.
 */
export function giftsFor(shop: Shop, customer: StoredCustomer, lines: SentOrderLine[]): PricedLine[] {
  const bought = lines.filter((line) => line.item_sku_id).map((line) => priceLine(shop, customer, line))
  return shop.orderSettings.gifts.flatMap((rule) => {
    const total = sum(
      bought.filter((line) => line.item_sku_id === rule.item_sku_id),
      (line) => line.unit_total,
    )
    const times = Math.floor(Number(divide(total, rule.buy)))
    const goods = goodsOf(shop, rule.gift_sku_id)
    if (!times || !goods) return []
    const sent = { item_sku_id: rule.gift_sku_id, is_gift: 1, ...inOrderUnit(shop, goods, quantity(times)) } as const
    if (!isOffered(shop, customer, sent)) return []
    const gift = priceLine(shop, customer, sent)
    const taken = sum([...bought, gift], (line) => (line.item_sku_id === gift.item_sku_id ? line.unit_total : undefined))
    return isInStock(shop, gift.item_sku_id, taken) ? [gift] : []
  })
}

const isInStock = (shop: Shop, item_sku_id: number, total: Quantity) =>
  shop.info.exceed_inventory_stockout === 1 ||
  salesWarehouses(shop).some(({ warehouse_id }) => {
    const row = stockAt(shop, { warehouse_id, item_sku_id })
    return compare(subtract(row?.stock, row?.locked), total) >= 0
  })

export const goodsAmountOf = (lines: { total_fee?: Money }[]): Money => roundMoney(sum(lines, (line) => line.total_fee))
