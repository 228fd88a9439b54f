import { computed } from 'vue'
import { dateTimeOf } from '@/common/dates'
import { plain } from '@/common/money'
import type { DocumentLine } from '@/features/document/lines/line'
import { mayDo } from '@/features/session/rights'
import { choose } from '@/kit/dialog'
import { useDrafts } from '@/kit/drafts'
import { navigateTo, redirectTo, type Query, type usePage } from '@/kit/pages'
import { markAndSend } from '@/kit/request'
import { closeCopy, copyOf, isLaid, layCopy, newest, topCopy, type Copy, type Given, type Lines } from './copies'
import type { EnteredKind } from './kind'

type Draft<H extends object, L extends DocumentLine> = Lines<L> & { created: number; head: H; isSent?: boolean }
/** Unsaved lines of a stored document. `base` is what the server had when the user began to change them. */
type Changes<L extends DocumentLine> = Lines<L> & { created: number | string; base: string; since: number }
type Page = Pick<ReturnType<typeof usePage<'pages/order/order-add/index'>>, 'query' | 'keepQuery' | 'onUnload'>

/**
 * Manages new documents of one kind and their drafts. `start()` opens the entry page, which calls `begin()` in its setup. Once
 * the user has entered something, the draft is saved after every change, also in pickers, scanner and line editors. `close()`
 * ends that when the document has been stored or discarded.
 */
export function documentEntries<H extends object, L extends DocumentLine>(kind: EnteredKind<H, L>) {
  const drafts = useDrafts<Draft<H, L>>(kind.kind)
  const top = computed(() => (topCopy.value?.kind === kind ? (topCopy.value as Copy<H, L>) : undefined))
  let started: { created: number; /** missing for a draft */ given?: Given<H, L> } | undefined
  /** The goods that each opened draft contained at first. */
  const found = new WeakMap<Copy, string>()

  /** Opens the entry page with a new document that contains `given`, or with a draft. The user needs the right to create one. */
  async function start(given: Given<H, L> = {}, { draft, replace, ...query }: Query = {}): Promise<void> {
    if (!mayDo(kind.entry.right)) return
    const created: number = draft ?? Date.now()
    started = { created, given: draft ? undefined : copyOf(given) }
    return (replace ? redirectTo : navigateTo)(kind.entry.route, { ...query, draft: created })
  }

  /** Called by the entry page: opens the document that was started, or after a reload its draft. */
  function begin(page: Page): Copy<H, L> {
    const created = Number(page.query.draft) || Date.now()
    const isStarted = started?.created === created
    const draft = drafts.find(created)
    const given = (isStarted && started?.given) || draft || {}
    const copy = layCopy(page, kind, given, { created, isStored: false }, keepDraft)
    copy.keep()
    page.onUnload(drafts.saveNow)
    if (isStarted && draft) found.set(copy, goodsOf(copy))
    started = undefined
    page.keepQuery({ draft: created })
    const isPreset = Object.keys(page.query).some((key) => key !== 'draft')
    if (!kind.entry.hasDraftsPage && !isPreset && isEmpty(copy)) void offerNewest(page)
    return copy
  }

  async function offerNewest({ query }: Page): Promise<void> {
    const newest = drafts.list.value.findLast(({ created }) => !isLaid(created))
    if (!newest) return
    const goesOn = await choose({
      message: `有一张未完成的${kind.name}（${dateTimeOf(newest.created)}，${newest.goods.length}种商品），是否继续填写？`,
      confirmText: '继续填写',
      cancelText: '放弃并新建',
    })
    if (goesOn) await start({}, { ...query, draft: newest.created, replace: true })
    else if (goesOn === false) drafts.remove(newest.created)
  }

  function keepDraft(copy: Copy<H, L>): void {
    const created = Number(copy.created)
    const head = kind.entry.kept ? kind.entry.kept(copy.head) : copy.head
    if (isEmpty(copy)) drafts.remove(created)
    else if (head) drafts.saveSoon(created, () => ({ created, head, ...newest(copy), isSent: copy.isSent }))
  }

  /** Writes the draft at once. False when the phone has no room for it. */
  function saveDraft(copy = top.value): boolean {
    copy?.keep()
    return drafts.saveNow()
  }

  /** Closes a document that was stored or discarded, and deletes its draft. */
  function close(copy = top.value): void {
    if (!copy) return
    drafts.remove(Number(copy.created))
    closeCopy(copy)
  }

  return {
    kind,
    top,
    isOpen: computed(() => Boolean(top.value && !top.value.isClosed)),
    start,
    begin,
    hasContent,
    /** Whether a draft still contains the same goods as when it was opened. */
    isAsFound: (copy: Copy<H, L>) => found.get(copy) === goodsOf(copy),
    close,
    drafts: drafts.list,
    removeDraft: drafts.remove,
    saveDraft,
    /** Unsaved changes to the lines of stored documents. */
    unsaved: useDrafts<Changes<L>>(`${kind.kind}-lines`),
    /** Sends the document. The draft records this, because without a reply the server may still have stored it. */
    send: <T>(copy: Copy<H, L>, request: () => Promise<T>): Promise<T> => markAndSend(copy, () => saveDraft(copy), request),
  }
}

export type DocumentEntries = ReturnType<typeof documentEntries<any, any>>

function isEmpty(copy: Copy): boolean {
  const { goods, gifts } = newest(copy)
  const isBlank = ([key, value]: [string, unknown]) => JSON.stringify(value) === JSON.stringify(copy.blank[key])
  return !goods.length && !gifts.length && Object.entries(copy.head).every(isBlank)
}

/** Whether to ask before the document is discarded: it has lines, texts or photos. A customer alone is quickly chosen again. */
function hasContent({ goods, gifts, head, blank }: Copy): boolean {
  const isTyped = ([key, value]: [string, unknown]) =>
    (typeof value === 'string' || Array.isArray(value)) && value.length > 0 && value !== blank[key]
  return goods.length + gifts.length > 0 || Object.entries(head).some(isTyped)
}

/** Goods, units, quantities and remarks as text, to compare them. Prices are left out, as the server may change them. */
const goodsOf = ({ goods, gifts }: Lines) =>
  JSON.stringify(
    [goods, gifts].map((lines) => lines.map((line: DocumentLine) => [line.item_sku_id, line.type_unit, plain(line.total), line.remark])),
  )
