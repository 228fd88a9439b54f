import Big from 'big.js'

declare const moneyTag: unique symbol
declare const quantityTag: unique symbol

// At runtime, amounts are numbers or the decimal texts that the server sent. Their type is a symbol, so that `+`, `*`, `<`, `${}`
// and `Math.round` on them don't compile. `@vue-ignore` keeps Vue from expecting symbols in props.
export type Money = /* @vue-ignore */ symbol & { readonly [moneyTag]: true }
export type Quantity = /* @vue-ignore */ symbol & { readonly [quantityTag]: true }

type Amount = Money | Quantity
type Maybe<T> = T | null | undefined

const zero = new Big(0)

function decimal(value: unknown) {
  const text = String(value ?? '').trim()
  if (!text) return zero
  try {
    return new Big(text)
  } catch {
    return zero
  }
}

// Adding 0 turns -0 into 0
const result = <T extends Amount>(value: Big | number) => (Number(value) + 0) as unknown as T

/**
 * Returns a number with at most two decimals as an integer of hundredths, which adds and multiplies exactly, and faster than
 * `Big`. Nearly all amounts are such numbers, and a long document has thousands of sums. `NaN`: any other value, which needs
 * `Big`.
 */
function hundredths(value: unknown): number {
  if (value === undefined || value === null) return 0
  if (typeof value !== 'number') return NaN
  const whole = Math.round(value * 100)
  return whole / 100 === value && Number.isSafeInteger(whole) ? whole : NaN
}

/** Anything that isn't a number counts as 0, here and in all calculations below. Only `yuan` and `plain` show it as it was sent. */
export const money = (value: unknown) => result<Money>(Number.isFinite(value) ? (value as number) : decimal(value).toNumber())
export const quantity = (value: unknown) => money(value) as unknown as Quantity

export function add<T extends Amount>(...values: Maybe<T>[]) {
  let total = 0
  for (const value of values) total += hundredths(value)
  return result<T>(Number.isSafeInteger(total) ? total / 100 : values.reduce((all, value) => all.plus(decimal(value)), zero))
}

export const sum = <Row, T extends Amount>(rows: readonly Row[], pick: (row: Row) => Maybe<T>) => add(...rows.map(pick))

export function subtract<T extends Amount>(from: Maybe<T>, value: Maybe<T>) {
  const left = hundredths(from) - hundredths(value)
  return result<T>(Number.isSafeInteger(left) ? left / 100 : decimal(from).minus(decimal(value)))
}

export function multiply<T extends Amount>(value: Maybe<T>, by: Maybe<Quantity | number>) {
  const product = hundredths(value) * hundredths(by)
  return result<T>(Number.isSafeInteger(product) ? product / 10_000 : decimal(value).times(decimal(by)))
}

/** Divided by 0 it gives 0. */
export function divide<T extends Amount>(value: Maybe<T>, by: Maybe<Quantity | number>) {
  const divisor = decimal(by)
  return result<T>(divisor.eq(0) ? zero : decimal(value).div(divisor))
}

/** -1, 0 or 1, as `sort` wants it. */
export function compare<T extends Amount>(a: Maybe<T>, b: Maybe<T | number>): number {
  const difference = hundredths(a) - hundredths(b)
  return Number.isNaN(difference) ? decimal(a).cmp(decimal(b)) : Math.sign(difference)
}

export const isZero = (value: Maybe<Amount>) => compare(value, 0) === 0

/** Rounds halves away from zero. */
export const roundTo = <T extends Amount>(value: Maybe<T>, decimals: number) =>
  result<T>(decimals >= 2 && !Number.isNaN(hundredths(value)) ? Number(value ?? 0) : decimal(value).round(decimals))

export const roundMoney = (value: Maybe<Money>) => roundTo(value, 2)

/** For charts and for counting, never for arithmetic on money. */
export const toNumber = (value: Maybe<Amount>) => decimal(value).toNumber()

/** 2 as "2.00" with 2 decimals */
export const fixed = (value: Maybe<Amount>, decimals: number) => decimal(value).round(decimals).toFixed(decimals)

/** Returns a figure that the server has already formatted, such as "1,234.50" or "1.2万". `undefined`: it isn't formatted. */
const asSent = (value: unknown) => (typeof value === 'string' && value.trim() && decimal(value) === zero ? value : undefined)

/** 138 as "138.00" */
export const yuan = (value: Maybe<Money>) => asSent(value) ?? fixed(value, 2)

/** "138.50" as "138.5" */
export const plain = (value: Maybe<Amount>) => asSent(value) ?? decimal(value).toFixed()
