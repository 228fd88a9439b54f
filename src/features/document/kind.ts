import type { documentLines } from '@/common/lines'
import type { Quantity } from '@/common/money'
import type { DocumentLine } from '@/features/document/lines/line'
import type { Rights } from '@/features/session/rights'
import type { Question } from '@/kit/dialog'
import type { RecordKind } from '@/kit/records'
import type { Endpoint, Reply, RequestOptions } from '@/kit/request'
import type { Route, RouteFor } from '@/kit/routes'

/**
 * What a kind of document says of itself, so that shared screens can serve it: how it is entered, and what it is once
 * it is stored. What only a kind's own pages need stands in those pages.
 */
export interface DocumentKind<H extends object = any, L extends DocumentLine = any, R extends object = any> {
  /** key of its drafts, and what a change names */
  kind: RecordKind
  /** "入库单": in titles, questions and messages */
  name: string
  entry?: EntryRules<H, L>
  stored?: Stored<R, string>
}

/** A kind that can be entered. */
export type EnteredKind<H extends object = any, L extends DocumentLine = any, R extends object = any> = DocumentKind<H, L, R> & {
  entry: EntryRules<H, L>
}

/** What goods picker, scanner and line editor ask while a document is under entry. */
export interface EntryRules<H extends object, L extends DocumentLine> {
  route: Route
  /** what a new one takes */
  right: Rights
  /** Its drafts have a page of their own; else the newest one is offered when a new document is begun. */
  hasDraftsPage?: boolean
  /** what a new one starts with besides its lines */
  blank: () => H
  /** What of the head a draft keeps; nothing leaves the draft as it is. */
  kept?: (head: H) => H | undefined
  /** Where its goods are picked by hand. */
  picker?: RouteFor<{ isGift: 0 | 1 }>
  /** Where its goods come from, or what has to be chosen first. */
  goods: (head: H, isGift: boolean) => { list: Endpoint<any, any>; query: object } | string
  /** Found goods as lines to fill in: one for each unit, or one whose unit can be changed. */
  offers: (goods: any, head: H, isGift: boolean) => L[]
  /** Lines with the same key are one. Left out, a specification stands in one line. */
  keyOf?: (line: L) => string
  /** Prices and subtotals, with where the price of a unit comes from. */
  lines: LineArithmetic<L>
  edits: Edits<H, L>
  /** For counts: what the books say of a line at this moment. */
  book?: (line: L, request?: RequestOptions) => Promise<Quantity>
  /** The quantity to take for the one that is wanted. */
  fit?: (wanted: Quantity, line: L, copy: Standing<H>) => Quantity
  /** The first thing that keeps it from being stored. */
  problem?: (head: H, lines: L[]) => string | undefined
  send?: (head: H, goods: L[], gifts: L[]) => Promise<Reply>
}

export type LineArithmetic<L extends DocumentLine> = ReturnType<typeof documentLines<L>>

/** Where a line stands: in a new document, or in a stored one. */
export interface Standing<H> {
  head: H
  isStored: boolean
}

type Rule<H, L> = boolean | ((line: L, copy: Standing<H>) => boolean)

/** What a user can change of a line. */
export interface Edits<H, L> {
  /** Left out, it can. */
  total?: Rule<H, L>
  /** A count may find none. */
  zero?: boolean
  unit?: Rule<H, L>
  /** Left out, the document has no prices. */
  price?: Rule<H, L>
  /** one of the batches that the warehouse holds, or also a new one */
  batch?: 'held' | 'any'
  /** The goods leave the warehouse: a line has no more than its batch holds. */
  leaves?: boolean
}

export const allows = <H, L>(rule: Rule<H, L> | undefined, line: L, copy: Standing<H>): boolean =>
  typeof rule === 'function' ? rule(line, copy) : Boolean(rule)

/**
 * A kind with stored documents. Lists and details name it apart from its entry, so that they load without that.
 * `ByPage` names the actions that its detail page sees to.
 */
export type StoredKind<R extends object = any, ByPage extends string = never> = DocumentKind<any, any, R> & { stored: Stored<R, ByPage> }

/** What lists and details ask of a stored document. */
export interface Stored<R extends object, ByPage extends string = never> {
  /** What it takes to change one: others may have come to read it. */
  right: Rights
  status: (row: R) => readonly [text: string, tone: Tone]
  /** What can be done with it, in the order of the buttons. */
  actions: Action<R, ByPage>[]
}

/** What can be done with a stored document. */
export type Action<R, ByPage extends string = never> = {
  /** "作废": what its button says */
  name: string
  /** what it takes, if not the right to change the document */
  right?: Rights
  when: (row: R) => boolean
  /** The next step of a document in this status. */
  next?: boolean
  /** The document is gone afterwards. */
  ends?: boolean
  /** Offered in the list alone, not on the detail page. */
  inList?: boolean
} & (Change<R> | { /** Leads to another page. */ open: (row: R) => unknown } | DoneByPage<ByPage>)

/** Changes the document on the server. A slip of the finger must not do that: there is a question, or a form that asks. */
type Change<R> = { send: (row: R, form: any) => Promise<Reply> } & (Asked<R> | { form: (row: R) => Promise<object | undefined> })

export interface Asked<R> {
  ask: string | ((row: R) => Question)
  /** Runs when the user has agreed: a false answer ends it. */
  check?: (row: R) => Promise<boolean>
}

/** The detail page does it: `useStored` asks that page for a function of this name. */
interface DoneByPage<ByPage extends string> {
  byPage: ByPage
}

export type Tone = 'text-warn' | 'text-brand' | 'text-ok' | 'text-mute'

/** The status texts of a kind whose `status` says it all. */
export const byStatus =
  (texts: Record<number, readonly [string, Tone]>) =>
  ({ status }: { status: number }) =>
    texts[status] ?? (['', 'text-mute'] as const)
