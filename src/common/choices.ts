/** Returns options with labels: `choices({ 全部: 0, 开通: 1 })`. */
export const choices = <T extends number | string>(values: Record<string, T>) =>
  Object.entries(values).map(([label, value]) => ({ label, value }))

/** Options for what a period filter applies to: the time of an event, such as ordering, or a date, which is sent without times. */
export const timeOrDay = (time: string, day: string) => ({
  field: 'time_type',
  options: [
    { label: time, value: 1 },
    { label: day, value: 2, days: true },
  ],
})
