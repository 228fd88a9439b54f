import { shallowReactive, shallowReadonly } from 'vue'
import { orderSaleStock } from '@/features/order/order.api'
import { shipMoney, shopOrderConfig } from '@/features/session/base.api'
import { moneySettings } from '@/features/staff/organisation.api'
import { stockConfig } from '@/features/stock/stock.api'
import { visitTaskConfig } from '@/features/visit/visit.api'
import { whenShownAgain } from '@/kit/pages'
import type { RequestOptions } from '@/kit/request'

/** The requests for the shop's settings. Settings that come with the staff record are in `useUserStore().shop` instead. */
const readers = {
  /** Whether credit limits and payment periods of customers are checked. */
  money: async (options?: RequestOptions) => (await moneySettings({}, options)).data,
  /** What orders and shipping bills show, and how they are copied. */
  orders: async (options?: RequestOptions) => (await shopOrderConfig({}, options)).data,
  /** The steps that orders go through. */
  process: async (options?: RequestOptions) => (await orderSaleStock({}, options)).data.order_process,
  /** How goods reach the customers. */
  delivery: async (options?: RequestOptions) => (await shipMoney({}, options)).data.ship_config,
  stock: async (options?: RequestOptions) => (await stockConfig({}, options)).data,
  /** How customers are followed up. */
  visits: async (options?: RequestOptions) => (await visitTaskConfig({}, options)).data,
}
type Readers = typeof readers
type Name = keyof Readers

const loadedSettings = shallowReactive<{ [N in Name]?: Awaited<ReturnType<Readers[N]>> }>({})
/** The settings as last loaded. A setting is `undefined` until a page has loaded it. */
export const shopSettings = shallowReadonly(loadedSettings)

/** Loads and returns a setting, for code that needs its current value to continue. */
export async function readSetting<N extends Name>(name: N, options?: RequestOptions): Promise<NonNullable<(typeof loadedSettings)[N]>> {
  const setting = await readers[name](options)
  Object.assign(loadedSettings, { [name]: setting })
  return setting as NonNullable<(typeof loadedSettings)[N]>
}

/** Keeps settings up to date on a page: loads them at once, when the page is shown again, and when the phone is back online. */
export function useShopSettings(...names: Name[]): typeof shopSettings {
  // If loading fails, the page works without the setting until the next attempt.
  const reload = () => names.forEach((name) => void readSetting(name, { hideMsg: true }).catch(() => {}))
  reload()
  whenShownAgain(reload)
  return shopSettings
}
