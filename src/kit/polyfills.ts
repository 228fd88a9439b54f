/** Polyfills for phones that are some years old: array methods for Chromium before 110, `canParse` before 120. */
const arrayMethods = {
  toReversed(this: unknown[]) {
    return [...this].reverse()
  },
  toSorted(this: unknown[], compare?: (one: unknown, other: unknown) => number) {
    return [...this].sort(compare)
  },
  toSpliced(this: unknown[], ...change: [number, number, ...unknown[]]) {
    const copy = [...this]
    copy.splice(...change)
    return copy
  },
}
// With a simple assignment, `for…in` loops over arrays would include the methods.
for (const [name, value] of Object.entries(arrayMethods))
  if (!(name in Array.prototype)) Object.defineProperty(Array.prototype, name, { value })

URL.canParse ??= (address, base) => {
  try {
    return Boolean(new URL(address, base))
  } catch {
    return false
  }
}
