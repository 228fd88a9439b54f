import { shallowReadonly, shallowRef } from 'vue'
import { whenShownAgain } from '@/kit/pages'
import type { VisitSettings } from './visit'
import { visitTaskConfig } from './visit.api'

const settings = shallowRef<VisitSettings>()

const ask = () =>
  void visitTaskConfig({}, { hideMsg: true }).then(
    ({ data }) => (settings.value = data),
    () => {},
  )

/** The shop's rules for following up: asked for at once, when the page is seen again and when the phone is back online. */
export function useVisitSettings() {
  ask()
  whenShownAgain(ask)
  return shallowReadonly(settings)
}
