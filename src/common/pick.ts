/** Returns an object with only these keys. Those that `source` lacks are `undefined`. */
export const pick = <T extends object, K extends keyof T>(keys: readonly K[], source: T) =>
  Object.fromEntries(keys.map((key) => [key, source[key]])) as Pick<T, K>
