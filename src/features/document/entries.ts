import { computed, effectScope, reactive, shallowReactive, toRaw, watch } from 'vue'
import { dateTimeOf } from '@/common/dates'
import { plain } from '@/common/money'
import { contentOf, type DocumentLine } from '@/features/document/lines/line'
import { choose } from '@/kit/dialog'
import { useDrafts } from '@/kit/drafts'
import { navigateBack, navigateTo, redirectTo, type Query, type usePage } from '@/kit/pages'
import { sendMarked } from '@/kit/request'
import { toast } from '@/kit/toast'
import { mayDo } from '@/features/session/rights'
import type { EnteredKind, Standing } from './kind'

/** Lists that are replaced, never changed in place. */
export interface Lines<L extends DocumentLine = any> {
  goods: L[]
  gifts: L[]
}

/** A document under the hands of a page: a new one, or the lines of a stored one in their editor. */
export interface Copy<H extends object = any, L extends DocumentLine = any> extends Lines<L>, Standing<H> {
  kind: EnteredKind<H, L>
  /** all but its lines; written in place */
  head: H
  /** The lines in the hands of the pages above its own, until they are handed back. The draft has the newest. */
  hands: Lines<L>[]
  /** The lines of the draft that it was taken up from. */
  found?: string
  /** What was left unsaved of a stored document, for the next hands. */
  left?: Lines<L>
  /** key of its draft; for a stored document its number */
  created: number | string
  /** Sent without an answer so far: it may stand at the server. */
  isSent?: boolean
  /** Stored or discarded: its page has nothing left to do. */
  isClosed?: boolean
  /** Fills in what nobody has entered: a document with nothing else is still an empty one. */
  preset: (fields: Partial<H>) => void
  /** Has its draft written soon. */
  keep: () => void
}

type Draft<H extends object, L extends DocumentLine> = Lines<L> & { created: number; head: H; isSent?: boolean }
/** What was changed of a stored document's lines, and what they were. */
type Changes<L extends DocumentLine> = Lines<L> & { created: number | string; base: string }
type Given<H extends object, L extends DocumentLine> = { head?: Partial<H>; goods?: L[]; gifts?: L[]; isSent?: boolean }
type Page = Pick<ReturnType<typeof usePage<{ draft: number | string }>>, 'query' | 'keepQuery' | 'onUnload'>

/** One stack for all kinds, as their pages lie in one: a picker works for whatever document is on top. */
const copies = shallowReactive<Copy[]>([])
export const topCopy = computed<Copy | undefined>(() => copies.at(-1))

/** Plain data, whatever reactive lists it came from. */
export const copyOf = <T>(value: T): T => JSON.parse(JSON.stringify(value)) as T

/**
 * Starts, keeps and ends the documents of one kind. `start()` opens the entry page, which begins the document in its
 * setup; it ends with the page. From the first entry on its draft keeps up by itself, with what pickers, scanner and
 * editors have in hand, until it is closed: stored or discarded.
 */
export function documentEntries<H extends object, L extends DocumentLine>(kind: EnteredKind<H, L>) {
  const drafts = useDrafts<Draft<H, L>>(kind.kind)
  const edited = useDrafts<Changes<L>>(`${kind.kind}-lines`)
  const top = computed(() => (topCopy.value?.kind === kind ? (topCopy.value as Copy<H, L>) : undefined))
  let started: { created: number; /** missing for a draft */ given?: Given<H, L> } | undefined

  /** Opens the entry page with a new document, with what is given or with a draft, for those who may add one. */
  async function start(given: Given<H, L> = {}, { draft, replace, ...query }: Query = {}): Promise<void> {
    if (!mayDo(kind.entry.right)) return
    const created: number = draft ?? Date.now()
    started = { created, given: draft ? undefined : copyOf(given) }
    return (replace ? redirectTo : navigateTo)(kind.entry.route, { ...query, draft: created })
  }

  /** For the entry page: what was started, or its draft after a reload. */
  function begin(page: Page): Copy<H, L> {
    const created = Number(page.query.draft) || Date.now()
    const isStarted = started?.created === created
    const draft = drafts.find(created)
    const copy = lay(page, (isStarted && started?.given) || (draft && upToDate(draft)), { created, isStored: false })
    if (isStarted && draft) copy.found = goodsOf(copy)
    started = undefined
    page.keepQuery({ draft: created })
    const isPreset = Object.keys(page.query).some((key) => key !== 'draft')
    if (!kind.entry.hasDraftsPage && !isPreset && isEmpty(copy)) void offerNewest(page)
    return copy
  }

  async function offerNewest({ query }: Page): Promise<void> {
    const newest = drafts.list.value.findLast(({ created }) => !copies.some((copy) => copy.created === created))
    if (!newest) return
    const goesOn = await choose({
      message: `有一张未完成的${kind.name}（${dateTimeOf(newest.created)}，${newest.goods.length}种商品），是否继续填写？`,
      confirmText: '继续填写',
      cancelText: '放弃并新建',
    })
    if (goesOn) await start({}, { ...query, draft: newest.created, replace: true })
    else if (goesOn === false) drafts.remove(newest.created)
  }

  /** For a page that edits the lines of a stored document. What it left unsaved last time comes first, as long as the document is still the same. */
  function edit(page: Pick<Page, 'onUnload'>, created: number | string, stored: Given<H, L>): Copy<H, L> {
    const base = contentOf([...(stored.goods ?? []), ...(stored.gifts ?? [])])
    const left = edited.find(created)
    const copy = lay(page, stored, { created, isStored: true, base })
    if (!left || contentOf([...left.goods, ...left.gifts]) === base) return copy
    if (left.base === base) {
      copy.left = { goods: left.goods, gifts: left.gifts }
      toast('已恢复上次未保存的修改')
    } else {
      edited.remove(created)
      toast('商品已有变更，上次未保存的修改不再适用', 3000)
    }
    return copy
  }

  const blanks = new WeakMap<Copy<H, L>, Partial<H>>()
  const isEmpty = (copy: Copy<H, L>) => {
    const { goods, gifts } = newest(copy)
    const blank = blanks.get(copy)!
    return (
      !goods.length &&
      !gifts.length &&
      Object.entries(copy.head).every(([key, value]) => JSON.stringify(value) === JSON.stringify(blank[key as keyof H]))
    )
  }

  /** What is quickly chosen again, like a customer, is nothing yet to ask about; what was typed is. */
  function hasContent(copy: Copy<H, L>): boolean {
    const blank = blanks.get(copy)!
    const isTyped = ([key, value]: [string, unknown]) =>
      (typeof value === 'string' || Array.isArray(value)) && value.length > 0 && value !== blank[key as keyof H]
    return copy.goods.length + copy.gifts.length > 0 || Object.entries(copy.head).some(isTyped)
  }

  function lay(
    page: Pick<Page, 'onUnload'>,
    given: Given<H, L> = {},
    own: Pick<Copy, 'created' | 'isStored'> & { base?: string },
  ): Copy<H, L> {
    const { base, ...how } = own
    const blank = kind.entry.blank()
    const copy: Copy<H, L> = shallowReactive({
      kind,
      head: reactive({ ...blank, ...copyOf(given.head ?? {}) }) as H,
      goods: copyOf(given.goods ?? []),
      gifts: copyOf(given.gifts ?? []),
      hands: [],
      isSent: given.isSent,
      ...how,
      preset(fields: Partial<H>) {
        Object.assign(blanks.get(copy)!, fields)
        Object.assign(copy.head, fields)
      },
      keep: () => keepDraft(copy, base),
    })
    blanks.set(copy, copyOf(blank))
    copies.push(copy)
    const scope = effectScope(true)
    scope.run(() => {
      watch(() => copy.head, copy.keep, { deep: true })
      watch(() => [copy.goods, copy.gifts], copy.keep)
    })
    if (!how.isStored) copy.keep()
    page.onUnload(() => {
      scope.stop()
      if (copy.isStored) edited.write()
      else drafts.write()
      copies.splice(copies.indexOf(copy), 1)
    })
    return copy
  }

  function keepDraft(copy: Copy<H, L>, base?: string): void {
    if (copy.isClosed || !copies.includes(copy)) return
    if (base) return edited.keep(copy.created, () => ({ created: copy.created, ...newest(copy), base }))
    const created = Number(copy.created)
    const head = kind.entry.kept ? kind.entry.kept(copy.head) : copy.head
    if (isEmpty(copy)) drafts.remove(created)
    else if (head) drafts.keep(created, () => ({ created, head, ...newest(copy), isSent: copy.isSent }))
  }

  /** Writes the draft at once. False when the phone has no room for it. */
  function saveDraft(copy = top.value): boolean {
    copy?.keep()
    return drafts.write()
  }

  /** The document is stored or discarded: nothing of it stays. */
  function close(copy = top.value): void {
    if (!copy) return
    if (copy.isStored) edited.remove(copy.created)
    else drafts.remove(Number(copy.created))
    Object.assign(copy, { goods: [], gifts: [], isClosed: true })
  }

  return {
    kind,
    top,
    isOpen: computed(() => Boolean(top.value && !top.value.isClosed)),
    start,
    begin,
    edit,
    hasContent,
    /** A draft that was only looked at. */
    isAsFound: (copy: Copy<H, L>) => copy.found === goodsOf(copy),
    close,
    drafts: computed(() => drafts.list.value.map(upToDate)),
    removeDraft: drafts.remove,
    saveDraft,
    /** Sends the document, and keeps with its draft that it may have arrived. */
    send: <T>(copy: Copy<H, L>, request: () => Promise<T>): Promise<T> => sendMarked(copy, () => saveDraft(copy), request),
  }
}

export type DocumentEntries = ReturnType<typeof documentEntries<any, any>>

/** What is ordered; prices are the server's to change. */
const goodsOf = ({ goods, gifts }: Lines) =>
  JSON.stringify(
    [goods, gifts].map((lines) => lines.map((line: DocumentLine) => [line.item_sku_id, line.type_unit, plain(line.total), line.remark])),
  )

const newest = <L extends DocumentLine>(copy: Copy<any, L>): Lines<L> => {
  const { goods, gifts } = copy.hands.at(-1) ?? copy
  // Written again and again while something is typed: reactive lines would take many times as long.
  return { goods: goods.map(toRaw), gifts: gifts.map(toRaw) }
}

/** Orders that lie on phones from before other kinds had drafts. */
function upToDate<T extends object>(draft: T): T {
  if (!('customerInfo' in draft)) return draft
  const { created, isSent, customerInfo: customer, goodsList: goods, giftsList: gifts, ...head } = draft as Record<string, unknown>
  return { created, isSent, head: { ...head, customer }, goods, gifts } as unknown as T
}

const nothing = { entry: { goods: () => '', offers: () => [], edits: {} } }

/** The document beneath a picker, a scanner or an editor. After a reload those lead back to its page. */
export function useOpenDocument(page: Pick<ReturnType<typeof usePage>, 'onShow'>): Copy {
  page.onShow(() => {
    if (!topCopy.value || topCopy.value.isClosed) navigateBack()
  })
  return topCopy.value ?? ({ kind: nothing, head: {}, goods: [], gifts: [], hands: [], keep: () => {} } as unknown as Copy)
}
