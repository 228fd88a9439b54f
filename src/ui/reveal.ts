import { nextTick } from 'vue'
import { toast } from '@/kit/toast'

/** What is missing or wrong in a form, and the `name` of the field that it is about. */
export type Fault = string | { field: string; message: string }

/** Says what is wrong and brings its field into view. A folded part of the page that holds it opens on `reveal`. */
export async function complain(fault: Fault): Promise<void> {
  if (typeof fault === 'string') return toast(fault)
  toast(fault.message)
  const field = document.querySelector<HTMLElement>(`.page-layer:not(.covered) [name="${CSS.escape(fault.field)}"]`)
  field?.dispatchEvent(new CustomEvent('reveal', { bubbles: true }))
  await nextTick()
  field?.scrollIntoView({ block: 'center', behavior: 'smooth' })
  field?.focus({ preventScroll: true })
}
