import { watch, type Ref } from 'vue'

/** Only buttons get the focus back, because focusing a field would open the on-screen keyboard. */
export const BUTTON = 'button, [role=button]'

/** Whether the on-screen keyboard is open. It makes the viewport lower. */
export const isKeyboardOpen = () => visualViewport!.height < screen.height * 0.7

/**
 * Moves the focus to `place`, so that screen readers continue there. Hides the focus outline, which only keyboard users need:
 * they see it again when they move on.
 */
export function focusForScreenReader(place: HTMLElement | null | undefined): void {
  if (!place) return
  place.style.outline = 'none'
  const leave = () => {
    // The user has switched to another app, and returns to this element later.
    if (document.activeElement === place) return
    place.style.outline = ''
    place.removeEventListener('blur', leave)
  }
  place.addEventListener('blur', leave)
  place.focus({ preventScroll: true })
}

/**
 * Moves the focus for screen readers: to a popup or dialog when it opens, and back to the button that opened it when it closes.
 * `content` is an element inside the popup.
 */
export function usePopupFocus(isOpen: Readonly<Ref<unknown>>, content: Readonly<Ref<HTMLElement | null>>): void {
  let opener: HTMLElement | null = null
  function move() {
    const popup = content.value?.closest<HTMLElement>('.van-popup, [role=alertdialog]')
    const focused = document.activeElement!
    const isInside = popup?.contains(focused)
    // A field that is being edited keeps the focus: leaving it would apply its value, which may open another dialog.
    if (isOpen.value && !isInside && !focused.matches('input, textarea, [contenteditable]')) focusForScreenReader(popup)
    else if (!isOpen.value && (isInside || focused === document.body) && opener?.matches(BUTTON)) focusForScreenReader(opener)
  }
  watch(
    isOpen,
    (is, was) => {
      if (is) opener = document.activeElement as HTMLElement
      if (is || was) requestAnimationFrame(move)
    },
    { immediate: true },
  )
}
