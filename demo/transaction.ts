import type { World } from './world'

/**
 * Runs `act`, and undoes all its changes if it throws. A table is copied when it is first read, so `act` must read everything
 * that it changes from the `world` that it is given. If `act` is async, nothing is undone when it rejects.
 */
export function runTransaction<T>(world: World, act: (world: World) => T): T {
  const snapshots = new Map<object, object>()
  const watch = <R extends object>(record: R, parts: Partial<R> = {}): R => {
    snapshots.set(record, { ...record })
    const get = (_: R, name: string | symbol) => parts[name as keyof R] ?? takeSnapshot(record[name as keyof R], snapshots)
    return new Proxy(record, { get })
  }
  try {
    return act(watch(world, { shops: world.shops.map((shop) => watch(shop)) }))
  } catch (error) {
    snapshots.forEach(restore)
    throw error
  }
}

function takeSnapshot<T>(value: T, snapshots: Map<object, object>): T {
  if (typeof value !== 'object' || value === null || snapshots.has(value)) return value
  snapshots.set(value, Array.isArray(value) ? value.slice() : { ...value })
  for (const name in value) takeSnapshot(value[name], snapshots)
  return value
}

/** Restores the contents of the same object, because other records refer to it. */
function restore(snapshot: object, record: object): void {
  if (Array.isArray(record)) record.length = (snapshot as unknown[]).length
  else for (const name of Object.keys(record)) if (!Object.hasOwn(snapshot, name)) delete record[name as never]
  Object.assign(record, snapshot)
}
