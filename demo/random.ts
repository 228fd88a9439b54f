/** Returns a function that gives pseudo-random integers from 0 to `limit - 1`. The same `start` always gives the same sequence. */
export function seededRandom(start: number) {
  let state = start
  return (limit: number) => {
    state = (state * 48271) % 2147483647
    return state % limit
  }
}

export type Random = ReturnType<typeof seededRandom>
