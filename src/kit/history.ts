import type { Page } from './stack'
import { storage } from './storage'

/**
 * Keeps the browser's history in step with the stack of pages: one entry for each page. The browser moves through its history
 * asynchronously, so the user may press Back in the meantime.
 */

/** The part of a page that its history entry stores: enough to build the page again after a reload. */
export type Address = Pick<Page, 'key' | 'route' | 'query'>

export interface Entry extends Address {
  /** Number of entries below this one. */
  depth: number
  session: string
}

/**
 * The entries of the browser's history, as they are once the browser has finished moving. A number is the key of a page in the
 * stack, `unbuilt` a page that hasn't been rebuilt since a reload, and `popup` an open popup that Back closes.
 */
export const entries: (number | 'unbuilt' | 'popup')[] = []
const topDepth = () => entries.length - 1
/** True while the browser is moving to the last of these entries. */
let isMoving = false

/** Identifies the login session, so that entries of an earlier one are recognised. */
const session = () => storage.get('token').slice(-8)
export const isOfSession = (entry: Entry | null): entry is Entry => entry?.session === session()

/** Returns the arguments for `pushState` and `replaceState`: the state, a title that browsers ignore, and the URL. */
export function historyArguments({ key, route, query }: Address, depth: number): [state: Entry, title: '', url: string] {
  const search = new URLSearchParams()
  const kept: Page['query'] = {}
  for (const [name, value] of Object.entries(query)) {
    if (value === undefined || typeof value === 'function') continue
    kept[name] = value
    if (typeof value !== 'object') search.set(name, String(value))
  }
  const queryString = search.toString()
  const state = { key, route, query: JSON.parse(JSON.stringify(kept)), depth, session: session() }
  return [state, '', `#/${route}${queryString && `?${queryString}`}`]
}

/** Saves the page's current query in its history entry and URL, so that a reload opens the page with it. */
export function saveAddress(page: Page): void {
  if (entries.at(-1) === page.key && !isMoving) history.replaceState(...historyArguments(page, topDepth()))
}

/** Updates the browser's history to match what is open. If the browser has to go back first, the rest is done when it has arrived. */
export function updateHistory({ unbuilt, pages, popup }: { unbuilt: number; pages: readonly Address[]; popup: boolean }): void {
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
    const entry = historyArguments(pages[depth - unbuilt] ?? pages[0], depth)
    if (depth < entries.length) history.replaceState(...entry)
    else history.pushState(...entry)
    entries[depth] = wanted[depth]
  }
}

function move(steps: number): void {
  isMoving = true
  history.go(steps)
}

/** Moves the browser forward again from this entry, because the current page stays visible for now. */
export const moveForwardFrom = (depth: number): void => move(topDepth() - depth)

let retryTimer: ReturnType<typeof setTimeout> | undefined

/**
 * Goes back to a page that only the browser's history still knows, as if the user had pressed Back. The browser may ignore this
 * while the app is still starting. Then it is tried again, if `isStillWanted` still returns true.
 */
export function stepBack(steps: number, isStillWanted: () => boolean): void {
  const step = () => history.go(-Math.min(steps, topDepth()))
  step()
  // There are two timers, so that an event that is only late can still arrive before the second one.
  retryTimer = setTimeout(() => (retryTimer = setTimeout(() => isStillWanted() && step(), 300)), 1200)
}

/** Calls `onUserMove` when the user has moved in the history, and `onArrival` when the browser has finished a move by the app. */
export function onMove({ onUserMove, onArrival }: { onUserMove: (entry: Entry) => unknown; onArrival: () => void }): void {
  addEventListener('popstate', ({ state }: { state: Entry | null }) => {
    clearTimeout(retryTimer)
    if (restart) return restart()
    if (isMoving && state) {
      const ahead = state.depth - topDepth()
      // This event comes from the user's own Back. The app's move has yet to arrive.
      if (ahead > 0) return
      isMoving = false
      // Below 0, the user has gone back further than the app: that is handled as the user's move.
      if (ahead === 0) return onArrival()
    }
    if (isOfSession(state)) return void onUserMove(state)
    // The user has typed an address or followed a link: reload the app to open it. An entry of an earlier session isn't opened any more.
    if (state) history.replaceState({}, '', '#/')
    reload()
  })
}

/** Reloads the app. `isMoving` keeps pages that are still being built from changing the history, which would cancel the reload. */
function reload(): void {
  isMoving = true
  location.reload()
}

/** Reloads the app. Set only while the browser is moving to the entry where that has to happen. */
let restart: (() => void) | undefined

/** Moves the browser to an entry, lets `write` change it, and reloads the app there. Data that pages have kept on the phone is restored. */
export function restartFrom(depth: number, write: () => void): void {
  restart = () => {
    restart = undefined
    write()
    reload()
  }
  if (depth >= topDepth()) return restart()
  move(depth - topDepth())
}

/** Reloads the app at an entry. If there is a `page`, it replaces the one at this entry, or is added on top of all. */
export function restartAt(depth: number, page?: Address): void {
  restartFrom(depth, () => {
    if (!page) return
    if (depth === entries.length) history.pushState(...historyArguments(page, depth))
    else history.replaceState(...historyArguments(page, depth))
  })
}
