import { nextTick, shallowRef } from 'vue'

/** One tap acts once: the second half of a double tap must not press what has come up, or lies bare, since the first. */

const DOUBLE = 300
/** Where nothing can be pressed for the moment. */
export const cover = shallowRef<{ left: string; top: string }>()

let lastTap: Pick<MouseEvent, 'x' | 'y' | 'timeStamp'> | undefined
let hasChanged = false
/** A click without a press is the browser's own, as on the field that a tapped label stands for. */
let isPressed = false

/** A busy phone may hand over the second tap late: what counts is when the finger came down. */
function stopSecond(event: MouseEvent): void {
  const last = lastTap
  const isSecond = last && Math.abs(event.x - last.x) < 24 && Math.abs(event.y - last.y) < 24 && event.timeStamp - last.timeStamp < DOUBLE
  if (!isPressed) return
  if (hasChanged && isSecond) {
    event.preventDefault()
    event.stopImmediatePropagation()
  } else if (event.type === 'click') {
    lastTap = event
    hasChanged = false
  }
  if (event.type === 'click') isPressed = false
}
globalThis.addEventListener?.('pointerdown', () => (isPressed = true), true)
for (const type of ['mousedown', 'click'] as const) globalThis.addEventListener?.(type, stopSecond, true)

/** The tap that is under way presses nothing: it has made a field change what was typed, and the user has yet to see that. */
export function swallowTap(): void {
  const swallow = (event: Event) => event.stopImmediatePropagation()
  addEventListener('click', swallow, { capture: true, once: true })
  setTimeout(() => removeEventListener('click', swallow, true), 100)
}

/** Called when something comes up or goes away. */
export async function coverTap(): Promise<void> {
  hasChanged = true
  // Nobody has tapped since the app started.
  if (!lastTap) return
  const own = (cover.value = { left: `${lastTap.x}px`, top: `${lastTap.y}px` })
  await nextTick()
  setTimeout(() => cover.value === own && (cover.value = undefined), DOUBLE)
}

/**
 * A bar whose main buttons book, end or pay: one that comes up where the finger last was waits its first second, for the
 * finger may still mean what was there before.
 */
export const vUnhurried = {
  mounted(bar: HTMLElement): void {
    let known = ''
    let timer: ReturnType<typeof setTimeout>
    const look = () => {
      const names = Array.from(bar.querySelectorAll('.van-button--primary'), (button) => button.textContent.replace(/\d+/g, '')).join()
      if (names === known) return
      known = names
      const { top, bottom } = bar.getBoundingClientRect()
      if (!lastTap || lastTap.y < top || lastTap.y > bottom) return
      bar.dataset.early = ''
      clearTimeout(timer)
      timer = setTimeout(() => delete bar.dataset.early, 1000)
    }
    new MutationObserver(look).observe(bar, { childList: true, subtree: true, characterData: true })
    look()
  },
}
