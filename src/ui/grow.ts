/** Makes a textarea as high as its text, in browsers without `field-sizing`. Its CSS class limits the height. */
function fit(field: HTMLTextAreaElement): void {
  if (CSS.supports('field-sizing', 'content')) return
  field.style.height = ''
  // A hidden field has a `scrollHeight` of 0.
  if (field.scrollHeight) field.style.height = `${field.scrollHeight}px`
}

export const vGrow = { mounted: fit, updated: fit }
