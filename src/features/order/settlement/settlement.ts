import { add, compare, money, subtract, type Money } from '@/common/money'
import { today } from '@/common/dates'
import { pick } from '@/common/pick'
import type { Customer } from '@/features/customer/customer'
import { isEmpty, type CustomField } from '@/features/fields/field'
import type { Fault } from '@/ui/faults'
import { receiverOf } from '../address/address'
import type { NewOrder } from '../order.api'
import type { Order, OrderLine, PricedLines, Receiver } from '../order'
import { ShipMode } from '../status'

/** The form of the settlement page. The rest of the order comes from its lines and its customer. */
export type Settlement = Omit<NewOrder, 'wholesaler_id' | 'item_info'>

export interface DeliveryRules {
  /** 1 = the shop's default style is taken at once */
  ship_type?: number
  /** 1 = a delivery needs an address. With a `ship_type` other than 1, it always does. */
  is_address_status: number
  styles: { id: number }[]
}

/** The default receiver: the customer's contact, phone and address. */
const defaultReceiver = ({ contact_name, mobile, receiver_address }: Partial<Customer> = {}): Receiver =>
  receiverOf({ ...receiver_address, name: contact_name || mobile, mobile })

/** Updates a form begun earlier when the customer's name, phone or address has changed. What the user has typed stays. */
export function updateReceiver(form: Settlement, before: Customer, now: Customer): void {
  const [old, fresh] = [defaultReceiver(before), defaultReceiver(now)]
  const { receiver_name, receiver_mobile, ...address } = fresh
  for (const part of [{ receiver_name }, { receiver_mobile }, address] as Partial<Receiver>[]) {
    const isOwn = Object.keys(part).some((name) => String(form[name as keyof Receiver]) !== String(old[name as keyof Receiver]))
    if (!isOwn) Object.assign(form, part)
  }
}

/** Returns the form that the settlement of a customer's order starts with. */
export function startSettlement(
  customer: Customer | undefined,
  creator: Pick<NewOrder, 'create_manage_id' | 'create_manage_name'>,
): Settlement {
  return {
    accounting_date: '',
    invoice_type: 0,
    is_invoice: 0,
    finances_name: '',
    discount_money: '',
    ship_money: '',
    ship_style: '',
    ship_mode: ShipMode.delivery,
    ...defaultReceiver(customer),
    sync_wholesaler_address: -1,
    receiver_remark: '',
    field_list: {},
    carry_id: '',
    consignee_name: '',
    consignee_mobile: '',
    ...creator,
  }
}

/** Returns the total of an order. Pick-up orders have no freight. Tax is only added to prices that don't include it. */
export function totalOf(goods: Money, form: Settlement, priced: PricedLines | undefined, item_have_tax: number): Money {
  const freight = form.ship_mode === ShipMode.pickUp ? money(0) : money(form.ship_money)
  const tax = form.is_invoice === 1 && item_have_tax === -1 ? money(priced?.tax_fee) : money(0)
  return subtract(add(goods, freight, tax), add(money(form.discount_money), money(priced?.reduction_info.reduction_money)))
}

/** Returns the first problem that prevents placing the order, and the field where the user can solve it. */
export function settlementProblem(
  form: Settlement,
  { ship_type, is_address_status, styles }: DeliveryRules,
  total: Money,
  fields: CustomField[] = [],
): Fault | undefined {
  const hasAddress = Boolean(form.receiver_address.trim())
  if (form.ship_mode === ShipMode.pickUp) {
    if (!form.carry_id) return { field: 'carry_id', message: '请选择自提点' }
    if (!form.consignee_name.trim()) return { field: 'consignee', message: '请填写提货人姓名' }
    if (!form.consignee_mobile.trim()) return { field: 'consignee', message: '请填写提货人电话' }
  } else {
    // Style 1: the customer fetches the goods.
    const isAddressOptional = ship_type === 1 && (is_address_status !== 1 || Number(form.ship_style) === 1)
    const address = (message: string) => ({ field: 'receiver', message })
    if (!hasAddress && !isAddressOptional) return address('请选择收货地址')
    if (hasAddress && !form.receiver_name.trim()) return address('请填写收货人姓名')
    if (hasAddress && !form.receiver_mobile.trim()) return address('请填写收货人电话')
    if (!form.ship_style && (ship_type !== 1 || styles.length)) return { field: 'ship_style', message: '请选择配送方式' }
  }
  const missing = fields.find(({ is_required, is_edit, field_key }) => is_required && is_edit && isEmpty(form.field_list[field_key]))
  if (missing) return { field: missing.field_key, message: `${missing.field_name}不能为空` }
  if (compare(total, 0) < 0) return '下单金额不能为负数'
}

const LINE_FIELDS = ['item_sku_id', 'type_unit', 'total', 'price', 'unit_total', 'remark', 'field_list'] as const

/** Returns the order as it is sent. Fields of the delivery type that wasn't chosen are reset. */
export function orderOf(form: Settlement, wholesaler_id: number, goods: OrderLine[], gifts: OrderLine[]): NewOrder {
  const lines = [
    ...goods.map((line) => ({ ...pick(LINE_FIELDS, line), total_fee: line.total_fee, is_bargain: line.is_bargain, is_gift: -1 })),
    ...gifts.map((line) => ({ ...pick(LINE_FIELDS, line), is_gift: 1, is_bargain: -1 })),
  ]
  return {
    ...form,
    accounting_date: form.accounting_date || today(),
    ...(form.ship_mode === ShipMode.pickUp
      ? { ship_style: '1', ship_money: '0' }
      : { carry_id: 0, consignee_name: '', consignee_mobile: '' }),
    wholesaler_id,
    item_info: JSON.stringify(lines),
  }
}

const ADDRESS_FIELDS = ['receiver_province', 'receiver_city', 'receiver_district', 'receiver_address'] as const

/** Returns where an open order is delivered, if its place or delivery style differs from the new order. `undefined`: no difference. */
export function differingDestination(wanted: NewOrder, open: Order): string | undefined {
  const isSame = (...fields: (keyof NewOrder & keyof Order)[]) =>
    fields.every((field) => String(wanted[field] ?? '') === String(open[field] ?? ''))
  if (open.ship_mode === ShipMode.pickUp) return isSame('ship_mode', 'carry_id') ? undefined : open.carry_name
  if (isSame('ship_mode', 'ship_style', ...ADDRESS_FIELDS)) return
  const isNear = isSame(...ADDRESS_FIELDS.slice(0, 3))
  const address = isNear ? open.receiver_address : ADDRESS_FIELDS.map((field) => open[field]).join('')
  return isSame('ship_style') ? address : `${address}（${open.ship_style_name}）`
}
