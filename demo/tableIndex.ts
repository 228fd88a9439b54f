/**
 * Returns a function that finds a table's rows by a key through an index, without searching the table. Rows may be added or
 * removed at the end, or the whole array replaced, but the keys of a row must never change.
 */
export function createIndex<T extends object>(keysOf: (row: T) => (string | number)[]) {
  const known = new WeakMap<T[], { size: number; last?: T; found: Map<string | number, T[]> }>()
  return (rows: T[], key: string | number): readonly T[] => {
    let table = known.get(rows)
    if (!table || table.last !== rows[table.size - 1]) known.set(rows, (table = { size: 0, found: new Map() }))
    for (; table.size < rows.length; table.size++) {
      const row = rows[table.size]
      for (const own of keysOf(row)) {
        const same = table.found.get(own)
        if (same) same.push(row)
        else table.found.set(own, [row])
      }
      table.last = row
    }
    return table.found.get(key) ?? []
  }
}
