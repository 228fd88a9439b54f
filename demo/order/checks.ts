import { compare, money } from '@/common/money'
import type { NewOrder } from '@/features/order/order.api'
import type { Receiver } from '@/features/order/order'
import { needRow, Refusal } from '../handlers'
import type { Shop } from '../world'
import type { PricedLine } from './prices'
import type { StoredOrder } from './tables'

export const findOrder = (shop: Shop, id: unknown): StoredOrder => needRow(shop.orders, 'order_id', id, '订单不存在')

export function checkedLines(lines: PricedLine[]): PricedLine[] {
  if (!lines.some((line) => line.is_gift !== 1)) throw new Refusal('请选择商品')
  if (lines.length > 400) throw new Refusal('单次最多提交400个商品')
  return lines
}

export function readAmount(value: unknown, name: string) {
  if (String(value ?? '').trim() && !Number.isFinite(Number(value))) throw new Refusal(`${name}格式错误`)
  if (compare(money(value), 0) < 0) throw new Refusal(`${name}不能为负数`)
  return money(value)
}

export function creatorOf(shop: Shop, id: unknown) {
  const staff = shop.staff.find((row) => row.manage_id === Number(id) && row.status === 1)
  if (!staff) throw new Refusal('下单人不存在或已停用，请重新选择')
  return { create_manage_id: staff.manage_id, create_manage_name: staff.true_name }
}

export function styleOf({ orderSettings }: Shop, id: unknown) {
  const style = needRow(orderSettings.styles, 'id', id, '请选择配送方式')
  return { ship_style: style.id, ship_style_name: style.text }
}

const RECEIVER = [
  'receiver_name',
  'receiver_mobile',
  'receiver_province',
  'receiver_province_id',
  'receiver_city',
  'receiver_city_id',
  'receiver_district',
  'receiver_district_id',
  'receiver_address',
  'receiver_lat',
  'receiver_lng',
] as const
const HEADER = [
  'header_type',
  'finances_name',
  'finances_code',
  'finances_address',
  'finances_mobile',
  'finances_bank',
  'finances_bank_card',
] as const

export const receiverOf = (form: Partial<Receiver>) =>
  Object.fromEntries(RECEIVER.map((key) => [key, form[key] ?? ''])) as unknown as Receiver
export const invoiceHeaderOf = (form: Partial<NewOrder>) =>
  Object.fromEntries(HEADER.flatMap((key) => (form[key] === undefined ? [] : [[key, form[key]]])))
