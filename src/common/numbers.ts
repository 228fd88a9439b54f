/** Rounds with floating-point errors: 1.005 becomes 1. For money, use `roundMoney`. */
export const roundNumber = (value: unknown, factor = 100) => Math.round((Number(value) || 0) * factor) / factor

/** Converts full-width characters in typed numbers: Chinese keyboards may write "１２。５" for "12.5". */
export const toHalfWidth = (typed: string) => typed.normalize('NFKC').replaceAll('。', '.')
