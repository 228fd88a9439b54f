/** Throws numbers below a limit, always the same ones from the same start. */
export function dice(start: number) {
  let state = start
  return (limit: number) => {
    state = (state * 48271) % 2147483647
    return state % limit
  }
}

export type Dice = ReturnType<typeof dice>
