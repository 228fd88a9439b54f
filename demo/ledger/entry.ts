import { lookup } from '../lookup'
import { Refusal, type Call } from '../serve'
import { nextId, type Shop } from '../world'

/** Who does something in which shop, and when. */
export type Entry = Pick<Call, 'world' | 'shop' | 'staff' | 'now'>

/** Scanners and people tell documents apart by these letters. */
const PREFIX = {
  order: 'DD',
  shipBill: 'FH',
  return: 'TH',
  in: 'RK',
  out: 'CK',
  transfer: 'DB',
  replenish: 'BH',
  count: 'PD',
  purchase: 'CG',
  purchaseReturn: 'CT',
  receipt: 'SK',
  payment: 'FK',
  fund: 'ZJ',
  requisition: 'YH',
} as const
export type DocKind = keyof typeof PREFIX

/** A document, or whom it concerns. */
export interface Ref {
  kind: DocKind | 'customer' | 'supplier'
  id: number
}
export const refKey = ({ kind, id }: Ref) => `${kind}/${id}`
export const isSame = (a: Ref | undefined, b: Ref) => a?.kind === b.kind && a.id === b.id

/** A document can only be changed as long as nobody has taken it further. */
export function needStatus<S>({ status }: { status: S }, ...allowed: S[]): void {
  if (!allowed.includes(status)) throw new Refusal('单据状态已变更，请刷新后重试')
}

/** "DD-20240305-0012" */
export const numberOf = (kind: DocKind, { now }: Pick<Entry, 'now'>, serial: number) =>
  `${PREFIX[kind]}-${now.slice(0, 10).replaceAll('-', '')}-${String(serial).padStart(4, '0')}`

export interface Log {
  doc: Ref
  created: string
  manage_id: number
  true_name: string
  remark: string
}
const logsBy = lookup<Log>(({ doc }) => [refKey(doc)])
export const log = ({ shop, staff, now }: Entry, doc: Ref, remark: string) =>
  void shop.logs.push({ doc, created: now, manage_id: staff.manage_id, true_name: staff.true_name, remark })
export const logsOf = ({ logs }: Shop, doc: Ref) => [...logsBy(logs, refKey(doc))]

/** Photos with a note that staff have attached to a document. */
export interface Voucher {
  voucher_id: number
  doc: Ref
  created: string
  true_name: string
  content: string
  image: string[]
}
const vouchersBy = lookup<Voucher>(({ doc }) => [refKey(doc)])
export const attach = ({ world, shop, staff, now }: Entry, doc: Ref, content: string, image: string[]) =>
  void shop.vouchers.push({ voucher_id: nextId(world), doc, created: now, true_name: staff.true_name, content, image })
/** The newest first. */
export const vouchersOf = ({ vouchers }: Shop, doc: Ref) => [...vouchersBy(vouchers, refKey(doc))].reverse()

export function groupBy<T, K>(rows: T[], key: (row: T) => K): Map<K, T[]> {
  const groups = new Map<K, T[]>()
  for (const row of rows) {
    const group = groups.get(key(row))
    if (group) group.push(row)
    else groups.set(key(row), [row])
  }
  return groups
}
