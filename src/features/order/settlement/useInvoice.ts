import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { toast } from '@/kit/toast'
import { invoiceInfo, invoiceList, type InvoiceConfig } from '../order.api'
import type { OrderLine, PricedLines } from '../order'
import { useOrderStore } from '../order.store'
import { headerOf } from '../invoice'
import type { Settlement } from './settlement'

const KINDS: Record<string, string> = { 1: '增值税普通发票', 2: '增值税专用发票', 3: '其他发票' }

/** The order's invoice, and the tax and reduction that the server calculates. */
export function useInvoice(form: Settlement, wholesaler_id: number, goods: OrderLine[]) {
  const order = useOrderStore()
  const config = shallowRef<InvoiceConfig>()
  const priced = shallowRef<PricedLines>()
  const state = ref<'ready' | 'working' | 'failed'>('working')
  let latestSwitch = 0
  let latestRequest = 0

  /** Loads tax and reduction of the current order. With an invoice, it does so only once the invoice type is known. */
  async function price(): Promise<void> {
    const thisRequest = ++latestRequest
    state.value = 'working'
    const { is_invoice, invoice_type } = form
    if (is_invoice && !invoice_type) return
    try {
      if (is_invoice && !config.value) {
        // The settlement was begun earlier: the shop may offer other invoice types by now, and the tax depends on them.
        config.value = (await invoiceInfo()).data
        if (thisRequest !== latestRequest) return
        if (chosenKind.value?.value !== String(invoice_type)) return await switchInvoice(1)
      }
      const reply = await order.orderPrice({ arr: goods, wholesaler_id, ...(is_invoice && { invoice: { is_invoice, invoice_type } }) })
      if (thisRequest !== latestRequest) return
      priced.value = reply
      state.value = 'ready'
    } catch (error) {
      if (thisRequest === latestRequest) state.value = 'failed'
      throw error
    }
  }
  watch([() => form.is_invoice, () => form.invoice_type], () => void price())

  /** Turns the invoice on or off. Replies are dropped if the user has switched again meanwhile. */
  async function switchInvoice(on: 0 | 1): Promise<void> {
    const thisSwitch = ++latestSwitch
    form.is_invoice = on
    form.invoice_type = on && (chosenKind.value?.value ?? form.invoice_type)
    if (!on) return
    try {
      const [titles, settings] = await Promise.all([invoiceList({ wholesaler_id }), invoiceInfo()])
      if (thisSwitch !== latestSwitch) return
      const defaultTitle = titles.data.find((title) => title.is_default === 1)
      if (defaultTitle && !form.finances_name) Object.assign(form, headerOf(defaultTitle))
      config.value = settings.data
      if (!chosenKind.value) {
        toast('店铺暂不支持开具发票')
        return await switchInvoice(0)
      }
      form.invoice_type = chosenKind.value.value
    } catch (error) {
      if (thisSwitch === latestSwitch) void switchInvoice(0)
      throw error
    }
  }

  const kinds = computed(() =>
    Object.entries(config.value?.is_invoice === 1 ? config.value.invoice_config : {})
      .filter(([, kind]) => kind.is_select === 1)
      .map(([value, kind]) => ({ value, label: KINDS[value], ...kind })),
  )
  const chosenKind = computed(
    () =>
      kinds.value.find((kind) => kind.value === String(form.invoice_type)) ??
      kinds.value.find((kind) => kind.is_default === 1) ??
      kinds.value[0],
  )

  return reactive({
    priced,
    state,
    /** If the settlement was left before the invoice type was known, this loads the types first. */
    price: () => (form.is_invoice && !form.invoice_type ? switchInvoice(1) : price()),
    switchInvoice,
    kinds,
    chosenKind,
    item_have_tax: computed(() => config.value?.item_have_tax ?? 1),
  })
}
