/** Rounds in binary, so that 1.005 gives 1. Money is rounded by `roundMoney`. */
export const roundNumber = (value: unknown, factor = 100) => Math.round((Number(value) || 0) * factor) / factor

/** A typed figure in the signs that count: Chinese keyboards may write "１２。５". */
export const narrow = (typed: string) => typed.normalize('NFKC').replaceAll('。', '.')
