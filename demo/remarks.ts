import { isSameRef, type ActionContext, type Ref } from './ledger/documents'
import { Refusal } from './handlers'
import type { Shop } from './world'

/** A staff member's note about a document, or a proof that its goods have arrived (`receipt`). */
export interface Remark {
  doc: Ref
  type: 'note' | 'receipt'
  created: string
  true_name: string
  content: string
  image: string[]
}

export function writeRemark(
  { shop, staff, now }: ActionContext,
  doc: Ref,
  type: Remark['type'],
  content: string,
  image: string[] = [],
): void {
  if (!content && !image.length) throw new Refusal('请填写备注')
  shop.remarks.push({ doc, type, created: now, true_name: staff.true_name, content, image })
}

/** The newest first. */
export const remarksOf = ({ remarks }: Shop, doc: Ref, type: Remark['type']) =>
  remarks.filter((row) => row.type === type && isSameRef(row.doc, doc)).reverse()
