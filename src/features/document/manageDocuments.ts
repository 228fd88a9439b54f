import { computed } from 'vue'
import { dateTimeOf } from '@/common/dates'
import { plain } from '@/common/money'
import type { DocumentLine } from '@/features/document/lines/line'
import { mayDo } from '@/features/session/rights'
import { choose } from '@/kit/dialog'
import { useDrafts } from '@/kit/drafts'
import { navigateTo, redirectTo, type Query, type usePage } from '@/kit/pages'
import { markAndSend } from '@/kit/request'
import {
  closeDocument,
  currentDocument,
  deepCopy,
  isDocumentOpen,
  latestLines,
  openDocument,
  type InitialContent,
  type Lines,
  type OpenDocument,
} from './openDocuments'
import type { EnteredKind } from './kind'

type Draft<H extends object, L extends DocumentLine> = Lines<L> & { created: number; head: H; isSent?: boolean }
/** Unsaved lines of a stored document. `base` is what the server had when the user began to change them. */
type Changes<L extends DocumentLine> = Lines<L> & { created: number | string; base: string; since: number }
type Page = Pick<ReturnType<typeof usePage<'pages/order/order-add/index'>>, 'key' | 'query' | 'keepQuery' | 'onUnload'>

/**
 * Manages new documents of one kind and their drafts. `start()` opens the entry page, which calls `open()` in its setup. Once
 * the user has entered something, the draft is saved after every change, also in pickers, scanner and line editors. `close()`
 * ends that when the document has been stored or discarded.
 */
export function manageDocuments<H extends object, L extends DocumentLine>(kind: EnteredKind<H, L>) {
  const drafts = useDrafts<Draft<H, L>>(kind.kind)
  const current = computed(() => (currentDocument.value?.kind === kind ? (currentDocument.value as OpenDocument<H, L>) : undefined))
  let started: { created: number; /** missing for a draft */ given?: InitialContent<H, L> } | undefined
  /** The goods that each draft contained when it was opened from its drafts page. */
  const initialGoods = new WeakMap<OpenDocument, string>()

  /** Opens the entry page with a new document that contains `given`, or with a draft. The user needs the right to create one. */
  async function start(given: InitialContent<H, L> = {}, { draft, replace, ...query }: Query = {}): Promise<void> {
    if (!mayDo(kind.entry.right)) return
    const created: number = draft ?? Date.now()
    started = { created, given: draft ? undefined : deepCopy(given) }
    return (replace ? redirectTo : navigateTo)(kind.entry.route, { ...query, draft: created })
  }

  /** Called by the entry page: opens the document that was started, or after a reload its draft. */
  function open(page: Page): OpenDocument<H, L> {
    const created = Number(page.query.draft) || Date.now()
    const isStarted = started?.created === created
    const draft = drafts.find(created)
    const given = (isStarted && started?.given) || draft || {}
    const doc = openDocument(page, kind, given, { created, isStored: false }, saveDraftSoon)
    doc.saveSoon()
    page.onUnload(drafts.saveNow)
    // Without a drafts page, a draft can only be discarded by leaving it, so the user is asked in any case.
    if (isStarted && draft && kind.entry.hasDraftsPage) initialGoods.set(doc, goodsOf(doc))
    started = undefined
    page.keepQuery({ draft: created })
    const isPreset = Object.keys(page.query).some((key) => key !== 'draft')
    if (!kind.entry.hasDraftsPage && !isPreset && isEmpty(doc)) void offerNewestDraft(page)
    return doc
  }

  async function offerNewestDraft({ query }: Page): Promise<void> {
    const newestDraft = drafts.list.value.findLast(({ created }) => !isDocumentOpen(created))
    if (!newestDraft) return
    const wantsDraft = await choose({
      message: `有一张未完成的${kind.name}（${dateTimeOf(newestDraft.created)}，${newestDraft.goods.length}种商品），是否继续填写？`,
      confirmText: '继续填写',
      cancelText: '新建',
    })
    if (wantsDraft) await start({}, { ...query, draft: newestDraft.created, replace: true })
  }

  function saveDraftSoon(doc: OpenDocument<H, L>): void {
    const created = Number(doc.created)
    const head = kind.entry.headToSave ? kind.entry.headToSave(doc.head) : doc.head
    if (isEmpty(doc)) drafts.remove(created)
    else if (head) drafts.saveSoon(created, () => ({ created, head, ...latestLines(doc), isSent: doc.isSent }))
  }

  /** Writes the draft at once. False when the phone has no room for it. */
  function saveDraft(doc = current.value): boolean {
    doc?.saveSoon()
    return drafts.saveNow()
  }

  /** Closes a document that was stored or discarded, and deletes its draft. */
  function close(doc = current.value): void {
    if (!doc) return
    drafts.remove(Number(doc.created))
    closeDocument(doc)
  }

  return {
    kind,
    current,
    isOpen: computed(() => Boolean(current.value && !current.value.isClosed)),
    start,
    open,
    hasContent,
    /** Whether a draft still contains the same goods as when it was opened. */
    hasInitialGoods: (doc: OpenDocument<H, L>) => initialGoods.get(doc) === goodsOf(doc),
    close,
    drafts: drafts.list,
    removeDraft: drafts.remove,
    saveDraft,
    /** Unsaved changes to the lines of stored documents. */
    unsaved: useDrafts<Changes<L>>(`${kind.kind}-lines`),
    /** Sends the document. The draft records this, because without a reply the server may still have stored it. */
    send: <T>(doc: OpenDocument<H, L>, request: () => Promise<T>): Promise<T> => markAndSend(doc, () => saveDraft(doc), request),
  }
}

export type ManagedDocuments = ReturnType<typeof manageDocuments<any, any>>

function isEmpty(doc: OpenDocument): boolean {
  const { goods, gifts } = latestLines(doc)
  const isBlank = ([key, value]: [string, unknown]) => JSON.stringify(value) === JSON.stringify(doc.blank[key])
  return !goods.length && !gifts.length && Object.entries(doc.head).every(isBlank)
}

/** Whether to ask before the document is discarded: it has lines, texts or photos. A customer alone is quickly chosen again. */
function hasContent({ goods, gifts, head, blank }: OpenDocument): boolean {
  const isTyped = ([key, value]: [string, unknown]) =>
    (typeof value === 'string' || Array.isArray(value)) && value.length > 0 && value !== blank[key]
  return goods.length + gifts.length > 0 || Object.entries(head).some(isTyped)
}

/** Goods, units, quantities and remarks as text, to compare them. Prices are left out, as the server may change them. */
const goodsOf = ({ goods, gifts }: Lines) =>
  JSON.stringify(
    [goods, gifts].map((lines) => lines.map((line: DocumentLine) => [line.item_sku_id, line.type_unit, plain(line.total), line.remark])),
  )
