import type { Page } from './stack'
import { storage } from './storage'

/**
 * The browser's history follows the stack of pages: an entry each, from the app's first on. The browser moves in its own
 * time, and meanwhile the user may have gone back himself.
 */

/** What an entry keeps of its page: enough to build it again after a reload. */
export type Address = Pick<Page, 'key' | 'route' | 'query'>

export interface Entry extends Address {
  /** How many entries lie beneath. */
  depth: number
  session: string
}

/**
 * What each of the browser's entries stands for, or will once the browser has arrived: a page of the stack by its key, one
 * that a reload has left behind, or an open popup that Back is to close.
 */
export const entries: (number | 'unbuilt' | 'popup')[] = []
const topDepth = () => entries.length - 1
/** The browser is on its way to the last of them. */
let isMoving = false

/** Tells this session's entries from those that an earlier one has left. */
const session = () => storage.get('token').slice(-8)
export const isOfSession = (entry: Entry | null): entry is Entry => entry?.session === session()

/** What the browser is given of an entry: its state, a title that nobody reads, and its address. */
export function written({ key, route, query }: Address, depth: number): [state: Entry, title: '', url: string] {
  const search = new URLSearchParams()
  const kept: Page['query'] = {}
  for (const [name, value] of Object.entries(query)) {
    if (value === undefined || typeof value === 'function') continue
    kept[name] = value
    if (typeof value !== 'object') search.set(name, String(value))
  }
  const asked = search.toString()
  const state = { key, route, query: JSON.parse(JSON.stringify(kept)), depth, session: session() }
  return [state, '', `#/${route}${asked && `?${asked}`}`]
}

/** Writes into the address what a reload opens the page with. */
export function keepAddress(page: Page): void {
  if (entries.at(-1) === page.key && !isMoving) history.replaceState(...written(page, topDepth()))
}

/** Gives the browser an entry for all that is open. Where it has to go back first, the rest follows on its arrival. */
export function follow({ unbuilt, pages, popup }: { unbuilt: number; pages: readonly Address[]; popup: boolean }): void {
  if (isMoving || !pages.length) return
  const wanted: typeof entries = [...Array(unbuilt).fill('unbuilt'), ...pages.map(({ key }) => key), ...(popup ? ['popup' as const] : [])]
  let same = 0
  while (same < entries.length && entries[same] === wanted[same]) same++
  const kept = Math.min(same + 1, wanted.length)
  if (entries.length > kept) {
    move(kept - entries.length)
    entries.length = kept
    return
  }
  for (let depth = same; depth < wanted.length; depth++) {
    const entry = written(pages[depth - unbuilt] ?? pages[0], depth)
    if (depth < entries.length) history.replaceState(...entry)
    else history.pushState(...entry)
    entries[depth] = wanted[depth]
  }
}

function move(steps: number): void {
  isMoving = true
  history.go(steps)
}

/** The browser has gone back to this entry, but the page on show stays for now. */
export const returnFrom = (depth: number): void => move(topDepth() - depth)

let dropped: ReturnType<typeof setTimeout> | undefined

/**
 * Goes back as the user would, to a page that only the history knows. While the app is still starting, the browser may drop
 * the step: then it is taken again if it `isMeant` by then.
 */
export function stepBack(steps: number, isMeant: () => boolean): void {
  const step = () => history.go(-Math.min(steps, topDepth()))
  step()
  // One that is only late arrives before the second timer.
  dropped = setTimeout(() => (dropped = setTimeout(() => isMeant() && step(), 300)), 1200)
}

/** Tells where the user has gone in the history, and when the browser has arrived where it was sent. */
export function onMove({ gone, arrived }: { gone: (entry: Entry) => unknown; arrived: () => void }): void {
  addEventListener('popstate', ({ state }: { state: Entry | null }) => {
    clearTimeout(dropped)
    if (restart) return restart()
    if (isMoving && state) {
      const ahead = state.depth - topDepth()
      // A Back of the user's has come first: the move is yet to arrive.
      if (ahead > 0) return
      isMoving = false
      // Or it has come on top.
      if (ahead === 0) return arrived()
    }
    if (isOfSession(state)) return void gone(state)
    // An address typed by hand, or a link, opens like the first one.
    if (state) history.replaceState({}, '', '#/')
    reload()
  })
}

/** What is still under way in the app, as a page that is being built, may move the history no more: that would stop the reload. */
function reload(): void {
  isMoving = true
  location.reload()
}

/** Starts the app afresh once the browser has arrived. */
let restart: (() => void) | undefined

/** Starts the app afresh at an entry, once that has been written anew. What pages have kept on the phone comes back with them. */
export function restartFrom(depth: number, write: () => void): void {
  restart = () => {
    restart = undefined
    write()
    reload()
  }
  if (depth >= topDepth()) return restart()
  move(depth - topDepth())
}

/** The same with another page there, or one on top of all. */
export function restartAt(depth: number, page?: Address): void {
  restartFrom(depth, () => {
    if (!page) return
    if (depth === entries.length) history.pushState(...written(page, depth))
    else history.replaceState(...written(page, depth))
  })
}
