import { swallowTap } from '../taps'

/** Where the mouse went down that drags what fingers swipe: the actions of a row, pictures, wheels. */
let start: PointerEvent | undefined
/** How far left that lay which it has taken hold of. */
let left = 0
/** Whether it marks text instead. */
let isMarking = false

function follow(event: PointerEvent): void {
  if (event.pointerType !== 'mouse') return
  const { type, buttons, x, y } = event
  if (type === 'pointerdown') {
    // In a field it marks text.
    const isField = (event.target as Element).closest('input, textarea, [contenteditable]')
    start = buttons === 1 && !isField ? event : undefined
    left = (event.target as Element).getBoundingClientRect().left
    isMarking = false
  }
  if (!start || (buttons && isMarking)) return
  const target = start.target as Element
  const name = type === 'pointerdown' ? 'touchstart' : buttons ? 'touchmove' : 'touchend'
  const touches = buttons ? [{ target, clientX: x, clientY: y }] : []
  target.dispatchEvent(Object.assign(new Event(name, { bubbles: true, cancelable: true }), { touches }))
  if (buttons) return
  // It clicks also where it lets go of what it has dragged or marked. A hand that hurries on moves a little with every click, and
  // may press what has yet to come to rest.
  const slack = isMarking || Math.abs(target.getBoundingClientRect().left - left) > 5 ? 10 : 40
  if (Math.hypot(x - start.x, y - start.y) > slack) swallowTap()
  start = undefined
}

for (const type of ['pointerdown', 'pointermove', 'pointerup'] as const) addEventListener(type, follow, true)
// Text that moved along could never be marked to its end.
document.addEventListener('selectionchange', () => (isMarking = !getSelection()!.isCollapsed))
// The browser would carry pictures away.
addEventListener('dragstart', (event) => event.preventDefault())
