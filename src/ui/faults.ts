import { nextTick } from 'vue'
import { toast } from '@/kit/toast'

/** What is missing or wrong in a form, and the `name` of the field that it is about. */
export type Fault = string | { field: string; message: string }

/** Shows the error and scrolls to its field. The event `reveal` opens a folded card that contains the field. */
export async function showFault(fault: Fault): Promise<void> {
  const field = markFault(fault)
  field?.dispatchEvent(new CustomEvent('reveal', { bubbles: true }))
  await nextTick()
  field?.scrollIntoView({ block: 'center', behavior: 'smooth' })
  field?.focus({ preventScroll: true })
}

/** Shows the error and marks the row of its field until the user changes the field. Returns the field, if it is on the page. */
export function markFault(fault: Fault): HTMLElement | undefined {
  if (typeof fault === 'string') return void toast(fault)
  toast(fault.message)
  const field = document.querySelector<HTMLElement>(`.page-layer:not(.covered) [name="${CSS.escape(fault.field)}"]`)
  const row = field?.closest('.row')
  row?.classList.add('fault')
  field?.addEventListener(field instanceof HTMLInputElement ? 'input' : 'click', () => row?.classList.remove('fault'), { once: true })
  return field ?? undefined
}
