import { watch, type Ref } from 'vue'

/** A field would bring the keyboard up again. */
export const BUTTON = 'button, [role=button]'

/** Lets whoever listens to the screen go on there. A keyboard shows its place at its next step: nobody else shall see it. */
export function goOnAt(place: HTMLElement | null | undefined): void {
  if (!place) return
  place.style.outline = 'none'
  const leave = () => {
    // The user has turned to another app, and comes back to this place.
    if (document.activeElement === place) return
    place.style.outline = ''
    place.removeEventListener('blur', leave)
  }
  place.addEventListener('blur', leave)
  place.focus({ preventScroll: true })
}

/** A popup or question is heard when it opens, and then the button that had led to it. `content` is what lies in it. */
export function useFocus(isOpen: Readonly<Ref<unknown>>, content: Readonly<Ref<HTMLElement | null>>): void {
  let opener: HTMLElement | null = null
  function move() {
    const popup = content.value?.closest<HTMLElement>('.van-popup, [role=alertdialog]')
    const focused = document.activeElement!
    const isInside = popup?.contains(focused)
    // What is being typed counts once its field is left, and may raise a question of its own.
    if (isOpen.value && !isInside && !focused.matches('input, textarea, [contenteditable]')) goOnAt(popup)
    else if (!isOpen.value && (isInside || focused === document.body) && opener?.matches(BUTTON)) goOnAt(opener)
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
