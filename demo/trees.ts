export type Tree<T> = T & { children: Tree<T>[] }

/** Rows with a `parent_id` as a tree. */
export function treeOf<K extends string, T extends { parent_id: number } & { [P in K]: number }>(rows: T[], key: K, parent = 0): Tree<T>[] {
  return rows.filter((row) => row.parent_id === parent).map((row) => ({ ...row, children: treeOf(rows, key, row[key]) }))
}

/** Returns the given ids and those of all nodes below them. */
export function withBelow<K extends string, T extends { parent_id: number } & { [P in K]: number }>(
  rows: T[],
  key: K,
  ids: number[],
): number[] {
  const below = rows.filter((row) => ids.includes(row.parent_id)).map((row) => row[key])
  return below.length ? [...ids, ...withBelow(rows, key, below)] : ids
}

/** Returns whether `id` is one of the nodes that a filter names, or lies below one. A filter that names none matches everything. */
export function isBelow<K extends string, T extends { parent_id: number } & { [P in K]: number }>(
  rows: T[],
  key: K,
  named: unknown,
  id = 0,
): boolean {
  const ids = [named].flat().map(Number).filter(Boolean)
  return !ids.length || withBelow(rows, key, ids).includes(id)
}
