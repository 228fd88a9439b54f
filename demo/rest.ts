import type { Paging } from '@/kit/request'
import { Answer, done, need, page, Refusal, type Call } from './serve'
import { nextId, type Shop } from './world'

export type Filters<T, Q> = { [K in Exclude<keyof Q, 'page' | 'limit'>]-?: (row: T, value: NonNullable<Q[K]>) => boolean }

/**
 * The rows that pass every filter of a list's query. Empty values filter nothing. A key that the list doesn't know
 * is refused, so that a filter without effect is noticed.
 */
export function filterRows<T, Q extends object>(rows: T[], query: Q, filters: Filters<T, Q>): T[] {
  const asked = Object.entries(query).filter(([key]) => key !== 'page' && key !== 'limit')
  const unknown = asked.find(([key]) => !Object.hasOwn(filters, key))
  if (unknown) throw new Refusal(`不支持的查询条件：${unknown[0]}`)
  const active = asked.filter(([, value]) => value !== '' && !(Array.isArray(value) && !value.length))
  const number = active.map(([, value]) => String(value).trim()).find((text) => DOCUMENT.test(text))
  const isNamed = (row: T) => number !== undefined && Object.values(row as object).includes(number)
  return rows.filter((row) => active.every(([key, value]) => (PERIOD.test(key) && isNamed(row)) || filters[key as keyof Filters<T, Q>](row, value as never)))
}
/** "DD-20240305-0012": who asks for it in full gets it, whatever the period. */
const DOCUMENT = /^[A-Z]{2}-\d{8}-\d+$/
const PERIOD = /(^|_)(start|end)(_|$)/

/** A filter by one field, of one value or of several. 0 stands for all. */
export const by =
  <K extends string>(field: K) =>
  (row: { [P in K]?: unknown }, value: unknown): boolean =>
    Array.isArray(value) ? value.map(String).includes(String(row[field])) : !Number(value) || String(row[field]) === String(value)

/** A filter by a status, of which 0 is one. */
export const is =
  <K extends string>(field: K) =>
  (row: { [P in K]?: unknown }, value: unknown): boolean =>
    [value].flat().some((wanted) => String(wanted) === String(row[field]))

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

type Tables = { [N in keyof Shop as Shop[N] extends object[] ? N : never]: Shop[N] extends (infer T)[] ? T & object : never }

/**
 * The plain endpoints of a table: `const brands = table('brands', 'brand_id', '品牌', { right: 'brand_list' })`, then
 * `createBrand: brands.add`. `show` completes a record that is sent, `check` refuses or mends one before it is written.
 * A record that can't be shown isn't stored: it lacks something.
 */
export function table<N extends keyof Tables, K extends keyof Tables[N] & string, S = Tables[N]>(
  table: N,
  key: K,
  name: string,
  own: {
    right?: string
    show?: (row: Tables[N], call: Call) => S
    check?: (row: Tables[N], call: Call) => void
    isUsed?: (row: Tables[N], shop: Shop) => boolean
  } = {},
) {
  type T = Tables[N]
  type Key = { [P in K]: T[K] }
  const rowsOf = (shop: Shop) => shop[table] as unknown as T[]
  const show = own.show ?? ((row: T) => row as unknown as S)
  const find = (shop: Shop, id: unknown): T => {
    const row = rowsOf(shop).find((other) => String(other[key]) === String(id))
    if (!row) throw new Refusal(`${name}不存在或已删除`)
    return row
  }
  const writing = (call: Call) => void (own.right && need(call, own.right))

  return {
    find,
    /** A bare list with its total beside it. */
    list:
      <Q extends Paging>(filters: Filters<T, Q>) =>
      (query: Q, call: Call) => {
        const { list, count } = page(filterRows(rowsOf(call.shop), query, filters), query)
        return new Answer(list.map((row) => show(row, call)), { count })
      },
    info: (params: Key, call: Call) => show(find(call.shop, params[key]), call),
    add(form: Omit<T, K>, call: Call) {
      writing(call)
      const row = { ...form, [key]: nextId(call.world) } as T
      own.check?.(row, call)
      show(row, call)
      rowsOf(call.shop).push(row)
      return done('新增成功')
    },
    edit(form: Partial<T> & Key, call: Call) {
      writing(call)
      const row = find(call.shop, form[key])
      const changed = { ...row, ...form }
      own.check?.(changed, call)
      show(changed, call)
      Object.assign(row, changed)
      return done('修改成功')
    },
    remove(params: Key, call: Call) {
      writing(call)
      const row = find(call.shop, params[key])
      if (own.isUsed?.(row, call.shop)) throw new Refusal(`该${name}正在使用，不能删除`)
      rowsOf(call.shop).splice(rowsOf(call.shop).indexOf(row), 1)
      return done('删除成功')
    },
  }
}
