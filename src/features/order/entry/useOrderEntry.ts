import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { pick } from '@/common/pick'
import type { Customer } from '@/features/customer/customer'
import { customerInfo } from '@/features/customer/customer.api'
import { orderingProblem } from '@/features/customer/limits'
import { useUserStore } from '@/features/session/user.store'
import { readSetting, shopSettings } from '@/features/settings/shopSettings'
import { choose } from '@/kit/dialog'
import { navigateBack, type usePage } from '@/kit/pages'
import { RequestFailure, unlessRefused } from '@/kit/request'
import { toast } from '@/kit/toast'
import { showUnavailable } from '../lines/unavailable'
import type { OrderLine, PricedLines } from '../order'
import { getGiftItem } from '../order.api'
import { useOrderStore } from '../order.store'
import { applyPriceRule, hasOpenPrice, isOutdated, isSpecial, priceRule, type PriceRule } from './prices'

/** The fields of a line that the server's gift rules need. */
const GIFT_RULE_FIELDS = ['item_sku_id', 'type_unit', 'total', 'total_fee', 'is_gift'] as const

/**
 * Keeps the order on the entry page up to date: checks the customer, prices the goods and adds free gifts. A new customer
 * is only set together with their prices. Stale replies are dropped.
 */
export function useOrderEntry(page: ReturnType<typeof usePage<'pages/order/order-add/index'>>) {
  const order = useOrderStore()
  const user = useUserStore()
  order.beginOrder(page)

  const settings = computed(() => shopSettings.money ?? { is_credit_money: 1, finance_period_status: 1, out_finance_period_order: 1 })
  /** A newly chosen customer whom the server hasn't confirmed yet. */
  const chosen = shallowRef<{ customer: Customer; startOver: boolean }>()
  const customer = computed(() => chosen.value?.customer ?? order.activeCustomerInfo)
  const state = ref<'ready' | 'working' | 'failed'>('ready')

  const canSetPrices = computed(() => user.shop?.order_edit_price === 1)
  const rule = computed(() =>
    priceRule({
      canSetPrices: canSetPrices.value,
      hasNewCustomer: Boolean(chosen.value),
      isTakenUp: order.isTakenUp,
      keepPrice: page.query.keepPrice,
    }),
  )
  /** Whether the lines show the prices that they will be sold at. */
  const isPriced = computed(() => {
    if (!order.activeGoodsList.length || !customer.value) return true
    if (chosen.value) return false
    if (rule.value === 'updateAll') return Boolean(order.reduction)
    return rule.value !== 'updateAndAgree' || !order.activeGoodsList.some(hasOpenPrice)
  })
  const hasGrantedGifts = computed(() => order.activeGiftsList.some((gift) => gift.is_buyFree))

  // ——— updates from the server ———

  let latestUpdate = 0
  let runningUpdate = Promise.resolve()
  /** The goods that the latest update is for, also once it has finished. */
  let goods: OrderLine[] = []

  function update(): void {
    const thisUpdate = ++latestUpdate
    state.value = 'working'
    const outcome = bringUpToDate().then(
      () => 'ready' as const,
      () => 'failed' as const,
    )
    runningUpdate = outcome.then((result) => {
      if (thisUpdate !== latestUpdate) return
      state.value = result
      chosen.value = undefined
    })
  }

  /** Returns the reply. Throws, which ends the update, if the goods have changed or a newer update has started meanwhile. */
  async function unlessOutdated<T>(reply: T): Promise<Awaited<T>> {
    const thisUpdate = latestUpdate
    const result = await reply
    if (thisUpdate !== latestUpdate || goods !== order.activeGoodsList) throw new RequestFailure('outdated', '')
    return result
  }

  async function bringUpToDate(): Promise<void> {
    // The page where the goods were changed may already have loaded their prices.
    const hasPrices = goods !== order.activeGoodsList && Boolean(order.reduction)
    goods = order.activeGoodsList
    const gifts = order.activeGiftsList
    if (!customer.value) return

    // Goods of a draft or an earlier order are priced in any case, to find out whether the server still offers them.
    const needsPrices = rule.value === 'updateAll' ? !hasPrices : order.isTakenUp || goods.some(isSpecial)
    const { wholesaler_id } = customer.value
    const checking = readCustomer(wholesaler_id)
    const pricing = needsPrices ? price(goods, wholesaler_id) : undefined
    const pricingGifts = order.isTakenUp ? price(gifts, wholesaler_id) : undefined

    const record = await unlessOutdated(checking)
    const refusal = orderingProblem(record, settings.value)
    if (refusal) return refuse(refusal)
    const currentPrices = await unlessOutdated(pricing)
    const currentGiftPrices = await unlessOutdated(pricingGifts)
    // A page above this one may be changing the goods. They are updated when the user comes back.
    if (!chosen.value && !page.isTop) return order.setCustomerInfo(record)
    const priced = currentPrices && applyPriceRule(goods, currentPrices, await unlessOutdated(chosenRule(currentPrices)))
    // Other gifts may have been picked meanwhile.
    const offered = currentGiftPrices && gifts === order.activeGiftsList ? applyPriceRule(gifts, currentGiftPrices, 'keep') : undefined

    order.setCustomerInfo(record)
    if (chosen.value?.startOver) order.clearActiveGoods()
    if (priced) order.setActiveGoods(priced)
    if (offered) order.setActiveGoods({ arr: offered.arr, isGift: 1 })
    const unavailable = [priced, offered].flatMap((result) => result?.unavailable ?? [])
    if (unavailable.length) showUnavailable(unavailable)
    // The user's choice about prices was for these goods, not for goods added later.
    if (goods.length) page.keepQuery({ keepPrice: undefined })
    order.isTakenUp = false
    chosen.value = undefined
    goods = order.activeGoodsList
    await grantGifts(wholesaler_id)
  }

  async function readCustomer(wholesaler_id: number): Promise<Customer> {
    const [{ data }] = await Promise.all([customerInfo({ wholesaler_id }), readSetting('money', { hideMsg: true }).catch(() => {})])
    return data
  }

  /** Refuses the customer. The goods stay, so that the user can choose another customer. */
  function refuse(reason: string): void {
    toast(reason, 3000)
    if (!chosen.value) return order.clearCustomerInfo()
    // Stops what the user has tapped for this customer. The update counts as failed, so it runs again for the previous
    // customer, whose prices may still have to be confirmed.
    throw new RequestFailure('refused', reason)
  }

  async function price(arr: OrderLine[], wholesaler_id: number): Promise<PricedLines | undefined> {
    if (!arr.length || chosen.value?.startOver) return
    // If staff may set prices, the server would only return the subtotals that it is sent.
    const isInitLoad = canSetPrices.value || order.isTakenUp || Boolean(chosen.value)
    return order.orderPrice({ arr, wholesaler_id, isInitLoad })
  }

  /** Returns the rule to apply. If it is `ask` and a price is outdated, the user chooses; without an answer, the prices stay. */
  async function chosenRule(currentPrices: PricedLines): Promise<PriceRule> {
    if (rule.value !== 'ask' || !isOutdated(goods, currentPrices)) return rule.value
    const choice = await choose({
      message: '部分商品的单价与当前售价不同，是否按当前售价计算？',
      confirmText: '按当前售价',
      cancelText: '保留原价',
    })
    return choice === undefined ? 'keep' : choice ? 'updateAndAgree' : 'keepAndAgree'
  }

  /** Replaces the gifts with those that the shop's rules grant. Granted gifts are removed when the rules grant none any more. */
  async function grantGifts(wholesaler_id: number): Promise<void> {
    const rows = goods
      .filter((line) => line.item_sku_id !== '')
      .map((line) => ({ ...pick(GIFT_RULE_FIELDS, line), is_bargain: line.is_bargain || -1 }))
    // If the server can't apply a gift rule, the user can still order.
    const { data } = await unlessOutdated(unlessRefused(getGiftItem({ wholesaler_id, item_info: JSON.stringify(rows) }), { data: [] }))
    if (!data.length && !hasGrantedGifts.value) return
    const gifts = data.map((gift) => ({ ...gift, item_title: gift.title, price: gift.purchase_price, is_buyFree: true }))
    order.setActiveGoods({ arr: gifts, isGift: 1 })
  }

  // ——— user actions ———

  page.onShow(() => {
    // The order has been placed, and the user comes back from its detail page.
    if (!order.isOpen) return navigateBack()
    // A running update for the same goods is still valid.
    if (goods !== order.activeGoodsList || state.value !== 'working') update()
  })
  page.onUnload(() => latestUpdate++)

  /** Changes the customer. The goods are kept and priced anew; with `startOver` they are removed. */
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

  /** Waits for the update and returns whether it succeeded. If it has failed or prices are missing, it is started again first. */
  async function isReady(): Promise<boolean> {
    if (state.value === 'failed' || (state.value === 'ready' && !isPriced.value)) update()
    await runningUpdate
    return state.value === 'ready'
  }

  return reactive({
    settings,
    state,
    isPriced,
    hasGrantedGifts,
    customerName: computed(() => customer.value?.name ?? ''),
    chooseCustomer,
    clearCustomer,

    /** Waits until the chosen customer is confirmed. Throws if they are refused, which ends what the user has tapped for them. */
    async confirmedCustomer(): Promise<Customer | undefined> {
      const chosenCustomer = customer.value
      if (chosen.value) {
        // The update goes on with the gifts, which needn't be known yet.
        const confirmed = new Promise<void>((resolve) => watch(chosen, () => resolve(), { once: true }))
        await Promise.race([confirmed, runningUpdate])
      }
      if (order.activeCustomerInfo?.wholesaler_id !== chosenCustomer?.wholesaler_id) throw new RequestFailure('refused', '')
      return order.activeCustomerInfo
    },

    isReady,
    /** Whether the lines can be edited. If staff may set prices, missing prices are loaded first. */
    isEditable: async () => !canSetPrices.value || isPriced.value || isReady(),
  })
}
