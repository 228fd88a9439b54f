import { calendarMonth, calendarWeek, timeFormat } from './dates'

/** First and last moment, as "yyyy-mm-dd hh:MM:ss" or as days alone. */
export type Range = [start: string, end: string]

const DAY = 86_400_000
const rolling = { 近7天: 7, 近30天: 30, 近3个月: 90, 近半年: 180, 近一年: 365 }

const byCalendar = ['今日', '昨日', '本周', '上周', '本月', '上月'] as const

export type Period = (typeof byCalendar)[number] | keyof typeof rolling

/** Returns whether a label is the name of a period, not a range of days like "5/1~5/7". */
export const isPeriod = (label: string): label is Period => label in rolling || byCalendar.some((name) => name === label)

const daysAgo = (days: number) => timeFormat(Date.now() - days * DAY)
const wholeDays = (first: string, last: string): Range => [`${first} 00:00:00`, `${last} 23:59:59`]

export function periodRange(period: Period): Range {
  switch (period) {
    case '今日':
      return wholeDays(daysAgo(0), daysAgo(0))
    case '昨日':
      return wholeDays(daysAgo(1), daysAgo(1))
    case '本周':
      return calendarWeek()
    case '上周':
      return calendarWeek(1)
    case '本月':
      return [calendarMonth()[0], wholeDays('', daysAgo(0))[1]]
    case '上月':
      return calendarMonth(1)
    default:
      return wholeDays(daysAgo(rolling[period]), daysAgo(0))
  }
}

/** "5/1~5/7" */
export const rangeLabel = (range: Range): string => range.map((text) => text.slice(5, 10).split('-').map(Number).join('/')).join('~')

/** Returns why a range isn't allowed, or '' if it is. */
export function rangeFault([start, end]: Range, maxDays = 0): string {
  if (end < start) return '结束时间不能早于开始时间'
  const length = Date.parse(end.replace(' ', 'T')) - Date.parse(start.replace(' ', 'T'))
  return maxDays && length > maxDays * DAY ? `不能超过${maxDays}天` : ''
}
