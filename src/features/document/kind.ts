import type { lineArithmetic } from '@/common/lineArithmetic'
import type { Quantity } from '@/common/money'
import type { DocumentLine } from '@/features/document/lines/line'
import type { Rights } from '@/features/session/rights'
import type { Question } from '@/kit/dialog'
import type { RecordKind } from '@/kit/records'
import type { Endpoint, Reply, RequestOptions } from '@/kit/request'
import type { Route, RouteFor } from '@/kit/routes'

/**
 * Describes a kind of document to the shared screens: how it is entered, and how it behaves once it is stored. What only the
 * kind's own pages need is defined in those pages.
 */
export interface DocumentKind<H extends object = any, L extends DocumentLine = any, R extends object = any> {
  /** key of its drafts, and the name that `refreshPages` takes after a change */
  kind: RecordKind
  /** "入库单": in titles, questions and messages */
  name: string
  entry?: EntryRules<H, L>
  stored?: Stored<R, string>
}

/** A kind of document that users can create. */
export type EnteredKind<H extends object = any, L extends DocumentLine = any, R extends object = any> = DocumentKind<H, L, R> & {
  entry: EntryRules<H, L>
}

/** Rules for entering a document. Entry page, goods picker, scanner and line editor follow them. */
export interface EntryRules<H extends object, L extends DocumentLine> {
  route: Route
  /** right needed to create one */
  right: Rights
  /** Drafts are listed on a page of their own. Otherwise the newest one is offered when the user starts a new document. */
  hasDraftsPage?: boolean
  /** initial values of everything but the lines */
  blank: () => H
  /** Returns the part of the head that is saved in the draft. `undefined`: the draft stays as it is. Default: the whole head. */
  headToSave?: (head: H) => H | undefined
  /** The page that picks its goods. Default: the shared goods picker. */
  picker?: RouteFor<{ isGift: 0 | 1 }>
  /**
   * Returns the request that lists the goods to choose from, or a text that tells the user what to choose first, e.g. a customer.
   * `allGoods`: the query with which the scanner finds goods that aren't in this list.
   */
  goods: (head: H, isGift: boolean) => { list: Endpoint<any, any>; query: object; allGoods?: object } | string
  /** Turns goods from that list into lines without a quantity: one for each unit, or one whose unit can be changed. */
  offers: (goods: any, head: H, isGift: boolean) => L[]
  /** Returns the key that identifies a line: goods with the same key share one. Default: the id of their specification. */
  keyOf?: (line: L) => string
  /** Calculates quantities, prices and subtotals of its lines. Each kind gets the price of a unit from its own source. */
  lines: LineArithmetic<L>
  edits: Edits<H, L>
  /** Stock counts only: loads a line's book quantity, which is the current stock according to the server. */
  loadBookQuantity?: (line: L, request?: RequestOptions) => Promise<Quantity>
  /** Adjusts an entered quantity to one that is allowed, e.g. to the goods' order multiple. */
  fit?: (wanted: Quantity, line: L, doc: DocumentContext<H>) => Quantity
  /** Returns the first reason why the document can't be stored, as a message for the user. */
  problem?: (head: H, lines: L[]) => string | undefined
  send?: (head: H, goods: L[], gifts: L[]) => Promise<Reply>
}

export type LineArithmetic<L extends DocumentLine> = ReturnType<typeof lineArithmetic<L>>

/** The document that a line belongs to: a new or a stored one. */
export interface DocumentContext<H> {
  head: H
  isStored: boolean
}

type Rule<H, L> = boolean | ((line: L, doc: DocumentContext<H>) => boolean)

/** What the user can change in a line. */
export interface Edits<H, L> {
  /** the quantity; default: can be changed */
  total?: Rule<H, L>
  /** Quantity 0 is allowed, as a stock count may find nothing. */
  allowsZero?: boolean
  unit?: Rule<H, L>
  /** price and subtotal; left out: the document has no prices */
  price?: Rule<H, L>
  /** `held`: only batches that the warehouse has; `any`: also a new one */
  batch?: 'held' | 'any'
  /** The goods leave the warehouse: only batches in stock are offered, and the line's `stock` is that of its batch. */
  isOutgoing?: boolean
}

export const isAllowed = <H, L>(rule: Rule<H, L> | undefined, line: L, doc: DocumentContext<H>): boolean =>
  typeof rule === 'function' ? rule(line, doc) : Boolean(rule)

/**
 * A kind with the rules for its stored documents. They are defined apart from `entry`, so that lists and detail pages don't
 * have to load the code for entering documents. `ByPage`: names of the actions that the detail page performs itself.
 */
export type StoredKind<R extends object = any, ByPage extends string = never> = DocumentKind<any, any, R> & { stored: Stored<R, ByPage> }

/** Rules for stored documents. Lists and detail pages follow them. */
export interface Stored<R extends object, ByPage extends string = never> {
  /** right needed to change one; users without it may still read it */
  right: Rights
  status: (row: R) => readonly [text: string, tone: Tone]
  /** in the order of their buttons */
  actions: Action<R, ByPage>[]
}

export type Action<R, ByPage extends string = never> = {
  /** label of its button, e.g. "作废" */
  name: string
  /** right needed; default: the right to change the document */
  right?: Rights
  when: (row: R) => boolean
  /** The next step of a document in this status. Its button is coloured. The detail page first checks that nothing has changed. */
  next?: boolean
  /** The detail page closes afterwards. In lists the button is red, unless it is the `next` step. */
  closesPage?: boolean
  /** Offered in the list alone, not on the detail page. */
  inList?: boolean
} & (Change<R> | { /** Leads to another page. */ open: (row: R) => unknown } | DoneByPage<ByPage>)

/** Changes the document on the server. An accidental tap must not do that, so a question or a form always comes first. */
type Change<R> = { send: (row: R, form: any) => Promise<Reply> } & (WithQuestion<R> | { form: (row: R) => Promise<object | undefined> })

export interface WithQuestion<R> {
  ask: string | ((row: R) => Question)
  /** Runs after the user has agreed. `false` cancels the action. */
  check?: (row: R) => Promise<boolean>
}

/** The detail page performs the action itself: it gives `useStored` a function of this name in `pageActions`. */
interface DoneByPage<ByPage extends string> {
  byPage: ByPage
}

export type Tone = 'text-warn' | 'text-brand' | 'text-ok' | 'text-mute'

/** Creates the `status` function of a kind whose status text depends only on the field `status`. */
export const byStatus =
  (texts: Record<number, readonly [string, Tone]>) =>
  ({ status }: { status: number }) =>
    texts[status] ?? (['', 'text-mute'] as const)
