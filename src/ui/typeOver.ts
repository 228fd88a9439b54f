/** What is typed next takes the place of all that the field holds. For its `focus`. */
export function typeOver({ target }: FocusEvent): void {
  const field = target as HTMLInputElement | HTMLTextAreaElement
  const { value } = field
  field.select()
  // Safari puts the cursor where the finger was once that is up. Chromium doesn't, and selected once more it wouldn't at the next tap.
  const again = () => field.value === value && field.selectionStart === field.selectionEnd && field.select()
  // A later tap is meant to put it there.
  field.addEventListener('mouseup', () => setTimeout(again), { once: true, signal: AbortSignal.timeout(300) })
}
