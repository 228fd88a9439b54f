import { computed, reactive, watch } from 'vue'
import type { Money } from '@/common/money'
import { ShipMode } from '../status'
import { totalOf, type Settlement } from './settlement'
import type { useDelivery } from './useDelivery'
import type { useInvoice } from './useInvoice'

type Delivery = Pick<ReturnType<typeof useDelivery>, 'state' | 'loadStyles'>
type Invoice = Pick<ReturnType<typeof useInvoice>, 'state' | 'price' | 'priced' | 'item_have_tax'>

/** The total of an order, once the server has calculated freight and tax. */
export function useAmounts(goods: Money, form: Settlement, delivery: Delivery, invoice: Invoice) {
  const state = computed(() => {
    const states = [invoice.state, form.ship_mode === ShipMode.delivery ? delivery.state : 'ready']
    return states.includes('failed') ? 'failed' : states.includes('working') ? 'working' : 'ready'
  })

  /** Sends failed requests again. */
  const calculate = () =>
    Promise.all([invoice.state === 'failed' && invoice.price(), delivery.state === 'failed' && delivery.loadStyles(true)])

  /** Waits for freight and tax. Requests that have already failed are sent again first. `false`: a request has failed. */
  async function whenReady(): Promise<boolean> {
    if (state.value === 'failed') await calculate()
    let stop = () => {}
    await new Promise<void>((resolve) => (stop = watch(state, (now) => now !== 'working' && resolve(), { immediate: true })))
    stop()
    return state.value !== 'failed'
  }

  return reactive({
    total: computed(() => totalOf(goods, form, invoice.priced, invoice.item_have_tax)),
    state,
    calculate,
    whenReady,
  })
}
