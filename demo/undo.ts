import type { World } from './world'

/**
 * Does something whole or not at all: when it fails, the world is as it was before. A table is remembered when it is
 * first read, so `act` has to take all that it changes from the world that it is given, and before it waits.
 */
export function allOrNothing<T>(world: World, act: (world: World) => T): T {
  const before = new Map<object, object>()
  const watched = <R extends object>(record: R, parts: Partial<R> = {}): R => {
    before.set(record, { ...record })
    const get = (_: R, name: string | symbol) => parts[name as keyof R] ?? remembered(record[name as keyof R], before)
    return new Proxy(record, { get })
  }
  try {
    return act(watched(world, { shops: world.shops.map((shop) => watched(shop)) }))
  } catch (error) {
    before.forEach(restore)
    throw error
  }
}

function remembered<T>(value: T, before: Map<object, object>): T {
  if (typeof value !== 'object' || value === null || before.has(value)) return value
  before.set(value, Array.isArray(value) ? value.slice() : { ...value })
  for (const name in value) remembered(value[name], before)
  return value
}

/** The records themselves stay: others hold on to them. */
function restore(was: object, record: object): void {
  if (Array.isArray(record)) record.length = (was as unknown[]).length
  else for (const name of Object.keys(record)) if (!Object.hasOwn(was, name)) delete record[name as never]
  Object.assign(record, was)
}
