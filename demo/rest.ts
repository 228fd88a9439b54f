import { Refusal } from './serve'

type Filters<T, Q> = { [K in Exclude<keyof Q, 'page' | 'limit'>]-?: (row: T, value: NonNullable<Q[K]>) => boolean }

/**
 * The rows that pass every filter of a list's query. Empty values filter nothing. A key that the list doesn't know
 * is refused, so that a filter without effect is noticed.
 */
export function filterRows<T, Q extends object>(rows: T[], query: Q, filters: Filters<T, Q>): T[] {
  const asked = Object.entries(query).filter(([key]) => key !== 'page' && key !== 'limit')
  const unknown = asked.find(([key]) => !(key in filters))
  if (unknown) throw new Refusal(`不支持的查询条件：${unknown[0]}`)
  const active = asked.filter(([, value]) => value !== '' && !(Array.isArray(value) && !value.length))
  return rows.filter((row) => active.every(([key, value]) => filters[key as keyof Filters<T, Q>](row, value as never)))
}

/** A filter by one field, of one value or of several. 0 stands for all. */
export const by =
  <K extends string>(field: K) =>
  (row: { [P in K]?: unknown }, value: unknown): boolean =>
    Array.isArray(value) ? value.map(String).includes(String(row[field])) : !Number(value) || String(row[field]) === String(value)

/** A filter by a text in one of several fields, whatever its case. */
export const search =
  <K extends string>(...fields: K[]) =>
  (row: { [P in K]: unknown }, text: string): boolean =>
    fields.some((field) => String(row[field] ?? '').toLowerCase().includes(String(text).trim().toLowerCase()))

export type Tree<T> = T & { children: Tree<T>[] }

/** Rows with a `parent_id` as a tree. */
export function treeOf<K extends string, T extends { parent_id: number } & { [P in K]: number }>(rows: T[], key: K, parent = 0): Tree<T>[] {
  return rows.filter((row) => row.parent_id === parent).map((row) => ({ ...row, children: treeOf(rows, key, row[key]) }))
}

/** The ids of some nodes and of all that lie below them. */
export function withBelow<K extends string, T extends { parent_id: number } & { [P in K]: number }>(rows: T[], key: K, ids: number[]): number[] {
  const below = rows.filter((row) => ids.includes(row.parent_id)).map((row) => row[key])
  return below.length ? [...ids, ...withBelow(rows, key, below)] : ids
}
