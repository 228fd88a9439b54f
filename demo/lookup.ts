/**
 * Finds a table's rows by a key without a search through it. The table may grow at its end, lose what came last or be
 * replaced whole; rows keep the keys that they came with.
 */
export function lookup<T extends object>(keysOf: (row: T) => (string | number)[]) {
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
