/** "2024-3-5" and 30 days make "2024-4-4". */
export function daysAfter(date: string, days: number): string {
  const [year, month, day] = date.split('-').map(Number)
  const there = new Date(year, month - 1, day + days)
  return [there.getFullYear(), there.getMonth() + 1, there.getDate()].join('-')
}
