/** Handles `focus` of a field: selects its text, so that typing replaces it. */
export function selectOnFocus({ target }: FocusEvent): void {
  const field = target as HTMLInputElement | HTMLTextAreaElement
  const { value } = field
  field.select()
  // When the finger is lifted, Safari replaces the selection by a cursor: then select again. Chromium keeps the selection, and selecting
  // again there would stop the next tap from placing the cursor.
  const again = () => field.value === value && field.selectionStart === field.selectionEnd && field.select()
  // Only for this tap: a later one is meant to place the cursor.
  field.addEventListener('mouseup', () => setTimeout(again), { once: true, signal: AbortSignal.timeout(300) })
}
