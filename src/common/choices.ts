/** Options written down in a line: `choices({ 全部: 0, 开通: 1 })`. */
export const choices = <T extends number | string>(values: Record<string, T>) =>
  Object.entries(values).map(([label, value]) => ({ label, value }))
