import { randomBytes } from 'node:crypto'
import type { Call } from '../handlers'

/** A document that anybody who has its link can see. */
export interface SharedDocument {
  kind: 'order' | 'return' | 'statement'
  /** id of the order or return; for a statement, that of its customer */
  id: number
  /** the days of a statement */
  start?: string
  end?: string
  /** who has shared it first */
  manage_id: number
}

type Asked = Omit<SharedDocument, 'manage_id'>

/**
 * Returns the links to a shared document, for the browser and the mini program. The key
 * in them is random. It stays the same when the document is shared again.
 */
export function sharedLinks(call: Call, document: Asked): { url: string; mini: string } {
  const key = keyOf(call, document)
  return { url: `${call.origin ?? ''}/v3/share/${key}`, mini: `packageSub/pages/shared/index?key=${key}` }
}

function keyOf({ world, staff }: Call, document: Asked): string {
  const isSame = (row: SharedDocument) => (['kind', 'id', 'start', 'end'] as const).every((field) => row[field] === document[field])
  const known = Object.entries(world.shared).find(([, row]) => isSame(row))
  if (known) return known[0]
  const key = randomBytes(16).toString('base64url')
  world.shared[key] = { ...document, manage_id: staff.manage_id }
  return key
}
