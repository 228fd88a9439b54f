import { nextTick, shallowRef } from 'vue'
import { lastWriteTime } from './request'
import { toast } from './toast'

/**
 * Blocks accidental taps. A second tap in the same place is meant for what was there before, so it must not press anything that
 * has appeared there since.
 */

/** Longest time between the two taps of a double tap, in milliseconds. */
const DOUBLE_TAP_TIME = 300
/**
 * After sending a change, users who doubt that it worked tap again. Anything that has newly appeared under their finger ignores
 * taps for this long. The main button in a page's footer, which books, ends or pays, does so even if nothing was sent, and so
 * do elements marked `data-main`. A footer button marked `data-onward` only leads to the next page and reacts at once, so that
 * quick users needn't wait.
 */
const DOUBT_TIME = 1000
const MAIN_BUTTON = 'main + footer .van-button--primary:not([data-onward]), [data-main]'

/** Position of the invisible element that blocks taps. `undefined`: nothing is blocked. */
export const blockedPlace = shallowRef<{ left: string; top: string }>()
let blockedUntil = 0

type Place = Pick<MouseEvent, 'x' | 'y'>

/** The user's last tap, until they scroll, tap elsewhere or do something else. */
let lastTap: (Place & { since: number; pressed?: Element; under?: Element }) | undefined
const isNearLastTap = ({ x, y }: Place) => lastTap && Math.abs(x - lastTap.x) < 24 && Math.abs(y - lastTap.y) < 24

/** Returns the element that a tap would press if taps weren't blocked. `undefined`: a loading indicator covers the page. */
function elementAt({ x, y }: Place): Element | undefined {
  const found = document.elementsFromPoint(x, y).find((element) => !element.matches('[data-cover]'))
  return found?.closest('[data-waiting]') ? undefined : (found?.closest('button, article') ?? found)
}

function blockTaps(time: number): void {
  const until = performance.now() + time
  if (!lastTap || until < blockedUntil) return
  blockedUntil = until
  const { left } = document.body.getBoundingClientRect()
  const own = (blockedPlace.value = { left: `${lastTap.x - left}px`, top: `${lastTap.y}px` })
  setTimeout(() => blockedPlace.value === own && (blockedPlace.value = undefined), time)
}

/** Blocks the second half of a double tap. Called when a page, popup or dialog opens or closes. */
export async function blockDoubleTap(): Promise<void> {
  await nextTick()
  blockTaps(DOUBLE_TAP_TIME)
}

/** Lets the next tap through, wherever it falls, because the user has done something else since the last one. */
export function allowNextTap(): void {
  lastTap = blockedPlace.value = undefined
  blockedUntil = 0
}

/** Checks whether another element has appeared under the finger, and blocks taps on it if necessary. */
function checkUnderFinger(): void {
  if (!lastTap) return
  const found = elementAt(lastTap)
  if (found === lastTap.under) return
  lastTap.under = found
  if (found && found !== lastTap.pressed && (lastWriteTime > lastTap.since || found.matches(MAIN_BUTTON))) blockTaps(DOUBT_TIME)
}

let isCheckScheduled = false
function scheduleCheck(): void {
  if (isCheckScheduled || !lastTap) return
  isCheckScheduled = true
  requestAnimationFrame(() => {
    isCheckScheduled = false
    checkUnderFinger()
  })
}

/** The current tap. A click without one was made by the browser, e.g. on the input that belongs to a tapped label. */
let currentTap: (Place & { since: number; pressed?: Element; isEarly: boolean }) | undefined

function onPointerDown(event: PointerEvent): void {
  checkUnderFinger()
  const { x, y, timeStamp: since } = event
  const pressed = elementAt(event)
  if (pressed && !isNearLastTap(event)) allowNextTap()
  // A busy phone may deliver the second tap late, so the time when the finger touched the screen counts.
  currentTap = { x, y, since, pressed, isEarly: !pressed || since < blockedUntil }
}

function onMouseEvent(event: MouseEvent): void {
  if (!currentTap) return
  const { isEarly, ...now } = currentTap
  if (event.type === 'click') currentTap = undefined
  if (isEarly) {
    event.preventDefault()
    event.stopImmediatePropagation()
  } else if (event.type === 'click' && (!lastTap || now.pressed !== lastTap.pressed)) {
    // Another tap on the same element means the same, so the time of the first one is kept.
    lastTap = { ...now, under: now.pressed }
  }
}

/** The latest run of keys that came faster than anybody types, and the field's value before it. */
let burst = { keys: 0, last: -Infinity, before: '' }

/**
 * Handles barcode scanners that act as keyboards. They end each code with Enter, which would press the focused button again. In
 * a quantity or price field the code is removed, because it would be taken for a number. Users who scan without looking at the
 * screen are told if a code went there, or if no field had the focus.
 */
function onKeyDown(event: KeyboardEvent): void {
  const { key, timeStamp } = event
  const field = event.target as HTMLInputElement
  const pause = timeStamp - burst.last
  // When the browser fills in a saved password, the event has no `key`. A key that is held down repeats as fast as scanners type.
  if (key?.length === 1 && !event.repeat) {
    if (pause > 60) burst = { keys: 0, last: 0, before: field.value }
    burst.keys++
    burst.last = timeStamp
  } else if (key === 'Enter' && pause < 300) {
    if (field instanceof HTMLButtonElement) event.preventDefault()
    if (burst.keys < 8) return
    // Some scanners press Enter twice.
    burst.keys = 0
    const isNumber = field.matches('[inputmode=numeric], [inputmode=decimal]')
    if (isNumber || !field.matches('input, textarea, [contenteditable]')) toast('条码未录入，请先点击条码框或搜索框，再重新扫描')
    if (!isNumber) return
    field.value = burst.before
    field.dispatchEvent(new Event('input', { bubbles: true }))
  }
}

/** The scanner of a handheld may enter the whole code at once, as keyboards do with a suggested word. */
function onBeforeInput({ inputType, data, target, timeStamp }: InputEvent): void {
  if (inputType !== 'insertText' || !data || data.length < 2) return
  burst = { keys: data.length, last: timeStamp, before: (target as HTMLInputElement).value }
}

if (globalThis.document) {
  addEventListener('keydown', onKeyDown, true)
  addEventListener('beforeinput', onBeforeInput, true)
  addEventListener('pointerdown', onPointerDown, true)
  // The touch has turned into scrolling.
  addEventListener('pointercancel', allowNextTap, true)
  for (const type of ['mousedown', 'click'] as const) addEventListener(type, onMouseEvent, true)
  addEventListener('scroll', scheduleCheck, true)
  new MutationObserver(scheduleCheck).observe(document, { subtree: true, childList: true, attributeFilter: ['class', 'style'] })
}

/** Cancels the click of the current tap, e.g. because leaving a field has corrected its value, which the user should see first. */
export function cancelTap(): void {
  const stopClick = (event: Event) => event.stopImmediatePropagation()
  addEventListener('click', stopClick, { capture: true, once: true })
  setTimeout(() => removeEventListener('click', stopClick, true), 100)
}
