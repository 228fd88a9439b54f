import { nextTick, shallowRef } from 'vue'
import { lastSent } from './request'

/**
 * One tap acts once: a second one in the same place, which still means what was there before, presses nothing that has come
 * up or been laid bare since.
 */

/** The second half of a double tap comes within this time. */
const DOUBLE = 300
/**
 * Whoever has sent something and doubts it taps again later: what comes up under his finger waits for so long. So does
 * always the main button at a page's foot, which books, ends or pays, and what is marked as `data-main` elsewhere. One that
 * only leads to the next page is marked as `data-onward`: quick hands needn't wait for it.
 */
const DOUBT = 1000
const MAIN_BUTTON = 'main + footer .van-button--primary:not([data-onward]), [data-main]'

/** Where nothing can be pressed for the moment. */
export const cover = shallowRef<{ left: string; top: string }>()
let coveredUntil = 0

type Place = Pick<MouseEvent, 'x' | 'y'>

/** Where the user tapped last, until he turns to something else. */
let finger: (Place & { since: number; pressed?: Element; under?: Element }) | undefined
const isThere = ({ x, y }: Place) => finger && Math.abs(x - finger.x) < 24 && Math.abs(y - finger.y) < 24

/** What a tap would press but for the cover: nothing while the user has to wait. */
function lyingAt({ x, y }: Place): Element | undefined {
  const found = document.elementsFromPoint(x, y).find((element) => !element.matches('[data-cover]'))
  return found?.closest('[data-waiting]') ? undefined : (found?.closest('button, article') ?? found)
}

function hold(time: number): void {
  const until = performance.now() + time
  if (!finger || until < coveredUntil) return
  coveredUntil = until
  const { left } = document.body.getBoundingClientRect()
  const own = (cover.value = { left: `${finger.x - left}px`, top: `${finger.y}px` })
  setTimeout(() => cover.value === own && (cover.value = undefined), time)
}

/** Called when something comes up or goes away. */
export async function coverTap(): Promise<void> {
  await nextTick()
  hold(DOUBLE)
}

/** The next tap is meant, wherever it falls: since the last one the user has done something else. */
export function trustTap(): void {
  finger = cover.value = undefined
  coveredUntil = 0
}

/** Sees what has come to lie under the finger. */
function look(): void {
  if (!finger) return
  const found = lyingAt(finger)
  if (found === finger.under) return
  finger.under = found
  if (found && found !== finger.pressed && (lastSent > finger.since || found.matches(MAIN_BUTTON))) hold(DOUBT)
}

let isLookDue = false
function lookSoon(): void {
  if (isLookDue || !finger) return
  isLookDue = true
  requestAnimationFrame(() => {
    isLookDue = false
    look()
  })
}

/** The tap under way. A click without one is the browser's own, as on the field that a tapped label stands for. */
let tap: (Place & { since: number; pressed?: Element; isEarly: boolean }) | undefined

function comeDown(event: PointerEvent): void {
  look()
  const { x, y, timeStamp: since } = event
  const pressed = lyingAt(event)
  if (pressed && !isThere(event)) trustTap()
  // A busy phone may hand over the second tap late: what counts is when the finger came down.
  tap = { x, y, since, pressed, isEarly: !pressed || since < coveredUntil }
}

function press(event: MouseEvent): void {
  if (!tap) return
  const { isEarly, ...now } = tap
  if (event.type === 'click') tap = undefined
  if (isEarly) {
    event.preventDefault()
    event.stopImmediatePropagation()
  } else if (event.type === 'click' && (!finger || now.pressed !== finger.pressed)) {
    // Who taps the same thing again still means the same.
    finger = { ...now, under: now.pressed }
  }
}

/** Keys that follow one another faster than anybody types, and what their field held before. */
let burst = { keys: 0, last: -Infinity, before: '' }

/**
 * A scanner that types ends each code with Enter, which would press the button in focus once more. In a quantity or a price
 * the code would count as one.
 */
function type(event: KeyboardEvent): void {
  const { key, timeStamp } = event
  const field = event.target as HTMLInputElement
  const pause = timeStamp - burst.last
  // A saved password is filled in without any key.
  if (key?.length === 1) {
    if (pause > 60) burst = { keys: 0, last: 0, before: field.value }
    burst.keys++
    burst.last = timeStamp
  } else if (key === 'Enter' && pause < 300) {
    if (field instanceof HTMLButtonElement) event.preventDefault()
    if (burst.keys < 8 || !field.matches('[inputmode=numeric], [inputmode=decimal]')) return
    field.value = burst.before
    field.dispatchEvent(new Event('input', { bubbles: true }))
  }
}

if (globalThis.document) {
  addEventListener('keydown', type, true)
  addEventListener('pointerdown', comeDown, true)
  // The finger scrolls.
  addEventListener('pointercancel', trustTap, true)
  for (const type of ['mousedown', 'click'] as const) addEventListener(type, press, true)
  addEventListener('scroll', lookSoon, true)
  new MutationObserver(lookSoon).observe(document, { subtree: true, childList: true, attributeFilter: ['class', 'style'] })
}

/** The tap that is under way presses nothing: it has made a field change what was typed, and the user has yet to see that. */
export function swallowTap(): void {
  const swallow = (event: Event) => event.stopImmediatePropagation()
  addEventListener('click', swallow, { capture: true, once: true })
  setTimeout(() => removeEventListener('click', swallow, true), 100)
}
