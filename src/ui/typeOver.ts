/** What is typed next takes the place of all that the field holds. For its `focus`. */
export function typeOver({ target }: FocusEvent): void {
  const field = target as HTMLInputElement | HTMLTextAreaElement
  const { value } = field
  field.select()
  // Safari puts the cursor where the finger was once that is up.
  field.addEventListener('mouseup', () => setTimeout(() => field.value === value && field.select()), { once: true })
}
