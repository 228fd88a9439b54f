/** The space for a table and what its header and sums take of it, in points. */
export interface TableSpace {
  /** available height on its first page, and on each further page */
  first: number
  next: number
  head: number
  foot: number
  /** Whether the sums are printed on every page or only after the last row. */
  sums: 'every' | 'last'
}

/** Returns how many rows fit on each page. `rows` are their heights. The first page gets 0 if not even one row fits. */
export function splitRows(rows: number[], { first, next, head, foot, sums }: TableSpace): number[] {
  const pages: number[] = []
  let at = 0
  do {
    const room = (pages.length ? next : first) - head
    const below = sums === 'every' ? foot : 0
    let height = 0
    let end = at
    while (end < rows.length && height + rows[end] + below <= room) height += rows[end++]
    // If the sums don't fit below the last row, it moves to the next page with them.
    if (end === rows.length && height + foot > room) end--
    // A row that is higher than a page gets a page of its own.
    if (end <= at && pages.length) end = at + 1
    pages.push(Math.max(end, at) - at)
    at = Math.max(end, at)
  } while (at < rows.length)
  return pages
}
