/** Rounds in binary, so that 1.005 gives 1. Money is rounded by `roundMoney`. */
export const roundNumber = (value: unknown, factor = 100) => Math.round((Number(value) || 0) * factor) / factor
