import { reactive, shallowReactive } from 'vue'

/**
 * The ticked rows of a picker page: `const ticks = useTicks<Order>('order_id', given)`. Use it with a `TickRow` around each row and a
 * `TickFooter`. It stores the rows themselves, so that they stay ticked when the list is searched or reloaded.
 */
export function useTicks<T extends object>(key: keyof T & string, given: readonly T[] = []) {
  const keyOf = (row: T) => String(row[key])
  const held = shallowReactive(new Map(given.map((row) => [keyOf(row), row])))

  return reactive({
    /** In the order in which they were ticked. */
    get rows(): T[] {
      return [...held.values()]
    },
    get count(): number {
      return held.size
    },
    has: (row: T) => held.has(keyOf(row)),
    toggle: (row: T) => void (held.delete(keyOf(row)) || held.set(keyOf(row), row)),
    add: (rows: readonly T[]) => rows.forEach((row) => held.set(keyOf(row), row)),
    clear: () => held.clear(),
  })
}

/** What a row needs to show its checkbox. */
export interface Ticks<T extends object> {
  has: (row: T) => boolean
  toggle: (row: T) => void
}
