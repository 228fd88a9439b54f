import { cancelTap } from '../taps'

/** Lets a mouse drag what fingers swipe: row actions, pictures and picker wheels. This event started the drag. */
let start: PointerEvent | undefined
/** Left edge of the dragged element when the drag started. */
let left = 0
/** True while the mouse is selecting text instead of dragging. */
let isMarking = false

function passDrag(event: PointerEvent): void {
  if (event.pointerType !== 'mouse') return
  const { type, buttons, x, y } = event
  if (type === 'pointerdown') {
    // In an input field, the mouse selects text.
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
  // After dragging or selecting text, the browser still sends a click, which must not press anything. Other clicks may move by up
  // to 40 px, because users in a hurry move the mouse while clicking. Elements may move by up to 5 px, because they may still be
  // animated.
  const slack = isMarking || Math.abs(target.getBoundingClientRect().left - left) > 5 ? 10 : 40
  if (Math.hypot(x - start.x, y - start.y) > slack) cancelTap()
  start = undefined
}

for (const type of ['pointerdown', 'pointermove', 'pointerup'] as const) addEventListener(type, passDrag, true)
// Dragging stops while text is selected: if the text moved with the mouse, users couldn't select all of it.
document.addEventListener('selectionchange', () => (isMarking = !getSelection()!.isCollapsed))
// Prevents the browser's own drag and drop of pictures.
addEventListener('dragstart', (event) => event.preventDefault())
