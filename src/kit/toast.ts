import { shallowReactive } from 'vue'

/** The one message and the one waiting overlay that belong to the app, not to a page. */
export const notice = shallowReactive({ text: '', waiting: '' })

let timer: ReturnType<typeof setTimeout> | undefined

export function toast(text: string, duration = 1500): void {
  if (!text) return
  notice.text = text
  clearTimeout(timer)
  // Long texts stay long enough to be read.
  timer = setTimeout(() => (notice.text = ''), Math.max(duration, text.length * 80))
}

let waits = 0

/** Blocks the screen while `work` is under way, however it ends. */
export async function waitFor<T>(work: Promise<T>, title = '加载中...'): Promise<T> {
  waits++
  notice.waiting = title
  try {
    return await work
  } finally {
    if (--waits === 0) notice.waiting = ''
  }
}
