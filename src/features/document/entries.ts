import { computed, effectScope, reactive, shallowReactive, watch } from 'vue'
import { useDrafts } from '@/kit/drafts'
import { navigateBack, navigateTo, redirectTo, type Query, type usePage } from '@/kit/pages'
import type { DocumentLine } from '@/features/lines/line'
import type { EnteredKind } from './kind'

/** A document under the hands of a page: a new one, or the lines of a stored one in their editor. */
export interface Copy<H extends object = any, L extends DocumentLine = any> {
  kind: EnteredKind<H, L>
  /** all but its lines; written in place */
  head: H
  /** Plain lists that never change in place. */
  goods: L[]
  gifts: L[]
  /** key of its draft; stored documents have none */
  created?: number
  /** Stored or discarded: its page has nothing left to do. */
  isClosed?: boolean
}

export type Draft<H extends object, L extends DocumentLine> = Pick<Copy<H, L>, 'head' | 'goods' | 'gifts'> & { created: number }
type Given<H extends object, L extends DocumentLine> = { head?: Partial<H>; goods?: L[]; gifts?: L[] }
type Page = Pick<ReturnType<typeof usePage<{ draft: number | string }>>, 'query' | 'keepQuery' | 'onUnload'>

/** One stack for all kinds, as their pages lie in one: a picker works for whatever document is on top. */
const copies = shallowReactive<Copy<any, any>[]>([])
export const topCopy = computed<Copy | undefined>(() => copies.at(-1))

/** Plain data, whatever reactive lists it came from. */
const copyOf = <T>(value: T): T => JSON.parse(JSON.stringify(value)) as T

/** Starts, keeps and ends the documents of one kind. A new one with goods keeps its draft up to date by itself. */
export function documentEntries<H extends object, L extends DocumentLine>(kind: EnteredKind<H, L>) {
  const drafts = useDrafts<Draft<H, L>>(kind.kind)
  const top = computed(() => (topCopy.value?.kind === kind ? (topCopy.value as Copy<H, L>) : undefined))
  let started: Copy<H, L> | undefined

  const made = ({ head, goods = [], gifts = [] }: Given<H, L>, created?: number): Copy<H, L> =>
    ({ kind, head: { ...kind.entry.blank(), ...copyOf(head ?? {}) }, goods: copyOf(goods), gifts: copyOf(gifts), created })

  /** Opens the entry page with a new document, with what is given or with a draft. */
  function start(given: Given<H, L> = {}, { draft, replace, ...query }: Query = {}): Promise<void> {
    const created: number = draft ?? Date.now()
    started = draft ? undefined : made(given, created)
    return (replace ? redirectTo : navigateTo)(kind.entry.route, { ...query, draft: created })
  }

  /** For the entry page: what was started, or its draft after a reload. */
  function begin(page: Page): void {
    const created = Number(page.query.draft) || Date.now()
    lay(page, started?.created === created ? started : made(drafts.find(created) ?? {}, created))
    started = undefined
    page.keepQuery({ draft: created })
    keepDraft()
  }

  /** For a page that edits a stored document's lines. */
  const edit = (page: Pick<Page, 'onUnload'>, given: Given<H, L> = {}) => lay(page, made(given))

  function lay(page: Pick<Page, 'onUnload'>, from: Copy<H, L>): void {
    const copy: Copy<H, L> = shallowReactive({ ...from, head: reactive(from.head) as H })
    copies.push(copy)
    const scope = effectScope(true)
    scope.run(() => {
      watch(() => copy.head, () => keepDraft(copy), { deep: true })
      watch(() => [copy.goods, copy.gifts], () => keepDraft(copy))
    })
    page.onUnload(() => {
      scope.stop()
      drafts.write()
      copies.splice(copies.indexOf(copy), 1)
    })
  }

  function keepDraft(copy = top.value): void {
    if (!copy?.created) return
    const { created } = copy
    const head = kind.entry.kept ? kind.entry.kept(copy.head) : copy.head
    if (!copy.goods.length) drafts.remove(created)
    else if (head) drafts.keep(created, () => ({ created, head, goods: copy.goods, gifts: copy.gifts }))
  }

  /** Replaces the goods or the gifts. */
  function setLines(lines: L[], isGift = false): void {
    if (!top.value) return
    top.value[isGift ? 'gifts' : 'goods'] = copyOf(lines)
    keepDraft()
  }

  /** The document is stored or discarded: nothing of it stays. */
  function close(): void {
    if (top.value?.created) drafts.remove(top.value.created)
    if (top.value) Object.assign(top.value, { goods: [], gifts: [], created: undefined, isClosed: true })
  }

  return {
    top,
    isOpen: computed(() => Boolean(top.value && !top.value.isClosed)),
    start,
    begin,
    edit,
    setLines,
    close,
    drafts: drafts.list,
    removeDraft: drafts.remove,
    saveDraft(): boolean {
      keepDraft()
      return drafts.write()
    },
  }
}

const nothing = { entry: { goods: () => ({ list: async () => ({ code: 0, msg: '', data: [] }), query: {} }), offers: () => [], keyOf: () => '', edits: {} } }

/** The document beneath a picker, a scanner or an editor. After a reload those lead back to its page. */
export function useOpenDocument(page: Pick<ReturnType<typeof usePage>, 'onShow'>): Copy {
  page.onShow(() => {
    if (!topCopy.value || topCopy.value.isClosed) navigateBack()
  })
  return topCopy.value ?? ({ kind: nothing, head: {}, goods: [], gifts: [] } as unknown as Copy)
}
