import { computed, effectScope, reactive, shallowReactive, toRaw, watch } from 'vue'
import { plain } from '@/common/money'
import { contentOf, type DocumentLine } from '@/features/document/lines/line'
import { navigateBack, type usePage } from '@/kit/pages'
import type { EnteredKind, Standing } from './kind'

/** The lines of a document. The two arrays are replaced, never changed in place. */
export interface Lines<L extends DocumentLine = any> {
  goods: L[]
  gifts: L[]
}

/** A document being edited: a new one, or the lines of a stored one. */
export interface Copy<H extends object = any, L extends DocumentLine = any> extends Lines<L>, Standing<H> {
  kind: EnteredKind<H, L>
  /** all fields but the lines; changed in place */
  head: H
  /** The head without the user's input. It tells whether the document is still empty. */
  blank: H
  /** Working copies of the lines: one for each open picker, scanner or line editor. The draft contains the last one. */
  hands: Lines<L>[]
  /** key of its draft: the time when it was started; for a stored document its number or id */
  created: number | string
  /** Sent, but without a reply so far: the server may have stored it. */
  isSent?: boolean
  /** Stored or discarded: there is nothing left to save. */
  isClosed?: boolean
  /** Fills in default values. A document that contains nothing else still counts as empty. */
  preset: (fields: Partial<H>) => void
  /** Schedules saving the draft. */
  keep: () => void
}

/** What a document contains when it is opened. */
export type Given<H extends object, L extends DocumentLine> = { head?: Partial<H>; goods?: L[]; gifts?: L[]; isSent?: boolean }
type Page = Pick<ReturnType<typeof usePage>, 'onUnload'>

/** The open documents of all kinds, in the order of their pages. Pickers work for the last one, whatever its kind. */
const copies = shallowReactive<Copy[]>([])
export const topCopy = computed<Copy | undefined>(() => copies.at(-1))
export const isLaid = (created: Copy['created']) => copies.some((copy) => copy.created === created)

/** Returns a deep copy without Vue's reactive proxies. */
export const copyOf = <T>(value: T): T => JSON.parse(JSON.stringify(value)) as T

/** Opens a document until its page is closed. `keep` is called after every change, to save the draft. */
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

/** Returns the current lines, including changes that a picker or line editor hasn't handed back yet. */
export function newest<L extends DocumentLine>(copy: Copy<any, L>): Lines<L> {
  const { goods, gifts } = copy.hands.at(-1) ?? copy
  // The lines are serialized again and again while the user types. With reactive proxies that would take many times as long.
  return { goods: goods.map(toRaw), gifts: gifts.map(toRaw) }
}

/**
 * Gives a picker, scanner or line editor its own working copy of the lines. Its changes are in the draft at once, but only
 * `handBack` writes them to the document (or to the working copy below). If the page closes without it, the document stays
 * as it was. `begun`: unsaved lines from last time, to continue with.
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
  // In stock counts a new book quantity is a change, too: the counted quantity means nothing without it.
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

/**
 * Returns the document that a picker, scanner or line editor works on. If there is none, as after a reload, the page goes
 * back to the document's own page.
 */
export function useOpenDocument(page: Pick<ReturnType<typeof usePage>, 'onShow'>): Copy {
  page.onShow(() => {
    if (!topCopy.value || topCopy.value.isClosed) navigateBack()
  })
  return topCopy.value ?? ({ kind: nothing, head: {}, goods: [], gifts: [], hands: [], keep: () => {} } as unknown as Copy)
}
