import { computed, reactive, shallowReactive } from 'vue'
import type { Page } from './pages'
import { topPage } from './topPage'

/** The toast. It belongs to the app, not to a page, so it stays visible when the page changes. */
export const notice = shallowReactive({ text: '' })

let timer: ReturnType<typeof setTimeout> | undefined

export function toast(text: string, duration = 1500): void {
  if (!text) return
  notice.text = text
  clearTimeout(timer)
  // Long texts stay long enough to be read, but no message stays for good.
  timer = setTimeout(() => (notice.text = ''), Math.min(Math.max(duration, text.length * 80), 8000))
}

const waits = reactive(new Set<{ page?: Page; title: string }>())

/** Text of the current page's loading indicator. `undefined`: the page isn't waiting. */
export const waiting = computed(() => [...waits].findLast(({ page }) => page?.key === topPage.value?.key)?.title)

/** Blocks the current page with a loading indicator until `work` has finished or failed. Other pages stay usable. */
export async function waitFor<T>(work: Promise<T>, title = '加载中...'): Promise<T> {
  const wait = shallowReactive({ page: topPage.value, title })
  waits.add(wait)
  try {
    return await work
  } finally {
    waits.delete(wait)
  }
}
