import { computed, reactive, ref, shallowRef } from 'vue'
import { compare } from '@/common/money'
import type { Customer } from '@/features/customer/customer'
import { customerInfo } from '@/features/customer/customer.api'
import { refusalOf } from '@/features/customer/limits'
import { useUserStore } from '@/features/session/user.store'
import { readSetting, shopSettings } from '@/features/settings/shopSettings'
import { choose } from '@/kit/dialog'
import { navigateBack, type usePage } from '@/kit/pages'
import { isRefused, RequestFailure } from '@/kit/request'
import { toast } from '@/kit/toast'
import { layPrices, type OrderLine, type PricedLines } from '../order'
import { getGiftItem } from '../order.api'
import { useOrderStore } from '../order.store'
import { tellGone } from '../lines/gone'

/** `pricesStand` 1: the user has been asked about old prices, or the lines have taken today's. What is set by hand stands from then on. */
type EntryPage = ReturnType<typeof usePage<{ draft: number | string; keepPrice: number | string; pricesStand?: number | string }>>

function unlessRefused(error: unknown): { data: [] } {
  if (isRefused(error)) return { data: [] }
  throw error
}

/**
 * Keeps the order on the entry page true: its customer confirmed, its goods priced for him, its gifts granted. A new
 * customer takes his place together with his prices or not at all, and a reply that no longer fits the order is dropped.
 */
export function useOrderEntry(page: EntryPage) {
  const order = useOrderStore()
  const user = useUserStore()
  order.beginOrder(page)
  order.isTakenUp = order.activeGoodsList.length > 0

  const settings = computed(() => shopSettings.money ?? { is_credit_money: 1, finance_period_status: 1, out_finance_period_order: 1 })
  /** Chosen, but not confirmed by the server yet. */
  const chosen = shallowRef<{ customer: Customer; startOver: boolean }>()
  const state = ref<'ready' | 'working' | 'failed'>('ready')

  /** In shops that let prices be set on the phone, lines keep theirs. */
  const canEditPrices = computed(() => user.shop?.order_edit_price === 1)
  const pricesStand = () => String(page.query.pricesStand) === '1'
  const keepsPrices = computed(() => canEditPrices.value && (pricesStand() || String(page.query.keepPrice) !== '0'))
  const isPriced = computed(() => {
    if (!order.activeGoodsList.length) return true
    return !chosen.value && (!order.activeCustomerInfo || keepsPrices.value || Boolean(order.reduction))
  })
  const hasGrantedGifts = computed(() => order.activeGiftsList.some((gift) => gift.is_buyFree))

  let isFirst = true
  let hasShown = false
  let turn = 0
  let work = Promise.resolve()
  /** The goods that the work under way is about. */
  let goods: OrderLine[] = []

  function update(comesPriced = false): void {
    const mine = ++turn
    state.value = 'working'
    const outcome = bringUpToDate(comesPriced).then(
      () => 'ready' as const,
      () => 'failed' as const,
    )
    work = outcome.then((result) => {
      if (mine !== turn) return
      state.value = result
      chosen.value = undefined
    })
  }

  async function bringUpToDate(comesPriced: boolean): Promise<void> {
    const asked = chosen.value
    const customer = asked?.customer ?? order.activeCustomerInfo
    goods = order.activeGoodsList
    if (!customer) return
    const { wholesaler_id } = customer

    const checking = readCustomer(wholesaler_id)
    // Prices need not wait for a customer who has been confirmed before.
    let pricing = asked || keepsPrices.value || comesPriced ? undefined : price(wholesaler_id)
    // Special prices are always today's.
    const isOld = order.isTakenUp || goods.some((line) => line.is_bargain === 1)
    const offering = isOld && !asked && keepsPrices.value ? price(wholesaler_id) : undefined
    const gifts = order.activeGiftsList
    const giving = order.isTakenUp && gifts.length ? order.orderPrice({ arr: gifts, wholesaler_id, isInitLoad: true }) : undefined
    const record = await current(checking)
    const refusal = refusalOf(record, settings.value)
    if (refusal) return refuse(refusal)

    if (asked && !asked.startOver) pricing = price(wholesaler_id)
    const priced = await current(pricing)
    const offered = await current(offering)
    const given = await current(giving)
    const today = priced ?? (offered && page.isTop && order.isTakenUp && (await current(asksForToday(offered))) ? offered : undefined)
    order.setCustomerInfo(record)
    if (asked?.startOver) order.clearActiveGoods()
    const gone = [
      ...(today ? takePrices(today) : offered && page.isTop ? takeSpecials(offered) : []),
      ...(given && page.isTop && gifts === order.activeGiftsList ? dropGone(gifts, given) : []),
    ]
    if (gone.length) tellGone(gone)
    // Goods in the hands of a page above come back as they were, and are asked about then.
    if (page.isTop) order.isTakenUp = false
    chosen.value = undefined
    goods = order.activeGoodsList
    await grantGifts(wholesaler_id)
  }

  /** The reply, unless the order or the question has changed meanwhile: then the work ends here. */
  async function current<T>(reply: T): Promise<Awaited<T>> {
    const mine = turn
    const result = await reply
    if (mine !== turn || goods !== order.activeGoodsList) throw new RequestFailure('outdated', '')
    return result
  }

  async function readCustomer(wholesaler_id: number): Promise<Customer> {
    const [{ data }] = await Promise.all([customerInfo({ wholesaler_id }), readSetting('money', { hideMsg: true }).catch(() => {})])
    return data
  }

  /** The goods stay, for another customer. */
  function refuse(reason: string): void {
    if (chosen.value) chosen.value = undefined
    else order.clearCustomerInfo()
    toast(reason, 3000)
  }

  async function price(wholesaler_id: number) {
    if (!goods.length) return
    return order.orderPrice({ arr: goods, wholesaler_id, isInitLoad: isFirst || order.isTakenUp || Boolean(chosen.value) })
  }

  /** The goods that are still on offer, each beside itself at today's price, and those that are gone. */
  function besideToday(offered: PricedLines) {
    const { lines, gone } = layPrices(goods, offered)
    return { gone, kept: goods.filter((line) => !gone.includes(line)).map((line, index) => [line, lines[index]]) }
  }

  /** Lines of an earlier order or a draft keep their prices, but nobody is to sell at old ones unawares. */
  async function asksForToday(offered: PricedLines): Promise<boolean> {
    const isOther = ([line, now]: OrderLine[]) => line.is_bargain !== 1 && compare(line.price, now.price) !== 0
    if (pricesStand() || String(page.query.keepPrice) === '1' || !besideToday(offered).kept.some(isOther)) return false
    const answer = await choose({
      message: '部分商品的单价与当前售价不同，是否按当前售价计算？',
      confirmText: '按当前售价',
      cancelText: '保留原价',
    })
    if (answer === false) page.keepQuery({ pricesStand: 1 })
    return answer === true
  }

  function takePrices(priced: PricedLines): OrderLine[] {
    const { lines, gone } = layPrices(goods, priced)
    order.setActiveGoods({ arr: lines, reduction: priced.reduction_info ?? {} })
    isFirst = false
    // From here on a price set by hand stands, also after a reload.
    page.keepQuery({ pricesStand: 1 })
    return gone
  }

  /** Lines that keep their prices still have to be on offer, and those at a special price follow it. */
  function takeSpecials(offered: PricedLines): OrderLine[] {
    const { kept, gone } = besideToday(offered)
    const isOther = ([line, now]: OrderLine[]) =>
      line.is_bargain === 1 && (compare(line.price, now.price) || compare(line.total_fee, now.total_fee))
    if (gone.length || kept.some(isOther))
      order.setActiveGoods({
        arr: kept.map(([line, { price, total_fee }]) => (line.is_bargain === 1 ? { ...line, price, total_fee } : line)),
      })
    return gone
  }

  /** Gifts still have to be on offer, too. */
  function dropGone(gifts: OrderLine[], offered: PricedLines): OrderLine[] {
    const { gone } = layPrices(gifts, offered)
    if (gone.length) order.setActiveGoods({ arr: gifts.filter((line) => !gone.includes(line)), isGift: 1 })
    return gone
  }

  /** Gifts of the shop's rules take the place of others, and go when the rules grant none any more. */
  async function grantGifts(wholesaler_id: number): Promise<void> {
    const rows = goods
      .filter((line) => line.item_sku_id !== '')
      .map(({ is_bargain, item_sku_id, type_unit, total, total_fee, is_gift }) => ({
        is_bargain: is_bargain || -1,
        item_sku_id,
        type_unit,
        total,
        total_fee,
        is_gift,
      }))
    // A rule that the server can't apply keeps nobody from ordering.
    const { data } = await current(getGiftItem({ wholesaler_id, item_info: JSON.stringify(rows) }).catch(unlessRefused))
    if (!data.length && !hasGrantedGifts.value) return
    const gifts = data.map((gift) => ({ ...gift, item_title: gift.title, price: gift.purchase_price, is_buyFree: true }))
    order.setActiveGoods({ arr: gifts, isGift: 1 })
  }

  page.onShow(() => {
    // Back from the order that it has become.
    if (!order.isOpen) return navigateBack()
    const isChanged = goods !== order.activeGoodsList
    // Those of another past order are asked about anew.
    if (hasShown && isChanged && order.isTakenUp) page.keepQuery({ pricesStand: 0 })
    hasShown = true
    // What is under way still holds, and lines that the page above has had priced need no second request.
    if (isChanged || state.value !== 'working') update(isChanged && Boolean(order.reduction))
  })
  page.onUnload(() => turn++)

  /** The goods stay and are priced anew, unless the user has agreed to start over. */
  function chooseCustomer(customer: Customer, startOver = false): void {
    const isNew = customer.wholesaler_id !== order.activeCustomerInfo?.wholesaler_id
    chosen.value = isNew ? { customer, startOver } : undefined
    update()
  }

  function clearCustomer(): void {
    chosen.value = undefined
    order.clearCustomerInfo()
    order.clearActiveGoods()
    update()
  }

  /** Whether the order is as the server says; what has failed or is missing is asked for again. */
  async function isReady(): Promise<boolean> {
    if (state.value === 'failed' || (state.value === 'ready' && !isPriced.value)) update()
    await work
    return state.value === 'ready'
  }

  return reactive({
    settings,
    state,
    isPriced,
    hasGrantedGifts,
    customerName: computed(() => (chosen.value?.customer ?? order.activeCustomerInfo)?.name ?? ''),
    chooseCustomer,
    clearCustomer,

    /** Waits until the customer chosen last is confirmed or refused. */
    async confirmedCustomer(): Promise<Customer | undefined> {
      if (chosen.value) await work
      return order.activeCustomerInfo
    },

    isReady,
    /** Prices can be set by hand once those that the lines wait for have come. */
    isEditable: async () => !canEditPrices.value || isPriced.value || isReady(),
  })
}
