/** Makes a text field as high as its text in browsers that don't see to that themselves. Its class says how high at most. */
function fit(field: HTMLTextAreaElement): void {
  if (CSS.supports('field-sizing', 'content')) return
  field.style.height = ''
  // Out of sight it has no height to take.
  if (field.scrollHeight) field.style.height = `${field.scrollHeight}px`
}

export const vGrow = { mounted: fit, updated: fit }
