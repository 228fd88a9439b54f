import { nextTick } from 'vue'
import { toast } from '@/kit/toast'

/** What is missing or wrong in a form, and the `name` of the field that it is about. */
export type Fault = string | { field: string; message: string }

/** Says what is wrong and brings its field into view. A folded part of the page that holds it opens on `reveal`. */
export async function complain(fault: Fault): Promise<void> {
  const field = mark(fault)
  field?.dispatchEvent(new CustomEvent('reveal', { bubbles: true }))
  await nextTick()
  field?.scrollIntoView({ block: 'center', behavior: 'smooth' })
  field?.focus({ preventScroll: true })
}

/** Says what is wrong, as when a field is left, and marks its row until it is changed. */
export function mark(fault: Fault): HTMLElement | undefined {
  if (typeof fault === 'string') return void toast(fault)
  toast(fault.message)
  const field = document.querySelector<HTMLElement>(`.page-layer:not(.covered) [name="${CSS.escape(fault.field)}"]`)
  const row = field?.closest('.row')
  row?.classList.add('fault')
  field?.addEventListener(field instanceof HTMLInputElement ? 'input' : 'click', () => row?.classList.remove('fault'), { once: true })
  return field ?? undefined
}
