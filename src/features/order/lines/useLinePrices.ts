import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue'
import type { Lines } from '@/features/document/openDocuments'
import { useUserStore } from '@/features/session/user.store'
import { matchPrices, type OrderLine, type Reduction } from '../order'
import { useOrderStore } from '../order.store'
import { showUnavailable } from './unavailable'

/**
 * Prices of goods that are being edited. If staff may not set prices, the server calculates them after each edit. Stale
 * replies are dropped.
 */
export function useLinePrices(edited: Lines<OrderLine>, wholesaler_id: number) {
  const order = useOrderStore()
  const user = useUserStore()
  const canSetPrices = user.shop?.order_edit_price === 1

  /** The reduction from the same reply as the prices; `undefined` while the lines wait for it. */
  const reduction = shallowRef<Reduction | undefined>(order.reduction)
  const failed = ref(false)
  let latestUpdate = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  function update(pause = 500): void {
    latestUpdate++
    clearTimeout(timer)
    reduction.value = undefined
    failed.value = false
    if (!canSetPrices && edited.goods.length) timer = setTimeout(loadPrices, pause)
  }

  async function loadPrices(): Promise<void> {
    const thisUpdate = latestUpdate
    try {
      const reply = await order.orderPrice({ arr: edited.goods, wholesaler_id })
      if (thisUpdate !== latestUpdate) return
      const { kept, priced, unavailable } = matchPrices(edited.goods, reply)
      kept.forEach((line, index) => Object.assign(line, priced[index]))
      if (unavailable.length) {
        edited.goods = kept
        showUnavailable(unavailable)
      }
      reduction.value = reply.reduction_info
    } catch {
      failed.value = thisUpdate === latestUpdate
    }
  }

  if (!reduction.value) update(0)
  onScopeDispose(() => {
    latestUpdate++
    clearTimeout(timer)
  })

  return reactive({ reduction, failed, isKnown: computed(() => canSetPrices || !edited.goods.length || Boolean(reduction.value)), update })
}
