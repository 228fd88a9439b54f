import { defineStore } from 'pinia'
import { computed, reactive, ref, shallowReactive, shallowRef, watch } from 'vue'
import type { Customer } from '@/features/customer/customer'
import type { CustomField } from '@/features/fields/field'
import type { Carry } from '@/features/organiser/organiser'
import { useUserStore } from '@/features/session/user.store'
import { useDrafts } from '@/kit/drafts'
import { navigateTo, redirectTo, type usePage } from '@/kit/pages'
import * as api from './order.api'
import { newLines, priceRow, pushLines, type OrderLine, type PricedLines, type Reduction } from './order'
import type { Settlement } from './settlement/settlement'

/**
 * Orders under entry are a stack of working copies, one for each page that enters or edits an order. Every operation
 * works on the top one, so that an order opened above an unfinished one never touches it.
 *
 * Starting an order, from any screen:
 *   useOrderStore().startOrder({ customer, goods, gifts })
 * A page that enters or edits an order begins a copy in its setup; it ends with the page:
 *   order.beginOrder(page)                            // the entry page: what was started, or its draft after a reload
 *   order.beginCopy(page, { goods, gifts, customer }) // the goods editor of a stored order
 * Pages above it (pickers, editors, settlement) read `activeGoodsList` … and write whole lists back with
 * `setActiveGoods`. After a reload there is no copy beneath them: `useOpenOrder(page)` leads back to the entry page,
 * which finds its order again.
 *
 * The lists are plain and never change in place: `structuredClone(order.activeGoodsList)` gives lines to work on, and
 * what is handed in is copied.
 *
 * A new order keeps its draft up to date by itself while it has goods. `closeOrder()` removes it, once the order is
 * stored or discarded; leaving in any other way keeps it.
 */
export interface OrderCopy {
  customer?: Customer
  goods: OrderLine[]
  gifts: OrderLine[]
  /** What the server takes off these goods. Missing until it has priced them as they are. */
  reduction?: Reduction
  /** who placed the order that this one repeats */
  creator?: Creator
  /** Sent without an answer so far: it may stand at the server. */
  isSent?: boolean
  settlement?: Settling
  /** key of its draft; stored orders have none */
  created?: number
  /** Stored or discarded: its page has nothing left to do. */
  isClosed?: boolean
}

/** What has been filled in to settle an order. It stays when the user goes back to the goods. */
export interface Settling {
  form: Settlement
  /** as typed; missing while the server works it out */
  freight?: string
  point?: Carry
}

export interface Creator {
  create_manage_id: number
  create_manage_name: string
}

export interface Draft {
  /** when the order was begun, in milliseconds: the draft's key */
  created: number
  customerInfo: Customer
  goodsList: OrderLine[]
  giftsList: OrderLine[]
  creator?: Creator
  isSent?: boolean
  settlement?: Settling
}

export interface OrderStart extends Partial<Omit<OrderCopy, 'created'>> {
  /** 1 keeps the prices of the lines, 0 has the server price them; left out, the shop's switch decides */
  keepPrice?: 0 | 1
  /** takes up this draft; it stays until the order is stored or discarded */
  draft?: number
  /** opens in the place of the page on top */
  replace?: boolean
}

type Page = ReturnType<typeof usePage<{ draft: number | string; keepPrice: number | string }>>

/** Plain data, whatever reactive lists it came from. */
const copyOf = <T>(value: T): T => JSON.parse(JSON.stringify(value)) as T

export const useOrderStore = defineStore('order', () => {
  const user = useUserStore()
  const drafts = useDrafts<Draft>('order')
  const copies = shallowReactive<OrderCopy[]>([])
  const top = computed(() => copies.at(-1))
  let started: OrderCopy | undefined

  /** Opens the entry page with a new order, empty or with what is given. */
  function startOrder({ customer, goods = [], gifts = [], creator, keepPrice, draft, replace }: OrderStart = {}): Promise<void> {
    const created = draft ?? Date.now()
    started = draft ? undefined : { customer: withFields(customer), goods: copyOf(newLines(goods)), gifts: copyOf(newLines(gifts)), creator, created }
    return (replace ? redirectTo : navigateTo)('pages/order/order-add/index', { draft: created, keepPrice })
  }

  function beginOrder(page: Page): void {
    const asked = Number(page.query.draft)
    const draft = drafts.find(asked)
    const created = asked || Date.now()
    if (started?.created === asked) begin(page, started)
    else if (draft) {
      const { customerInfo: customer, goodsList: goods, giftsList: gifts, ...rest } = draft
      begin(page, { ...rest, customer, goods, gifts })
    }
    else begin(page, { goods: [], gifts: [], created })
    started = undefined
    page.keepQuery({ draft: created })
    keepDraft()
  }

  const beginCopy = (page: Pick<Page, 'onUnload'>, { customer, goods = [], gifts = [] }: Partial<OrderCopy>) =>
    begin(page, { customer: withFields(customer), goods: copyOf(goods), gifts: copyOf(gifts) })

  function begin(page: Pick<Page, 'onUnload'>, from: OrderCopy): void {
    const copy = shallowReactive(from)
    copies.push(copy)
    page.onUnload(() => {
      drafts.write()
      copies.splice(copies.indexOf(copy), 1)
    })
  }

  function change(fields: Partial<OrderCopy>): void {
    if (!top.value) return
    Object.assign(top.value, fields)
    keepDraft()
  }

  function keepDraft(copy = top.value): void {
    if (!copy?.created) return
    const { created, customer, creator, isSent } = copy
    if (!copy.goods.length) drafts.remove(created)
    // Goods whose customer was refused stay in the draft as it is.
    else if (customer) drafts.keep(created, () => ({ created, customerInfo: customer, goodsList: copy.goods, giftsList: copy.gifts, creator, isSent, settlement: copy.settlement }))
  }

  /** Begins to settle the order, or goes on where the user left off. */
  function settle(start: () => Settlement): Settling {
    const copy = top.value
    const settling: Settling = reactive(copy?.settlement ?? { form: start() })
    if (copy) copy.settlement = settling
    watch(settling, () => keepDraft(copy))
    return settling
  }

  function setCustomerInfo(customer: Customer): void {
    const isSame = customer.wholesaler_id === top.value?.customer?.wholesaler_id
    change({ customer: withFields(customer), ...(!isSame && { settlement: undefined }) })
  }

  /**
   * Replaces the goods or the gifts; `push` lays the lines over the held ones, as scanning does. Goods that carry the
   * server's prices come with the `reduction_info` of the same reply, so that nobody asks for the prices again.
   */
  function setActiveGoods({ arr, isGift = 0, push = false, reduction }: { arr: OrderLine[]; isGift?: 0 | 1; push?: boolean; reduction?: Reduction }): void {
    const list = isGift ? 'gifts' : 'goods'
    const lines = copyOf(arr)
    change({ [list]: push ? pushLines(top.value?.[list] ?? [], lines) : lines, ...(!isGift && { reduction }) })
  }

  /** The order is stored or discarded: nothing of it stays. */
  function closeOrder(): void {
    if (top.value?.created) drafts.remove(top.value.created)
    if (top.value) Object.assign(top.value, { customer: undefined, goods: [], gifts: [], creator: undefined, created: undefined, isClosed: true })
  }

  /** Has the server price lines. `isInitLoad` leaves their subtotals out, so that every line is priced afresh. */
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

  // ——— what the shop says of all orders ———

  const orderField = shallowRef<CustomField[]>([])
  const orderItemField = shallowRef<CustomField[]>([])

  async function getOrderField(): Promise<void> {
    orderField.value = (await api.fieldOrder({}, { hideMsg: true })).data
  }

  async function getOrderItemField(): Promise<void> {
    orderItemField.value = (await api.fieldOrderItemList({}, { hideMsg: true })).data
  }

  return {
    startOrder,
    beginOrder,
    beginCopy,
    closeOrder,
    isOpen: computed(() => Boolean(top.value && !top.value.isClosed)),
    activeCustomerInfo: computed(() => top.value?.customer),
    activeGoodsList: computed(() => top.value?.goods ?? []),
    activeGiftsList: computed(() => top.value?.gifts ?? []),
    reduction: computed(() => top.value?.reduction),
    creator: computed(() => top.value?.creator),
    isSent: computed(() => top.value?.isSent),
    markSent: (isSent: boolean) => change({ isSent }),
    settle,
    setCustomerInfo,
    clearCustomerInfo: () => change({ customer: undefined }),
    setActiveGoods,
    clearActiveGoods: () => change({ goods: [], gifts: [], settlement: undefined }),
    orderPrice,

    /** Unfinished new orders, oldest first. */
    draftList: drafts.list,
    removeDraftList: drafts.remove,
    /** Writes the draft now. False when the phone has no room for it. */
    saveDraft(): boolean {
      keepDraft()
      return drafts.write()
    },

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
  return customer && copyOf({ ...customer, field_list: Array.isArray(customer.field_list) ? {} : customer.field_list })
}
