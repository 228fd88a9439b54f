import type { Paging } from '@/kit/request'
import {
  attach,
  DOCUMENTS,
  log,
  logsOf,
  needStatus,
  numberOf,
  vouchersOf,
  type ActionContext,
  type Ref,
  type StoredDoc,
} from './ledger/documents'
import { barePage, done, needRow, page, Refusal, type Call } from './serve'
import { nextId, type Shop } from './world'

export type RowFilters<T, Q> = { [K in Exclude<keyof Q, 'page' | 'limit'>]-?: (row: T, value: NonNullable<Q[K]>) => boolean }

/**
 * The rows that pass every filter of a list's query. Empty values filter nothing. A key that the list doesn't know
 * is refused, so that a filter without effect is noticed.
 */
export function filterRows<T, Q extends object>(rows: T[], query: Q, filters: RowFilters<T, Q>): T[] {
  const asked = Object.entries(query).filter(([key]) => key !== 'page' && key !== 'limit')
  const unknown = asked.find(([key]) => !Object.hasOwn(filters, key))
  if (unknown) throw new Refusal(`不支持的查询条件：${unknown[0]}`)
  const active = asked.filter(([, value]) => value !== '' && !(Array.isArray(value) && !value.length))
  const number = active.map(([, value]) => String(value).trim()).find((text) => DOCUMENT.test(text))
  const isNamed = (row: T) => number !== undefined && Object.values(row as object).includes(number)
  return rows.filter((row) =>
    active.every(([key, value]) => (PERIOD.test(key) && isNamed(row)) || filters[key as keyof RowFilters<T, Q>](row, value as never)),
  )
}
/** A complete document number like "DD-20240305-0012". Searching for one finds the document even if it is outside the chosen period. */
const DOCUMENT = /^[A-Z]{2}-\d{8}-\d+$/
const PERIOD = /(^|_)(start|end)(_|$)/

/** A filter by one field, of one value or of several. 0 stands for all. */
export const by =
  <K extends string>(field: K) =>
  (row: { [P in K]?: unknown }, value: unknown): boolean =>
    Array.isArray(value) ? value.map(String).includes(String(row[field])) : !Number(value) || String(row[field]) === String(value)

/** A filter by a status for which 0 is a value of its own, and not "all" as in `by`. */
export const is =
  <K extends string>(field: K) =>
  (row: { [P in K]?: unknown }, value: unknown): boolean =>
    [value].flat().some((wanted) => String(wanted) === String(row[field]))

/** A case-insensitive text search in several fields. */
export const search =
  <K extends string>(...fields: K[]) =>
  (row: { [P in K]: unknown }, text: string): boolean =>
    fields.some((field) =>
      String(row[field] ?? '')
        .toLowerCase()
        .includes(String(text).trim().toLowerCase()),
    )

/**
 * Returns whether a time lies in a period. Only as many characters are compared as both texts have, so a period that ends with
 * a day or a minute includes the whole of it. An empty time lies in no period.
 */
export const isWithin = (time: string, start = '', end = ''): boolean =>
  (!start || (time !== '' && time.slice(0, start.length) >= start.slice(0, time.length))) &&
  (!end || (time !== '' && time.slice(0, end.length) <= end.slice(0, time.length)))

type TimeFilter = {
  <K extends string>(field: K): (row: { [P in K]: string }, limit: string) => boolean
  <T>(timeOf: (row: T) => string): (row: T, limit: string) => boolean
}
const timeIn = (row: any, time: string | ((row: any) => string)): string => (typeof time === 'string' ? row[time] : time(row))

/** Filters for the start and the end of a period: `start: since('created'), end: until('created')`. */
export const since: TimeFilter = (time: string | ((row: any) => string)) => (row: any, start: string) => isWithin(timeIn(row, time), start)
export const until: TimeFilter = (time: string | ((row: any) => string)) => (row: any, end: string) => isWithin(timeIn(row, time), '', end)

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

type Tables = { [N in keyof Shop as Shop[N] extends object[] ? N : never]: Shop[N] extends (infer T)[] ? T & object : never }

/**
 * The standard handlers of a table: `const brands = table('brands', 'brand_id', '品牌')`, then `createBrand: brands.add`. `show`
 * completes a record before it is sent, `check` refuses or corrects one before it is stored. `show` is also called before
 * storing, because it throws if fields are missing.
 */
export function table<N extends keyof Tables, K extends keyof Tables[N] & string, S = Tables[N]>(
  table: N,
  key: K,
  name: string,
  own: {
    show?: (row: Tables[N], call: Call) => S
    check?: (row: Tables[N], call: Call) => void
    isUsed?: (row: Tables[N], shop: Shop) => boolean
  } = {},
) {
  type T = Tables[N]
  type Key = { [P in K]: T[K] }
  const rowsOf = (shop: Shop) => shop[table] as unknown as T[]
  const show = own.show ?? ((row: T) => row as unknown as S)
  const find = (shop: Shop, id: unknown): T => needRow(rowsOf(shop), key, id, `${name}不存在或已删除`)

  return {
    find,
    /** Answers with the rows as a plain array, and the total beside it. */
    list:
      <Q extends Paging>(filters: RowFilters<T, Q>) =>
      (query: Q, call: Call) => {
        return barePage(filterRows(rowsOf(call.shop), query, filters), query, (row) => show(row, call))
      },
    info: (params: Key, call: Call) => show(find(call.shop, params[key]), call),
    add(form: Omit<T, K>, call: Call) {
      const row = { ...form, [key]: nextId(call.world) } as T
      own.check?.(row, call)
      show(row, call)
      rowsOf(call.shop).push(row)
      return done('新增成功')
    },
    edit(form: Partial<T> & Key, call: Call) {
      const row = find(call.shop, form[key])
      const changed = { ...row, ...form }
      own.check?.(changed, call)
      show(changed, call)
      Object.assign(row, changed)
      return done('修改成功')
    },
    remove(params: Key, call: Call) {
      const row = find(call.shop, params[key])
      if (own.isUsed?.(row, call.shop)) throw new Refusal(`该${name}正在使用，不能删除`)
      rowsOf(call.shop).splice(rowsOf(call.shop).indexOf(row), 1)
      return done('删除成功')
    },
  }
}

/**
 * The handlers that all kinds of documents share. Documents are found by their key or their number, and can be changed as long
 * as their status is `open`: `const transfers = documents('transfer', { open: 1 })`.
 */
export function documents<Kind extends StoredDoc>(
  kind: Kind,
  own: { open: number; isOf?: (row: Tables[(typeof DOCUMENTS)[Kind]['table']]) => boolean },
) {
  type Own = (typeof DOCUMENTS)[Kind]
  type D = Tables[Own['table']]
  type K = Own['key'] & keyof D
  type S = Own['number'] & keyof D
  type Named = { [P in K]?: number | '' } & { [P in S]?: string }
  const { open } = own
  const { table, name } = DOCUMENTS[kind]
  const [key, number] = [DOCUMENTS[kind].key as K, DOCUMENTS[kind].number as S]
  const rowsOf = (shop: Shop) => shop[table] as unknown as (D & { status: number })[]
  const refOf = (row: { [P in K]: D[K] }): Ref => ({ kind, id: Number(row[key]) })
  const find = (shop: Shop, named: Named): D & { status: number } => {
    const row = rowsOf(shop).find((other) => (named[number] ? other[number] === named[number] : other[key] === Number(named[key])))
    if (!row || own.isOf?.(row) === false) throw new Refusal(`${name}不存在或已删除`)
    return row
  }
  function change(call: ActionContext, named: Named, fields: Partial<D>, remark: string): void {
    const row = find(call.shop, named)
    needStatus(row, open)
    Object.assign(row, fields)
    log(call, refOf(row), remark)
  }

  return {
    refOf,
    find: find as (shop: Shop, named: Named) => D,
    change,
    /** Stores a new document. `image`: photos taken while it was entered; they become its first voucher. */
    add(call: ActionContext, entered: Omit<D, K | S | 'status' | 'created'>, image: string[] = []): D {
      const id = nextId(call.world)
      const row = { ...entered, [key]: id, [number]: numberOf(kind, call, id), status: open, created: call.now } as unknown as D & {
        status: number
      }
      rowsOf(call.shop).push(row)
      log(call, refOf(row), `新增${name}`)
      if (image.length) attach(call, refOf(row), '', image)
      return row
    },
    cancel(named: Named & { remark?: string }, call: Call) {
      change(
        call,
        named,
        { status: -1, ...(named.remark !== undefined && { remark: named.remark }) } as unknown as Partial<D>,
        `取消${name}`,
      )
      return done('取消成功')
    },
    remove(named: Named, { shop }: Call) {
      const row = find(shop, named)
      if (row.status !== -1) throw new Refusal(`只能删除已取消的${name}`)
      Object.assign(shop, { [table]: rowsOf(shop).filter((other) => other !== row) })
      return done('删除成功')
    },
    logs: (shop: Shop, row: D) =>
      logsOf(shop, refOf(row)).map(({ created, true_name, remark }) => ({ created, true_name, content: remark })),
    vouchers: (query: Named & Paging, { shop }: Call) => page(vouchersOf(shop, refOf(find(shop, query))), query).list,
    addVoucher(form: Named & { content: string; image: string[] }, call: Call) {
      if (form.image.length > 6) throw new Refusal('最多上传6张图片')
      attach(call, refOf(find(call.shop, form)), form.content.slice(0, 200), form.image)
      return done('添加成功')
    },
  }
}
