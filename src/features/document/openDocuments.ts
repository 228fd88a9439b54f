import { computed, effectScope, reactive, shallowReactive, toRaw, watch } from 'vue'
import { plain } from '@/common/money'
import { contentOf, type DocumentLine } from '@/features/document/lines/line'
import { navigateBack, type usePage } from '@/kit/pages'
import type { DocumentContext, EnteredKind } from './kind'

/** The lines of a document. The two arrays are replaced, never changed in place. */
export interface Lines<L extends DocumentLine = any> {
  goods: L[]
  gifts: L[]
}

/** A document being edited: a new one, or the lines of a stored one. */
export interface OpenDocument<H extends object = any, L extends DocumentLine = any> extends Lines<L>, DocumentContext<H> {
  kind: EnteredKind<H, L>
  /** key of its page, which is higher than those of the pages below */
  pageKey: number
  /** all fields but the lines; changed in place */
  head: H
  /** The head without the user's input. It tells whether the document is still empty. */
  blank: H
  /** Working copies of the lines: one for each open picker, scanner or line editor. The draft contains the last one. */
  workingCopies: Lines<L>[]
  /** key of its draft: the time when it was started; for a stored document its number or id */
  created: number | string
  /** Sent, but without a reply so far: the server may have stored it. */
  isSent?: boolean
  /** Stored or discarded: there is nothing left to save. */
  isClosed?: boolean
  /** Fills in default values. A document that contains nothing else still counts as empty. */
  setDefaults: (fields: Partial<H>) => void
  /** Default values that are being loaded. Goods are offered only afterwards, because their stock is that of the warehouse. */
  loadingDefaults?: Promise<void>
  /** Schedules saving the draft. */
  saveSoon: () => void
}

/** What a document contains when it is opened. */
export type InitialContent<H extends object, L extends DocumentLine> = { head?: Partial<H>; goods?: L[]; gifts?: L[]; isSent?: boolean }
type Page = Pick<ReturnType<typeof usePage>, 'key' | 'onUnload'>

/** The open documents of all kinds, in the order of their pages. Pickers work for the last one, whatever its kind. */
const openDocuments = shallowReactive<OpenDocument[]>([])
export const currentDocument = computed<OpenDocument | undefined>(() => openDocuments.at(-1))
export const isDocumentOpen = (created: OpenDocument['created']) => openDocuments.some((doc) => doc.created === created)

/** Returns a deep copy without Vue's reactive proxies. */
export const deepCopy = <T>(value: T): T => JSON.parse(JSON.stringify(value)) as T

/** Opens a document until its page is closed. `saveSoon` is called after every change, to save the draft. */
export function openDocument<H extends object, L extends DocumentLine>(
  page: Page,
  kind: EnteredKind<H, L>,
  given: InitialContent<H, L>,
  own: Pick<OpenDocument, 'created' | 'isStored'>,
  saveSoon: (doc: OpenDocument<H, L>) => void,
): OpenDocument<H, L> {
  const blank = kind.entry.blank()
  const doc: OpenDocument<H, L> = shallowReactive({
    kind,
    pageKey: page.key,
    head: reactive({ ...blank, ...deepCopy(given.head ?? {}) }) as H,
    blank: deepCopy(blank),
    goods: deepCopy(given.goods ?? []),
    gifts: deepCopy(given.gifts ?? []),
    workingCopies: [],
    isSent: given.isSent,
    ...own,
    setDefaults(fields: Partial<H>) {
      Object.assign(doc.blank, fields)
      Object.assign(doc.head, fields)
    },
    saveSoon: () => void (!doc.isClosed && openDocuments.includes(doc) && saveSoon(doc)),
  })
  openDocuments.push(doc)
  // After a reload, Back builds the pages below while the one above is still open.
  openDocuments.sort((a, b) => a.pageKey - b.pageKey)
  const scope = effectScope(true)
  scope.run(() => {
    watch(() => doc.head, doc.saveSoon, { deep: true })
    watch(() => [doc.goods, doc.gifts], doc.saveSoon)
  })
  page.onUnload(() => {
    scope.stop()
    openDocuments.splice(openDocuments.indexOf(doc), 1)
  })
  return doc
}

export const closeDocument = (doc: OpenDocument) => void Object.assign(doc, { goods: [], gifts: [], isClosed: true })

/** Returns the current lines, including changes that a picker or line editor hasn't committed yet. */
export function latestLines<L extends DocumentLine>(doc: OpenDocument<any, L>): Lines<L> {
  const { goods, gifts } = doc.workingCopies.at(-1) ?? doc
  // The lines are serialized again and again while the user types. With reactive proxies that would take many times as long.
  return { goods: goods.map(toRaw), gifts: gifts.map(toRaw) }
}

/**
 * Gives a picker, scanner or line editor its own working copy of the lines. Its changes are in the draft at once, but only
 * `commit` writes them to the document (or to the working copy below). If the page closes without it, the document stays
 * as it was. `restored`: unsaved lines from last time, to continue with.
 */
export function openWorkingCopy<L extends DocumentLine>(page: Page, doc: OpenDocument<any, L>, restored?: Lines<L>) {
  const parent: Lines<L> = doc.workingCopies.at(-1) ?? doc
  const { goods, gifts } = restored ?? parent
  const lines: Lines<L> = shallowReactive({ goods, gifts })
  doc.workingCopies.push(lines)
  page.onUnload(() => {
    doc.workingCopies.splice(doc.workingCopies.indexOf(lines), 1)
    doc.saveSoon()
  })
  // In stock counts a new book quantity is a change, too: the counted quantity means nothing without it.
  const figuresOf = (rows: L[]) =>
    doc.kind.entry.loadBookQuantity ? rows.map(({ stock, awaitsBooks }) => [plain(stock), awaitsBooks]) : ''
  const textOf = (rows: L[]) => `${contentOf(rows)}${figuresOf(rows)}`
  const hasChanged = (list: keyof Lines) => textOf(lines[list]) !== textOf(parent[list])

  return {
    lines,
    isChanged: () => hasChanged('goods') || hasChanged('gifts'),
    change(list: L[], isGift = false): void {
      lines[isGift ? 'gifts' : 'goods'] = list
      doc.saveSoon()
    },
    commit(): void {
      if (hasChanged('gifts')) parent.gifts = deepCopy(lines.gifts)
      if (hasChanged('goods')) parent.goods = deepCopy(lines.goods)
    },
  }
}

const noKind = { entry: { goods: () => '', offers: () => [], edits: {} } }

/**
 * Returns the document that a picker, scanner or line editor works on. If there is none, as after a reload, the page goes
 * back to the document's own page.
 */
export function useOpenDocument(page: Pick<ReturnType<typeof usePage>, 'onShow'>): OpenDocument {
  page.onShow(() => {
    if (!currentDocument.value || currentDocument.value.isClosed) navigateBack()
  })
  return (
    currentDocument.value ??
    ({ kind: noKind, head: {}, goods: [], gifts: [], workingCopies: [], saveSoon: () => {} } as unknown as OpenDocument)
  )
}
