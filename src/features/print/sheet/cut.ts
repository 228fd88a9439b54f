/** What a table needs beside its rows, in points. */
export interface Frame {
  /** the room on its first page, and on each further one */
  first: number
  next: number
  head: number
  foot: number
  /** Its sums stand on every page, or only behind the last row. */
  sums: 'every' | 'last'
}

/** How many rows of these heights stand on each page. A first page without room for any has 0. */
export function cutRows(rows: number[], { first, next, head, foot, sums }: Frame): number[] {
  const pages: number[] = []
  let at = 0
  do {
    const room = (pages.length ? next : first) - head
    const below = sums === 'every' ? foot : 0
    let height = 0
    let end = at
    while (end < rows.length && height + rows[end] + below <= room) height += rows[end++]
    // The sums follow the last row: they take it along to a further page.
    if (end === rows.length && height + foot > room) end--
    // A row that is higher than a page stands on one of its own.
    if (end <= at && pages.length) end = at + 1
    pages.push(Math.max(end, at) - at)
    at = Math.max(end, at)
  } while (at < rows.length)
  return pages
}
