/** Options written down in a line: `choices({ 全部: 0, 开通: 1 })`. */
export const choices = <T extends number | string>(values: Record<string, T>) =>
  Object.entries(values).map(([label, value]) => ({ label, value }))

/** What a period is about: the time that something was entered, or a day of its own, which is sent without times. */
export const timeOrDay = (time: string, day: string) => ({
  field: 'time_type',
  options: [
    { label: time, value: 1 },
    { label: day, value: 2, days: true },
  ],
})
