import { nextTick, shallowRef } from 'vue'
import { lastWriteTime } from './request'

/**
 * Blocks accidental taps. A second tap in the same place is meant for what was there before, so it must not press anything that
 * has appeared there since.
 */

/** Longest time between the two taps of a double tap, in milliseconds. */
const DOUBLE = 300
/**
 * After sending a change, users who doubt that it worked tap again. Anything that has newly appeared under their finger ignores
 * taps for this long. The main button in a page's footer, which books, ends or pays, does so even if nothing was sent, and so
 * do elements marked `data-main`. A footer button marked `data-onward` only leads to the next page and reacts at once, so that
 * quick users needn't wait.
 */
const DOUBT = 1000
const MAIN_BUTTON = 'main + footer .van-button--primary:not([data-onward]), [data-main]'

/** Position of the invisible element that blocks taps. `undefined`: nothing is blocked. */
export const cover = shallowRef<{ left: string; top: string }>()
let coveredUntil = 0

type Place = Pick<MouseEvent, 'x' | 'y'>

/** The user's last tap, until they scroll, tap elsewhere or do something else. */
let finger: (Place & { since: number; pressed?: Element; under?: Element }) | undefined
const isThere = ({ x, y }: Place) => finger && Math.abs(x - finger.x) < 24 && Math.abs(y - finger.y) < 24

/** Returns the element that a tap would press if taps weren't blocked. `undefined`: a loading indicator covers the page. */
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

/** Blocks the second half of a double tap. Called when a page, popup or dialog opens or closes. */
export async function coverTap(): Promise<void> {
  await nextTick()
  hold(DOUBLE)
}

/** Lets the next tap through, wherever it falls, because the user has done something else since the last one. */
export function trustTap(): void {
  finger = cover.value = undefined
  coveredUntil = 0
}

/** Checks whether another element has appeared under the finger, and blocks taps on it if necessary. */
function look(): void {
  if (!finger) return
  const found = lyingAt(finger)
  if (found === finger.under) return
  finger.under = found
  if (found && found !== finger.pressed && (lastWriteTime > finger.since || found.matches(MAIN_BUTTON))) hold(DOUBT)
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

/** The current tap. A click without one was made by the browser, e.g. on the input that belongs to a tapped label. */
let tap: (Place & { since: number; pressed?: Element; isEarly: boolean }) | undefined

function comeDown(event: PointerEvent): void {
  look()
  const { x, y, timeStamp: since } = event
  const pressed = lyingAt(event)
  if (pressed && !isThere(event)) trustTap()
  // A busy phone may deliver the second tap late, so the time when the finger touched the screen counts.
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
    // Another tap on the same element means the same, so the time of the first one is kept.
    finger = { ...now, under: now.pressed }
  }
}

/** The latest run of keys that came faster than anybody types, and the field's value before it. */
let burst = { keys: 0, last: -Infinity, before: '' }

/**
 * Handles barcode scanners that act as keyboards. They end each code with Enter, which would press the focused button again. In
 * a quantity or price field the code is removed, because it would be taken for a number.
 */
function type(event: KeyboardEvent): void {
  const { key, timeStamp } = event
  const field = event.target as HTMLInputElement
  const pause = timeStamp - burst.last
  // When the browser fills in a saved password, the event has no `key`.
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
  // The touch has turned into scrolling.
  addEventListener('pointercancel', trustTap, true)
  for (const type of ['mousedown', 'click'] as const) addEventListener(type, press, true)
  addEventListener('scroll', lookSoon, true)
  new MutationObserver(lookSoon).observe(document, { subtree: true, childList: true, attributeFilter: ['class', 'style'] })
}

/** Cancels the click of the current tap, e.g. because leaving a field has corrected its value, which the user should see first. */
export function swallowTap(): void {
  const swallow = (event: Event) => event.stopImmediatePropagation()
  addEventListener('click', swallow, { capture: true, once: true })
  setTimeout(() => removeEventListener('click', swallow, true), 100)
}
