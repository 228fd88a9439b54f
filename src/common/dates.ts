const WITH_TIME = 'yyyy-mm-dd hh:MM:ss'

function format(date: Date, pattern: string) {
  if (Number.isNaN(date.getTime())) return ''
  const parts = {
    y: date.getFullYear(),
    m: date.getMonth() + 1,
    d: date.getDate(),
    h: date.getHours(),
    M: date.getMinutes(),
    s: date.getSeconds(),
  }
  return Object.entries(parts).reduce(
    (text, [letter, value]) => text.replace(new RegExp(`${letter}+`), (run) => String(value).padStart(run.length, '0')),
    pattern,
  )
}

/** Takes milliseconds, seconds (ten digits) or a local date text; nothing means now. */
export function timeFormat(value?: number | string | null, pattern = 'yyyy-mm-dd') {
  if (!value) return format(new Date(), pattern)
  const text = String(value)
  const [year, month, day, hour = 0, minute = 0, second = 0] = text.split(/[- :/]/).map(Number)
  if (month && day) return format(new Date(year!, month - 1, day, hour, minute, second), pattern)
  return format(new Date(Number(value) * (text.length === 10 ? 1000 : 1)), pattern)
}

/** "2024-01-05" */
export const today = () => timeFormat()

/** "2024-01-05 09:07:03" */
export const now = () => timeFormat(null, WITH_TIME)
export const dateTimeOf = (date: Date | number | string) => format(new Date(date), WITH_TIME)

/** Returns the time, or '' if it isn't set: servers may send zeros then. */
export const momentText = (text?: string | null) => (!text || text.startsWith('0000') ? '' : text)

const wholeDays = (first: Date, last: Date): [string, string] => [format(first, 'yyyy-mm-dd 00:00:00'), format(last, 'yyyy-mm-dd 23:59:59')]

/** Returns the first and last moment of this week, or of the week `back` weeks ago. Weeks begin on Monday. */
export function calendarWeek(back = 0) {
  const day = new Date()
  const monday = day.getDate() - ((day.getDay() + 6) % 7) - 7 * back
  return wholeDays(new Date(day.getFullYear(), day.getMonth(), monday), new Date(day.getFullYear(), day.getMonth(), monday + 6))
}

/** Returns the first and last moment of this month, or of the month `back` months ago. */
export function calendarMonth(back = 0) {
  const day = new Date()
  const month = day.getMonth() - back
  return wholeDays(new Date(day.getFullYear(), month, 1), new Date(day.getFullYear(), month + 1, 0))
}

/** "2024-3-5" and 30 days make "2024-4-4". */
export function daysAfter(date: string, days: number): string {
  const [year, month, day] = date.split('-').map(Number)
  const result = new Date(year, month - 1, day + days)
  return [result.getFullYear(), result.getMonth() + 1, result.getDate()].join('-')
}

// ——— visits: dates are objects, timestamps or texts ———

type Moment = Date | number | string

// Safari can't parse a time after a date with dashes.
const moment = (value: Moment) => new Date(typeof value === 'string' ? value.replaceAll('-', '/') : value)
const twoDigits = (value: number) => String(Math.floor(value)).padStart(2, '0')

export const in90Days = () => timeFormat(new Date().setDate(new Date().getDate() + 90))
export const timeOfDay = (date: Moment) => format(moment(date), 'h:MM')

/** Returns the first and last day of the month. */
export function monthOf(date: Moment): [string, string] {
  const day = moment(date)
  return [format(day, 'yyyy-mm-01'), format(new Date(day.getFullYear(), day.getMonth() + 1, 0), 'yyyy-mm-dd')]
}

/** "2小时5分钟" between two moments, whichever is first. */
export function hoursBetween(start: Moment, end: Moment = new Date()) {
  const minutes = Math.floor(Math.abs(moment(end).getTime() - moment(start).getTime()) / 60_000)
  return `${Math.floor(minutes / 60)}小时${minutes % 60}分钟`
}

/** Returns the time since `start`, as "03:07:09". */
export function clockSince(start: Moment) {
  const seconds = Math.max(0, Date.now() - moment(start).getTime()) / 1000 || 0
  return [seconds / 3600, (seconds / 60) % 60, seconds % 60].map(twoDigits).join(':')
}
