import { Refusal } from './handlers'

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
export const exactly =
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
