/** What browsers lack on phones that are some years old: these copies of arrays before Chromium 110, `canParse` before 120. */
const copies = {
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
// Merely assigned, they would turn up in loops over an array's keys.
for (const [name, value] of Object.entries(copies)) if (!(name in Array.prototype)) Object.defineProperty(Array.prototype, name, { value })

URL.canParse ??= (address, base) => {
  try {
    return Boolean(new URL(address, base))
  } catch {
    return false
  }
}
