/** Just these keys; one that the source lacks is there without a value. */
export const pick = <T extends object, K extends keyof T>(keys: readonly K[], source: T) =>
  Object.fromEntries(keys.map((key) => [key, source[key]])) as Pick<T, K>
