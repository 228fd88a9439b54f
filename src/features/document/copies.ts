import { computed, effectScope, reactive, shallowReactive, toRaw, watch } from 'vue'
import { plain } from '@/common/money'
import { contentOf, type DocumentLine } from '@/features/document/lines/line'
import { navigateBack, type usePage } from '@/kit/pages'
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
  /** The head before anybody has entered something. */
  blank: H
  /** The lines in the hands of the pages above its own, until they are handed back. The draft has the newest. */
  hands: Lines<L>[]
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

/** What a copy begins with. */
export type Given<H extends object, L extends DocumentLine> = { head?: Partial<H>; goods?: L[]; gifts?: L[]; isSent?: boolean }
type Page = Pick<ReturnType<typeof usePage>, 'onUnload'>

/** One stack for all kinds, as their pages lie in one: a picker works for whatever document is on top. */
const copies = shallowReactive<Copy[]>([])
export const topCopy = computed<Copy | undefined>(() => copies.at(-1))
export const isLaid = (created: Copy['created']) => copies.some((copy) => copy.created === created)

/** Plain data, whatever reactive lists it came from. */
export const copyOf = <T>(value: T): T => JSON.parse(JSON.stringify(value)) as T

/** Lays a copy on the stack, until its page is gone. `keep` sees to its draft after every change. */
export function layCopy<H extends object, L extends DocumentLine>(
  page: Page,
  kind: EnteredKind<H, L>,
  given: Given<H, L>,
  own: Pick<Copy, 'created' | 'isStored'>,
  keep: (copy: Copy<H, L>) => void,
): Copy<H, L> {
  const blank = kind.entry.blank()
  const copy: Copy<H, L> = shallowReactive({
    kind,
    head: reactive({ ...blank, ...copyOf(given.head ?? {}) }) as H,
    blank: copyOf(blank),
    goods: copyOf(given.goods ?? []),
    gifts: copyOf(given.gifts ?? []),
    hands: [],
    isSent: given.isSent,
    ...own,
    preset(fields: Partial<H>) {
      Object.assign(copy.blank, fields)
      Object.assign(copy.head, fields)
    },
    keep: () => void (!copy.isClosed && copies.includes(copy) && keep(copy)),
  })
  copies.push(copy)
  const scope = effectScope(true)
  scope.run(() => {
    watch(() => copy.head, copy.keep, { deep: true })
    watch(() => [copy.goods, copy.gifts], copy.keep)
  })
  page.onUnload(() => {
    scope.stop()
    copies.splice(copies.indexOf(copy), 1)
  })
  return copy
}

export const closeCopy = (copy: Copy) => void Object.assign(copy, { goods: [], gifts: [], isClosed: true })

/** A copy's lines as they are by now, in whatever hands. */
export function newest<L extends DocumentLine>(copy: Copy<any, L>): Lines<L> {
  const { goods, gifts } = copy.hands.at(-1) ?? copy
  // Written again and again while something is typed: reactive lines would take many times as long.
  return { goods: goods.map(toRaw), gifts: gifts.map(toRaw) }
}

/**
 * The lines of a document in the hands of a page above it: picker, scanner, line editor. What is done there is in the
 * draft at once, and in the document (or in the hands beneath) with `handBack`. Left without it, all is as before.
 * `begun` are lines that were in such hands before.
 */
export function takeLines<L extends DocumentLine>(page: Page, copy: Copy<any, L>, begun?: Lines<L>) {
  const beneath: Lines<L> = copy.hands.at(-1) ?? copy
  const { goods, gifts } = begun ?? beneath
  const lines: Lines<L> = shallowReactive({ goods, gifts })
  copy.hands.push(lines)
  page.onUnload(() => {
    copy.hands.splice(copy.hands.indexOf(lines), 1)
    copy.keep()
  })
  // A count says nothing without the figure that it is held against.
  const figuresOf = (rows: L[]) => (copy.kind.entry.book ? rows.map(({ stock, awaitsBooks }) => [plain(stock), awaitsBooks]) : '')
  const textOf = (rows: L[]) => `${contentOf(rows)}${figuresOf(rows)}`
  const isOther = (list: keyof Lines) => textOf(lines[list]) !== textOf(beneath[list])

  return {
    lines,
    isChanged: () => isOther('goods') || isOther('gifts'),
    change(list: L[], isGift = false): void {
      lines[isGift ? 'gifts' : 'goods'] = list
      copy.keep()
    },
    handBack(): void {
      if (isOther('gifts')) beneath.gifts = copyOf(lines.gifts)
      if (isOther('goods')) beneath.goods = copyOf(lines.goods)
    },
  }
}

const nothing = { entry: { goods: () => '', offers: () => [], edits: {} } }

/** The document beneath a picker, a scanner or an editor. After a reload those lead back to its page. */
export function useOpenDocument(page: Pick<ReturnType<typeof usePage>, 'onShow'>): Copy {
  page.onShow(() => {
    if (!topCopy.value || topCopy.value.isClosed) navigateBack()
  })
  return topCopy.value ?? ({ kind: nothing, head: {}, goods: [], gifts: [], hands: [], keep: () => {} } as unknown as Copy)
}
