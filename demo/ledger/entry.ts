import type { Call } from '../serve'
import type { Shop } from '../world'

/** Who does something in which shop, and when. */
export type Entry = Pick<Call, 'world' | 'shop' | 'staff' | 'now'>

/** A record of any table. */
export interface Ref {
  kind: 'order' | 'return' | 'purchase' | 'purchaseReturn' | 'transfer' | 'replenish' | 'count' | 'customer' | 'supplier'
  id: number
}
export const isSame = (a: Ref | undefined, b: Ref) => a?.kind === b.kind && a.id === b.id

const PREFIX = { order: 'DD', shipBill: 'FH', in: 'RK', out: 'CK', receipt: 'SK', payment: 'FK' } as const

/** "DD-20240305-0012": the letters tell the kind of document, and scanners go by them. */
export const numberOf = (kind: keyof typeof PREFIX, { now }: Pick<Entry, 'now'>, serial: number) =>
  `${PREFIX[kind]}-${now.slice(0, 10).replaceAll('-', '')}-${String(serial).padStart(4, '0')}`

export interface Log {
  doc: Ref
  created: string
  true_name: string
  remark: string
}
export const log = ({ shop, staff, now }: Entry, doc: Ref, remark: string) => void shop.logs.push({ doc, created: now, true_name: staff.true_name, remark })
export const logsOf = ({ logs }: Shop, doc: Ref) => logs.filter((row) => isSame(row.doc, doc))

export function groupBy<T, K>(rows: T[], key: (row: T) => K): Map<K, T[]> {
  const groups = new Map<K, T[]>()
  for (const row of rows) groups.set(key(row), [...(groups.get(key(row)) ?? []), row])
  return groups
}
