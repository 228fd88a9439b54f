import { randomBytes } from 'node:crypto'
import type { Call } from '../serve'

/** A document that anybody can see who has been sent its address. */
export interface SharedDocument {
  kind: 'order' | 'return' | 'statement'
  /** of a statement, that of its customer */
  id: number
  /** the days of a statement */
  start?: string
  end?: string
  /** who has shared it first */
  manage_id: number
}

type Asked = Omit<SharedDocument, 'manage_id'>

/** Where a document is shared, in the browser and in the shop's mini program. Nobody can guess the key; shared again, it keeps it. */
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
