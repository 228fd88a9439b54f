import { computed, reactive, ref, shallowRef } from 'vue'
import { plain } from '@/common/money'
import { readSetting, shopSettings } from '@/features/settings/shopSettings'
import { isRefused } from '@/kit/request'
import { calcFreight, deliveryStyle } from '../order.api'
import type { DeliveryStyle, OrderLine } from '../order'
import type { SettlementState } from '../order.store'
import { ShipMode } from '../status'

const MODES = [
  { label: '配送模式', value: ShipMode.delivery },
  { label: '自提模式', value: ShipMode.pickUp },
]

/** How the order reaches its customer: delivery type, style and freight, as the shop offers them for the address. */
export function useDelivery(settlement: SettlementState, wholesaler_id: number, goods: OrderLine[], gifts: OrderLine[]) {
  const { form } = settlement
  const styles = shallowRef<DeliveryStyle[]>([])
  const ship_type = ref<number>()
  const styleName = ref('')
  const state = ref<'ready' | 'working' | 'failed'>('working')
  let latestLoad = 0
  let latestChoice = 0

  async function loadModes(): Promise<void> {
    const { ship_mode } = await readSetting('delivery')
    if (ship_mode.length && !ship_mode.includes(form.ship_mode)) form.ship_mode = ship_mode[0]
  }

  /**
   * Loads the delivery styles for the receiver's region. Stale replies are dropped. With `keepChoice`, the chosen style and a typed
   * freight stay if the style is still offered, or if none was chosen yet. What the user enters while the request is in flight stays
   * in the same way.
   */
  async function loadStyles(keepChoice = false): Promise<void> {
    const thisLoad = ++latestLoad
    const before = { style: form.ship_style, freight: settlement.freight }
    state.value = 'working'
    const address_id = form.receiver_district_id || form.receiver_city_id || form.receiver_province_id
    const { data } = await deliveryStyle({ address_id, wholesaler_id }).catch((error) => fail(error, thisLoad === latestLoad))
    if (thisLoad !== latestLoad) return
    styles.value = data.delivery_style
    ship_type.value = data.ship_type
    const only = styles.value.length === 1 ? styles.value[0] : undefined
    const preselected = data.ship_type === 1 ? styles.value.find((style) => style.is_default) : only
    const same = keepChoice || form.ship_style !== before.style ? styles.value.find((style) => style.id === form.ship_style) : undefined
    const isTyped = settlement.freight !== before.freight || (keepChoice && !form.ship_style)
    await chooseStyle(same ?? preselected, same || isTyped ? settlement.freight : undefined)
  }

  async function chooseStyle(style?: DeliveryStyle, typed?: string): Promise<void> {
    const thisChoice = ++latestChoice
    form.ship_style = style?.id ?? ''
    styleName.value = style?.text ?? ''
    settlement.freight = typed
    // The freight of the style before must neither be shown nor be sent with this one.
    form.ship_money = typed ?? ''
    state.value = 'working'
    const amount = typed ?? (style ? await freightFor(style.id).catch((error) => fail(error, thisChoice === latestChoice)) : '0')
    if (thisChoice !== latestChoice) return
    form.ship_money = amount
    state.value = 'ready'
  }

  /**
   * Without a reply, or if the server refuses the chosen style, the freight is unknown (`failed`). If it refuses to list styles
   * before one is chosen, for example because there is no address yet, the user is told what is missing when placing the order.
   */
  function fail(error: unknown, isCurrent: boolean): never {
    if (isCurrent) state.value = isRefused(error) && !form.ship_style ? 'ready' : 'failed'
    throw error
  }

  async function freightFor(delivery_style_id: number): Promise<string> {
    const row =
      (is_gift: 1 | -1) =>
      ({ item_sku_id, total, price, type_unit, unit_total }: OrderLine) => ({
        item_sku_id,
        total,
        price,
        unit_type: type_unit,
        unit_total,
        is_gift,
      })
    const rows = [...goods.map(row(-1)), ...gifts.map(row(1))].filter((line) => line.item_sku_id !== '')
    const { data } = await calcFreight({ delivery_style_id, shop_info: JSON.stringify(rows) })
    return plain(data.freight)
  }

  return reactive({
    modes: computed(() => MODES.filter((mode) => shopSettings.delivery?.ship_mode.includes(mode.value))),
    is_address_status: computed(() => shopSettings.delivery?.is_address_status ?? 0),
    styles,
    ship_type,
    styleName,
    state,
    loadModes,
    loadStyles,
    chooseStyle,
    /** Sets the freight by hand. It stays until another style or address is chosen. */
    typeFreight(amount: string) {
      latestChoice++
      if (styles.value.length) state.value = 'ready'
      settlement.freight = form.ship_money = amount
    },
  })
}
