import { shallowRef, type ShallowRef } from 'vue'
import { usePage, whenShownAgain } from '@/kit/pages'
import { MoneyInfo } from './organisation.api'
import type { MoneySettings } from './organiser'

const settings = shallowRef<Partial<MoneySettings>>({})

const ask = () =>
  void MoneyInfo({}, { hideMsg: true }).then(
    ({ data }) => (settings.value = data),
    () => {},
  )

/** The page that has asked last: the rows of its list need not, one by one, as they come into sight. */
let asking: number

/** What of the customers' money the shop watches, asked again each time the page is seen again or the phone is back online. Until it is known, nothing. */
export function useMoneySettings(): Readonly<ShallowRef<Partial<MoneySettings>>> {
  const { key } = usePage()
  if (asking !== key) ask()
  asking = key
  whenShownAgain(ask)
  return settings
}
