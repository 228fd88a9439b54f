import { createIndex } from '../tableIndex'
import { Refusal, type Call } from '../handlers'
import { nextId, type Shop } from '../world'

/** Who does something in which shop, and when. */
export type ActionContext = Pick<Call, 'world' | 'shop' | 'staff' | 'now'>

/**
 * All kinds of documents. A document's number begins with `letters`, by which people and scanners recognise its kind. `table`,
 * `key` and `number` say where its records are stored, and in which fields they hold their id and number.
 */
export const DOCUMENTS = {
  order: { letters: 'DD', name: '订单', table: 'orders', key: 'order_id', number: 'order_sn' },
  shipBill: { letters: 'FH', name: '发货单', table: 'shipBills', key: 'ship_bill_id', number: 'ship_bill_sn' },
  return: { letters: 'TH', name: '退货单', table: 'returns', key: 'return_order_id', number: 'return_order_sn' },
  in: { letters: 'RK', name: '入库单', table: 'stockDocs', key: 'stock_id', number: 'stock_sn' },
  out: { letters: 'CK', name: '出库单', table: 'stockDocs', key: 'stock_id', number: 'stock_sn' },
  transfer: { letters: 'DB', name: '调拨单', table: 'transfers', key: 'transfer_id', number: 'transfer_sn' },
  replenish: { letters: 'BH', name: '补货单', table: 'replenishments', key: 'replenish_id', number: 'replen_sn' },
  count: { letters: 'PD', name: '盘点单', table: 'counts', key: 'check_inventory_id', number: 'check_sn' },
  purchase: { letters: 'CG', name: '采购单', table: 'purchases', key: 'purchase_id', number: 'purchase_sn' },
  purchaseReturn: {
    letters: 'CT',
    name: '采购退货单',
    table: 'purchaseReturns',
    key: 'purchase_return_id',
    number: 'purchase_return_sn',
  },
  requisition: {
    letters: 'YH',
    name: '要货单',
    table: 'retailRequisitions',
    key: 'retail_requisition_id',
    number: 'retail_requisition_sn',
  },
  receipt: { letters: 'SK', name: '收款单', table: 'bills', key: 'bill_id', number: 'bill_sn' },
  payment: { letters: 'FK', name: '付款单', table: 'bills', key: 'bill_id', number: 'bill_sn' },
  fund: { letters: 'ZJ', name: '资金流水' },
} as const
export type DocKind = keyof typeof DOCUMENTS
/** Kinds whose documents are stored in a table. */
export type StoredDoc = { [K in DocKind]: (typeof DOCUMENTS)[K] extends { table: string } ? K : never }[DocKind]

/** A reference to a document, or to a customer or supplier. */
export interface Ref {
  kind: DocKind | 'customer' | 'supplier'
  id: number
}
export const refKey = ({ kind, id }: Ref) => `${kind}/${id}`
export const isSameRef = (a: Ref | undefined, b: Ref) => a?.kind === b.kind && a.id === b.id

/** Refuses a change if a document doesn't have one of the `allowed` statuses any more, for example because a colleague was faster. */
export function needStatus<S>({ status }: { status: S }, ...allowed: S[]): void {
  if (!allowed.includes(status)) throw new Refusal('单据状态已变更，请刷新后重试')
}

/** "DD-20240305-0012" */
export const createNumber = (kind: DocKind, { now }: Pick<ActionContext, 'now'>, serial: number) =>
  `${DOCUMENTS[kind].letters}-${now.slice(0, 10).replaceAll('-', '')}-${String(serial).padStart(4, '0')}`

/** Returns the record of a document. `undefined`: it was deleted, or its kind has no table. */
export function recordOf(shop: Shop, { kind, id }: Ref): Record<string, unknown> | undefined {
  const own = (DOCUMENTS as Record<string, { table?: keyof Shop; key?: string } | undefined>)[kind]
  return own?.table && (shop[own.table] as unknown as Record<string, unknown>[]).find((row) => row[own.key!] === id)
}

/** Returns the number of a document, like "DD-20240305-0012". */
export const snOf = (shop: Shop, doc: Ref) =>
  recordOf(shop, doc)?.[(DOCUMENTS as Record<string, { number?: string }>)[doc.kind].number!] as string | undefined

export interface LogRow {
  doc: Ref
  created: string
  manage_id: number
  true_name: string
  remark: string
}
const logsBy = createIndex<LogRow>(({ doc }) => [refKey(doc)])
export const log = ({ shop, staff, now }: ActionContext, doc: Ref, remark: string) =>
  void shop.logs.push({ doc, created: now, manage_id: staff.manage_id, true_name: staff.true_name, remark })
export const logsOf = ({ logs }: Shop, doc: Ref) => [...logsBy(logs, refKey(doc))]

/** Photos with a note that staff have attached to a document. */
export interface StoredVoucher {
  voucher_id: number
  doc: Ref
  created: string
  true_name: string
  content: string
  image: string[]
}
const vouchersBy = createIndex<StoredVoucher>(({ doc }) => [refKey(doc)])
export const attachVoucher = ({ world, shop, staff, now }: ActionContext, doc: Ref, content: string, image: string[]) =>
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
