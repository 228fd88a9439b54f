import { defineStore } from 'pinia'
import { computed, reactive, ref, shallowReactive, shallowRef } from 'vue'
import { pick } from '@/common/pick'
import { UnitType } from '@/common/units'
import type { Customer } from '@/features/customer/customer'
import { deepCopy } from '@/features/document/openDocuments'
import { manageDocuments } from '@/features/document/manageDocuments'
import type { EnteredKind } from '@/features/document/kind'
import type { CustomField } from '@/features/fields/field'
import type { Carry } from '@/features/place/place'
import { useUserStore } from '@/features/session/user.store'
import type { RequestOptions } from '@/kit/request'
import { fitQuantity } from './lines/fitQuantity'
import * as api from './order.api'
import { lineKey, newLines, orderLines, priceRow, type OrderLine, type Order, type PricedLines, type Reduction } from './order'
import { offersOf } from './lines/picking'
import { updateReceiver, type Settlement } from './settlement/settlement'
import { storedOrder } from './stored'

/** The data of a new order, except for its lines. */
export interface OrderHead {
  customer?: Customer
  /** staff member who placed the order that this one repeats */
  creator?: Creator
  settlement?: SettlementState
  /** The goods come from a draft, an earlier order or before a reload. Prices may have changed since, and goods may no longer be sold. */
  isTakenUp?: true
}

/** What the user has entered on the settlement (checkout) page. It is kept when they go back to the goods. */
export interface SettlementState {
  form: Settlement
  /** as typed by the user; `undefined`: the server calculates it */
  freight?: string
  point?: Carry
}

export interface Creator {
  create_manage_id: number
  create_manage_name: string
}

export interface OrderStart extends Pick<OrderHead, 'customer' | 'creator'> {
  goods?: OrderLine[]
  gifts?: OrderLine[]
  /** if staff may set prices: 1 = keep the lines' prices, 0 = use current prices, `undefined` = ask the user */
  keepPrice?: 0 | 1
  /** continues this draft, which is kept until the order is stored or discarded */
  draft?: number
  /** replaces the current page */
  replace?: boolean
  /** once the order is stored, Back leads to the current page */
  returnsToPrevious?: 1
}

/** The only customer data that a draft stores, because the phone may get lost. The rest is loaded when the draft is continued. */
const DRAFT_CUSTOMER_FIELDS = ['wholesaler_id', 'name', 'contact_name', 'mobile', 'receiver_address'] as const

export const orderKind: EnteredKind<OrderHead, OrderLine, Order> = {
  ...storedOrder,
  entry: {
    route: 'pages/order/order-add/index',
    right: 'add_order',
    hasDraftsPage: true,
    blank: () => ({}),
    // If the customer was refused, the order has goods but no customer: the draft then stays as last saved.
    headToSave: ({ customer, ...head }) => customer && { ...head, customer: pick(DRAFT_CUSTOMER_FIELDS, customer) as Customer },
    picker: 'pages/order/order-goods-add/index',
    goods: ({ customer }, isGift) =>
      customer
        ? { list: api.customerPriceList, query: { wholesaler_id: customer.wholesaler_id, source: 1, is_gift: isGift ? 1 : 0 } }
        : '请先选择客户',
    offers: (goods, _, isGift) => offersOf(goods, isGift),
    keyOf: lineKey,
    lines: orderLines,
    edits: {
      // In a stored order, a special price was agreed for exactly this quantity.
      total: (line, { isStored }) => !(isStored && line.is_bargain === 1 && line.is_raw === 1),
      price: (line, { isStored }) => line.is_bargain !== 1 && (isStored || useUserStore().shop?.order_edit_price === 1),
    },
    fit: (wanted, line, { isStored }) => (isStored || line.unit_type === UnitType.auxiliary ? wanted : fitQuantity(wanted, line)),
  },
}

export const orderDocuments = manageDocuments(orderKind)

export const useOrderStore = defineStore('order', () => {
  const user = useUserStore()
  const documents = orderDocuments
  const head = computed(() => documents.current.value?.head)
  const goods = computed(() => documents.current.value?.goods ?? [])
  /** The server's reductions, by the list of goods that they were calculated for. */
  const reductions = shallowReactive(new WeakMap<OrderLine[], Reduction | undefined>())

  const startOrder = ({ customer, goods = [], gifts = [], creator, ...how }: OrderStart = {}) =>
    documents.start({ head: { customer: withFields(customer), creator }, goods: newLines(goods), gifts: newLines(gifts) }, how)

  /** Begins the order of the entry page. Agreed prices are kept after a reload, but not when a draft is continued. */
  function beginOrder(page: Parameters<typeof documents.open>[0]): void {
    const doc = documents.open(page)
    if (documents.hasInitialGoods(doc)) doc.goods = newLines(doc.goods)
    doc.head.isTakenUp = doc.goods.length > 0 || undefined
  }

  const change = (fields: Partial<OrderHead>) => void (head.value && Object.assign(head.value, fields))

  /** Returns the settlement that the user has begun, or starts one. */
  function getSettlement(start: () => Settlement): SettlementState {
    if (!head.value) return reactive({ form: start() })
    head.value.settlement ??= { form: start() }
    return head.value.settlement
  }

  function setCustomerInfo(customer: Customer): void {
    const known = head.value?.customer
    const isSame = customer.wholesaler_id === known?.wholesaler_id
    if (isSame && head.value?.settlement) updateReceiver(head.value.settlement.form, known!, customer)
    change({ customer: withFields(customer), ...(!isSame && { settlement: undefined }) })
  }

  /** Replaces the goods or the gifts. For goods priced by the server, `reduction` is the `reduction_info` of the same reply. */
  function setActiveGoods({ arr, isGift = 0, reduction }: { arr: OrderLine[]; isGift?: 0 | 1; reduction?: Reduction }): void {
    if (!documents.current.value) return
    documents.current.value[isGift ? 'gifts' : 'goods'] = deepCopy(arr)
    if (!isGift) setReduction(reduction)
  }

  const setReduction = (reduction?: Reduction) => void reductions.set(goods.value, reduction)

  function clearActiveGoods(): void {
    setActiveGoods({ arr: [] })
    setActiveGoods({ arr: [], isGift: 1 })
    change({ settlement: undefined })
  }

  /** Asks the server to price lines. `isInitLoad` leaves out their subtotals, so that the server uses its current prices. */
  async function orderPrice(order: {
    arr: OrderLine[]
    wholesaler_id: number
    isInitLoad?: boolean
    invoice?: { is_invoice: number; invoice_type: number | string }
  }): Promise<PricedLines> {
    const rows = order.arr.map((line) => priceRow(line, !order.isInitLoad))
    const { data } = await api.orderPrice({ wholesaler_id: order.wholesaler_id, item_info: JSON.stringify(rows), ...order.invoice })
    return data
  }

  // ——— the shop's custom fields for orders ———

  const orderField = shallowRef<CustomField[]>([])
  const orderItemField = shallowRef<CustomField[]>([])

  async function getOrderField(options: RequestOptions = { hideMsg: true }): Promise<void> {
    orderField.value = (await api.fieldOrder({}, options)).data
  }

  async function getOrderItemField(options: RequestOptions = { hideMsg: true }): Promise<void> {
    orderItemField.value = (await api.fieldOrderItemList({}, options)).data
  }

  return {
    startOrder,
    beginOrder,
    isOpen: documents.isOpen,
    activeCustomerInfo: computed(() => head.value?.customer),
    activeGoodsList: goods,
    activeGiftsList: computed(() => documents.current.value?.gifts ?? []),
    /** `undefined` until the server has priced the current goods. */
    reduction: computed(() => reductions.get(goods.value)),
    creator: computed(() => head.value?.creator),
    isTakenUp: computed({
      get: () => head.value?.isTakenUp === true,
      set: (is) => change({ isTakenUp: is || undefined }),
    }),
    getSettlement,
    setCustomerInfo,
    clearCustomerInfo: () => change({ customer: undefined }),
    setActiveGoods,
    setReduction,
    clearActiveGoods,
    orderPrice,

    /** The goods picker's choice "仅显示有库存的商品", remembered while the app runs. */
    isStockSale: ref(false),

    orderField,
    orderItemField,
    getOrderField,
    getOrderItemField,
    orderFieldOpenStatus: computed(() => user.fieldOpenStatus && orderField.value.length > 0),
    orderItemFieldOpenStatus: computed(() => user.fieldOpenStatus && orderItemField.value.length > 0),
  }
})

/** The server sends an empty list when a customer has no custom values. */
function withFields(customer?: Customer): Customer | undefined {
  return customer && { ...customer, field_list: Array.isArray(customer.field_list) ? {} : customer.field_list }
}
