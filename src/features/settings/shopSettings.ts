import { shallowReactive, shallowReadonly } from 'vue'
import { orderSaleStock } from '@/features/order/order.api'
import { shipMoney, shopOrderConfig } from '@/features/session/base.api'
import { moneySettings } from '@/features/staff/organisation.api'
import { stockConfig } from '@/features/stock/stock.api'
import { visitTaskConfig } from '@/features/visit/visit.api'
import { whenShownAgain } from '@/kit/pages'
import type { RequestOptions } from '@/kit/request'

/** What the shop has decided and pages go by. What comes with the staff record is in `useUserStore().shop`. */
const readers = {
  /** What of the customers' money the shop watches. */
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

const known = shallowReactive<{ [N in Name]?: Awaited<ReturnType<Readers[N]>> }>({})
/** What the server said last. A setting is missing until a page has asked for it. */
export const shopSettings = shallowReadonly(known)

/** For what can't go on without the setting as it is now. */
export async function readSetting<N extends Name>(name: N, options?: RequestOptions): Promise<NonNullable<(typeof known)[N]>> {
  const setting = await readers[name](options)
  Object.assign(known, { [name]: setting })
  return setting as NonNullable<(typeof known)[N]>
}

/** For a page that goes by them: asks at once, when it is seen again and when the phone is back online. */
export function useShopSettings(...names: Name[]): typeof shopSettings {
  // A page does without what didn't come, until it asks again.
  const ask = () => names.forEach((name) => void readSetting(name, { hideMsg: true }).catch(() => {}))
  ask()
  whenShownAgain(ask)
  return shopSettings
}
