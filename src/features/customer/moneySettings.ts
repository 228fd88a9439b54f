import { shallowReadonly, shallowRef } from 'vue'
import { whenShownAgain } from '@/kit/pages'
import { MoneyInfo } from '@/features/staff/organisation.api'
import type { MoneySettings } from '@/features/staff/organisation.api'

const settings = shallowRef<Partial<MoneySettings>>({})
/** What of the customers' money the shop watches. Nothing until a page has asked with `useMoneySettings`. */
export const moneySettings = shallowReadonly(settings)

const ask = () =>
  void MoneyInfo({}, { hideMsg: true }).then(
    ({ data }) => (settings.value = data),
    () => {},
  )

/** Asks for them: at once, when the page is seen again and when the phone is back online. */
export function useMoneySettings() {
  ask()
  whenShownAgain(ask)
  return moneySettings
}
