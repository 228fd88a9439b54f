const withTime = 'yyyy-mm-dd hh:MM:ss'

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

/** Kind 1 gives the date, kind 2 the date with the time. */
export const getCurrentDate = (kind: number) => (kind === 1 ? timeFormat() : kind === 2 ? timeFormat(null, withTime) : '')

export const formatDateFn = (date: Date | number | string) => format(new Date(date), withTime)

/** From the first of the month at 00:00:00 to the first of the next at 23:59:59, in days. */
export const getMonthDays = (year: number, month: number) => new Date(year, month + 1, 0).getDate() + 86399 / 86400

const period = (first: Date, last: Date) => ({
  startDate: format(first, 'yyyy-mm-dd 00:00:00'),
  endDate: format(last, 'yyyy-mm-dd 23:59:59'),
})

/** The week (kind 1, from Monday) or month (kind 2) that lies `offset` periods back. */
export function getAppointedDate(kind: number, offset = 0) {
  const today = new Date()
  const year = today.getFullYear()
  if (kind === 1) {
    const monday = today.getDate() - ((today.getDay() + 6) % 7) - 7 * offset
    return period(new Date(year, today.getMonth(), monday), new Date(year, today.getMonth(), monday + 6))
  }
  if (kind === 2) {
    const month = today.getMonth() - offset
    return period(new Date(year, month, 1), new Date(year, month, Math.floor(getMonthDays(year, month))))
  }
  return { startDate: '', endDate: '' }
}

// ——— visits: a date is whatever the server or the phone gives as one ———

type Moment = Date | number | string

// Safari reads no time after dashes.
const moment = (value: Moment) => new Date(typeof value === 'string' ? value.replaceAll('-', '/') : value)
const two = (value: number) => String(Math.floor(value)).padStart(2, '0')

export const getTodayDate = () => timeFormat()
export const getDate90DaysLater = () => timeFormat(new Date().setDate(new Date().getDate() + 90))
export const getTimeFromString = (date: Moment) => format(moment(date), 'h:MM')
export const areDatesInSameMonth = (a: Moment, b: Moment) => format(moment(a), 'yyyy-mm') === format(moment(b), 'yyyy-mm')

/** First and last day. */
export function getMonthStartAndEnd(date: Moment): [string, string] {
  const day = moment(date)
  return [format(day, 'yyyy-mm-01'), format(new Date(day.getFullYear(), day.getMonth() + 1, 0), 'yyyy-mm-dd')]
}

/** "2小时5分钟" between two moments, whichever is first. */
export function getTimeDifference(start: Moment, end: Moment = new Date()) {
  const minutes = Math.floor(Math.abs(moment(end).getTime() - moment(start).getTime()) / 60_000)
  return `${Math.floor(minutes / 60)}小时${minutes % 60}分钟`
}

/** "03:07:09" since then. */
export function timeDifference(start: Moment) {
  const seconds = Math.max(0, Date.now() - moment(start).getTime()) / 1000 || 0
  return [seconds / 3600, (seconds / 60) % 60, seconds % 60].map(two).join(':')
}
