import type { World } from './world'

/**
 * Runs `act`, and undoes all its changes if it throws. A table is copied when it is first read, so `act` must read everything
 * that it changes from the `world` that it is given. If `act` is async, nothing is undone when it rejects.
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

/** Restores the contents of the same object, because other records refer to it. */
function restore(was: object, record: object): void {
  if (Array.isArray(record)) record.length = (was as unknown[]).length
  else for (const name of Object.keys(record)) if (!Object.hasOwn(was, name)) delete record[name as never]
  Object.assign(record, was)
}
