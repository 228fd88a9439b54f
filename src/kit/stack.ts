import { nextTick, shallowReactive, watch, type Component, type InjectionKey } from 'vue'
import { confirm } from './dialog'
import {
  entries,
  historyArguments,
  isOfSession,
  moveForwardFrom,
  onMove,
  restartAt,
  restartFrom,
  stepBack,
  updateHistory,
  type Entry,
} from './history'
import type { RecordKind } from './records'
import { isTab, LOGIN, WORKBENCH, type QueryArgument, type Route, type RouteFor } from './routes'
import { storage, windowStorage } from './storage'
import { hasScreen, loadScreen, mayOpen, needsReload, preload, setScreens } from './screens'
import { toast } from './toast'
import { topPage } from './topPage'

/**
 * The stack of open pages. Pages below the top one keep their state. `history.ts` keeps the browser's history in step with the
 * stack, so that the browser's Back, the phone's back key and the arrow in the title bar all do the same.
 */

export type Query = Record<string, any>
export type Answer = string | number | boolean | null | void | Promise<boolean | void>

export interface Page {
  key: number
  route: Route
  query: Query
  component: Component
  shown: boolean
  /** Parameters from `switchTab`, for the next `show` hooks only. A tab may be open already, so `query` can't carry them. */
  given?: Query
  hooks: Record<'show' | 'hide' | 'unload', ((given?: Query) => void)[]>
  /** Called before the user leaves the page, the last added first. `false` keeps the user on the page. */
  guards: (() => Answer)[]
  /** Functions that close the open popups. Back calls the last one added. */
  popups: Set<() => void>
  /** Callbacks for the answers of pickers, by the name of the field. */
  listeners: Map<string, (payload: any) => void>
  refreshers: { kinds: RecordKind[]; refresh: () => unknown }[]
  /** Refreshes that are due when the page is next shown. */
  stale: Set<() => unknown>
}

export const PAGE: InjectionKey<Page> = Symbol('page')

const tabs = shallowReactive<Page[]>([])
const stack = shallowReactive<Page[]>([])

/** Returns all pages that are kept alive, the tabs first. */
export function livingPages(): Page[] {
  return [...tabs, ...stack.filter((page) => !tabs.includes(page))]
}

let lastKey = Date.now()

/** `restart` reloads the app with this page on top. It is called if only a reload can load the page's code. */
async function build(route: Route, query: Query = {}, key = ++lastKey, restart?: () => void): Promise<Page | undefined> {
  try {
    const component = await loadScreen(route)
    if (!component) {
      toast('该功能暂未开放')
      return
    }
    return {
      key,
      route,
      query: shallowReactive({ ...query }),
      component,
      shown: false,
      hooks: { show: [], hide: [], unload: [] },
      guards: [],
      popups: shallowReactive(new Set()),
      listeners: new Map(),
      refreshers: [],
      stale: new Set(),
    }
  } catch (error) {
    if (restart && (await needsReload(error))) restart()
    else toast('页面加载失败，请检查网络后重试')
  }
}

/** Builds a tab in the background, so that it is ready when the user first taps it. */
export async function buildAhead(route: Route): Promise<void> {
  if ((await preload(route)) && !tabOf(route)) addTab((await build(route))!)
}

const tabOf = (route: Route) => tabs.find((tab) => tab.route === route)

/** Adds a tab and returns it. If `buildAhead` and the user's tap have both built it, the first one is kept. */
function addTab(page: Page): Page {
  const first = tabOf(page.route)
  if (!first) tabs.push(page)
  return first ?? page
}

// ——— navigation ———

let latestNavigation = 0

/**
 * Loads a page and passes it to `enter`, unless the user has gone elsewhere in the meantime. `depth` is the page's position in
 * the browser's history, needed if the app has to be reloaded to open it.
 */
async function open(route: Route, query: Query | undefined, enter: (page: Page) => void, depth = 0): Promise<void> {
  const thisNavigation = ++latestNavigation
  if (!(await mayOpen(route, query)) || thisNavigation !== latestNavigation) return
  const key = ++lastKey
  const page = await build(
    route,
    query,
    key,
    () => thisNavigation === latestNavigation && restartAt(depth, { key, route, query: query ?? {} }),
  )
  if (!page || thisNavigation !== latestNavigation) return
  enter(page)
  finishNavigation()
}

export function navigateTo<R extends Route>(route: R, ...query: QueryArgument<R>): Promise<void>
export function navigateTo(route: Route, query?: Query): Promise<void> {
  if (isTab(route)) return switchTab(route, query)
  return open(route, query, (page) => stack.push(page), entries.length)
}

/** Opens a page in the place of the top one. */
export function redirectTo<R extends Route>(route: R, ...query: QueryArgument<R>): Promise<void>
export function redirectTo(route: Route, query?: Query): Promise<void> {
  if (isTab(route)) return switchTab(route, query)
  return open(route, query, (page) => runUnload(stack.splice(-1, 1, page)), entries.length - 1)
}

/**
 * Closes the top page and shows this one: goes back if it is directly below, otherwise replaces the top page with it. When going
 * back, `given` is passed to its next `onShow`.
 */
export async function closeTo(route: RouteFor<{}>, given?: Query): Promise<void> {
  const below = stack.at(-2)
  if (below?.route !== route) return redirectTo(route)
  below.given = given
  navigateBack()
}

/** Closes every page, tabs included, and opens this one. */
export function reLaunch<R extends Route>(route: R, ...query: QueryArgument<R>): Promise<void>
export function reLaunch(route: Route, query?: Query): Promise<void> {
  return open(route, query, (page) => {
    runUnload(livingPages())
    unbuiltCount = 0
    tabs.splice(0, tabs.length, ...(isTab(route) ? [page] : []))
    stack.splice(0, stack.length, page)
  })
}

/** Shows a tab and closes all pages above the tabs. `given` is passed to the tab's next `onShow` only. */
export async function switchTab<R extends Route>(route: R, ...given: QueryArgument<R>): Promise<void>
export async function switchTab(route: Route, given?: Query): Promise<void> {
  const show = (page: Page) => {
    page.given = given
    runUnload(stack.filter((other) => !tabs.includes(other)))
    unbuiltCount = 0
    stack.splice(0, stack.length, page)
  }
  const existingTab = tabOf(route)
  if (!existingTab) return open(route, {}, (page) => show(addTab(page)))
  latestNavigation++
  const isCurrent = existingTab === topPage.value
  show(existingTab)
  finishNavigation()
  if (isCurrent && given) runShow(existingTab)
}

/** Goes back without calling the page's guards, e.g. after saving. */
export function navigateBack(steps = 1): void {
  // While the browser is still going back, a second tap must neither cancel that nor leave the app.
  if (goingBack && stack.length <= steps) return
  latestNavigation++
  if (stack.length > steps) {
    runUnload(stack.splice(stack.length - steps, steps))
    finishNavigation()
  } else if (unbuiltCount > 0) {
    goingBack = { hasAgreed: true }
    // The pages below haven't been rebuilt since a reload: only the browser's history still knows them.
    const thisNavigation = latestNavigation
    stepBack(steps, () => {
      if (thisNavigation !== latestNavigation) goingBack = undefined
      return thisNavigation === latestNavigation
    })
  } else {
    void reLaunch(storage.get('token') ? WORKBENCH : LOGIN)
  }
}

/** Goes back like the Back button: closes the last opened popup, or leaves the page if its guards allow it. */
export async function goBack(steps = 1): Promise<void> {
  if (closePopup()) return
  const may = mayLeave()
  // Without a question it goes back at once: a page below that is only now being rebuilt would otherwise load its data twice.
  if (may === true || (await may)) navigateBack(steps)
}

/** Closes the popup that was opened last, if there is one. */
function closePopup(): boolean {
  const close = [...(topPage.value?.popups ?? [])].at(-1)
  close?.()
  return close !== undefined
}

/** Calls the current page's guards. Returns a promise only if a guard does, e.g. to ask the user. */
function mayLeave(page = topPage.value, guards = page?.guards.toReversed() ?? []): boolean | Promise<boolean> {
  for (const [index, guard] of guards.entries()) {
    const answer = guard()
    if (answer instanceof Promise) {
      return answer.then((may) => may !== false && topPage.value === page && mayLeave(page, guards.slice(index + 1)))
    }
    if (answer === false || topPage.value !== page) return false
  }
  return true
}

function runUnload(pages: Page[]): void {
  for (const page of pages) page.hooks.unload.forEach((hook) => hook())
}

/** Called after every navigation: runs the `hide` and `show` hooks of the pages, then updates the browser's history. */
function finishNavigation(): void {
  const before = topPage.value
  const page = stack.at(-1)
  if (page !== before) {
    if (before && livingPages().includes(before)) {
      before.shown = false
      before.hooks.hide.forEach((hook) => hook())
    }
    topPage.value = page
    if (page && (page.hooks.show.length || page.stale.size)) runShow(page)
  }
  syncHistory()
}

export function runShow(page: Page): void {
  page.shown = true
  const { given } = page
  page.given = undefined
  page.hooks.show.forEach((hook) => hook(given))
  void runRefreshes(page)
}

// ——— Back, and pages that haven't been rebuilt since a reload ———

/** Number of pages below the stack that haven't been rebuilt since a reload. */
let unbuiltCount = 0
/** Set while the app goes back to such a page, until it has been rebuilt. `hasAgreed`: the guards of the page above allow leaving. */
let goingBack: { hasAgreed: boolean } | undefined

/** On the first page, Back would leave the app. An open popup there gets its own history entry, so that Back closes the popup. */
const hasLonePopup = () => stack.length === 1 && unbuiltCount === 0 && stack[0].popups.size > 0
watch(hasLonePopup, syncHistory)

function syncHistory(): void {
  updateHistory({ unbuilt: unbuiltCount, pages: stack, popup: hasLonePopup() })
}

/** Called when the user, or `stepBack`, has gone to another history entry. The current page's guards may refuse to leave. */
async function showEntry(entry: Entry): Promise<void> {
  const hasAgreed = goingBack?.hasAgreed ?? false
  goingBack = undefined
  const position = stack.findIndex((page) => page.key === entry.key)
  if (position < 0) {
    // Closing a popup doesn't have to wait until the page below has been rebuilt.
    if (!hasAgreed && closePopup()) return moveForwardFrom(entry.depth)
    goingBack = { hasAgreed }
    return rebuildPage(entry, hasAgreed).finally(() => (goingBack = undefined))
  }
  const closesPopup = entries.at(-1) === 'popup'
  const steps = stack.length - 1 - position
  entries.length = entry.depth + 1
  const may = (steps > 0 || closesPopup) && !closePopup() && mayLeave()
  // The browser has already gone back. Moving it forward and back again could collide with a second Back by the user.
  if (may === true) return navigateBack(steps)
  // Only a popup was closed, or the guards haven't allowed leaving yet: the page stays open, so its history entry is added again.
  await nextTick()
  syncHistory()
  if (await may) navigateBack(steps)
}

/**
 * Rebuilds a page that only the browser's history still knows. Until it is ready, the current page stays visible and the
 * history returns to it.
 */
async function rebuildPage({ route, query, key, depth }: Entry, hasAgreed: boolean): Promise<void> {
  const thisNavigation = ++latestNavigation
  moveForwardFrom(depth)
  const page = await build(route, query, key, () => thisNavigation === latestNavigation && restartAt(depth))
  if (!page || thisNavigation !== latestNavigation) return
  if (depth >= unbuiltCount) {
    stack.push(page)
    return finishNavigation()
  }
  if (isTab(route)) tabs.push(page)
  stack.unshift(page)
  // By the next tick the page has registered its listeners and taken its answers. Any others are dropped, so that no page opened
  // later receives them.
  void nextTick(() => pendingAnswers.clear())
  unbuiltCount = depth
  entries[depth] = key
  const steps = stack.length - 1
  if (hasAgreed) navigateBack(steps)
  else await goBack(steps)
}

/** Opens the first page: the one in the URL, otherwise the workbench. Users who aren't signed in get the login page. */
export async function startPages(...screens: Parameters<typeof setScreens>): Promise<void> {
  setScreens(...screens)
  onMove({ onUserMove: showEntry, onArrival: syncHistory })
  const savedEntry = history.state as (Entry & { notice?: string }) | null
  const state = isOfSession(savedEntry) ? savedEntry : null
  if (savedEntry && !state) {
    history.replaceState(null, '', '#/')
    // The data that pages have kept for a reload belongs to the former session, too.
    for (const key of windowStorage.keys('')) windowStorage.remove(key)
  }
  const [path, search] = location.hash.slice(2).split('?')
  const requested = path as Route
  const signedIn = Boolean(storage.get('token'))
  const route = !signedIn ? LOGIN : requested && requested !== LOGIN && (await pageExists(requested)) ? requested : WORKBENCH
  if (signedIn && requested && route !== requested && requested !== LOGIN) toast('页面不存在，已返回工作台')

  const isReload = state?.route === route
  const query = isReload ? state.query : Object.fromEntries(new URLSearchParams(route === requested ? search : ''))
  const page =
    ((await mayOpen(route, query)) && (await build(route, query, isReload ? state.key : undefined))) ||
    (await build(signedIn ? WORKBENCH : LOGIN))
  if (!page) return offerRetry()
  const depth = state?.depth ?? 0
  entries.push(...Array(depth + 1).fill('unbuilt'))
  if (isTab(page.route)) tabs.push(page)
  else if (state || !signedIn) unbuiltCount = depth
  else {
    // The page was opened by a link from outside. Back leads to the workbench instead of leaving the app.
    history.replaceState(...historyArguments({ key: ++lastKey, route: WORKBENCH, query: {} }, 0))
    unbuiltCount = 1
  }
  stack.push(page)
  finishNavigation()
  if (savedEntry?.notice) toast(savedEntry.notice)
}

/** Returns whether the page exists, or `true` if that can't be checked offline: opening the page then shows the error. */
const pageExists = (route: Route) => hasScreen(route).catch(() => true)

/** Offers a retry in a dialog, because not even the first page could be loaded. */
async function offerRetry(): Promise<void> {
  await confirm({ message: '网络连接失败，请检查网络后重试', confirmText: '重试', noCancel: true })
  location.reload()
}

/**
 * Starts the app afresh from its first history entry, so that nothing of the former session survives.
 * The notice is shown once it has started.
 */
export function restartApp(notice?: string): void {
  if (!navigator.onLine && !navigator.serviceWorker?.controller) {
    // A reload would fail offline without a service worker. Show the login page, and reload once the phone is online.
    addEventListener('online', () => location.reload(), { once: true })
    return void reLaunch(LOGIN)
  }
  restartFrom(0, () => history.replaceState({ notice }, '', '#/'))
}

// ——— communication between pages ———

/** Called by a picker: passes the user's choice to the page that opened the picker, and goes back. */
export function answer(payload: unknown): void {
  sendAnswer(payload)
  navigateBack()
}

/** Answers for pages that haven't been rebuilt since a reload, by the name of the field. */
const pendingAnswers = new Map<string, unknown>()

/** Like `answer`, but the top page stays open. The nearest page below that listens for this field gets the answer. */
export function sendAnswer(payload: unknown): void {
  const field: string | undefined = topPage.value?.query.field
  if (!field) return
  const page = stack.slice(0, -1).findLast((other) => other.listeners.has(field))
  if (page) page.listeners.get(field)!(payload)
  else if (unbuiltCount > 0) pendingAnswers.set(field, payload)
}

/**
 * Registers a page's callback for the answer to a field. If the answer came before the page was rebuilt after a reload, `take`
 * is called right away.
 */
export function listen<T>(page: Page, field: string, take: (answer: T) => void): void {
  page.listeners.set(field, take)
  if (!pendingAnswers.has(field)) return
  const payload = pendingAnswers.get(field) as T
  pendingAnswers.delete(field)
  queueMicrotask(() => take(payload))
}

/**
 * Reloads records on all pages that show them: the current page at once, the others when they are next shown. Called after a
 * change with the kinds of records that it touched, and without any after a write that got no answer, because that may have
 * changed anything. Resolves when the current page has finished.
 */
export async function refreshPages(...kinds: RecordKind[]): Promise<void> {
  for (const page of livingPages()) {
    for (const { kinds: shown, refresh } of page.refreshers) {
      if (!kinds.length || shown.some((kind) => kinds.includes(kind))) page.stale.add(refresh)
    }
  }
  if (topPage.value) await runRefreshes(topPage.value)
}

async function runRefreshes(page: Page): Promise<void> {
  const due = [...page.stale]
  page.stale.clear()
  const tryRefresh = async (refresh: () => unknown) => {
    try {
      await refresh()
    } catch (error) {
      // A failed refresh is repeated when the page is next shown or the phone is back online.
      page.stale.add(refresh)
      void Promise.reject(error)
    }
  }
  await Promise.all(due.map(tryRefresh))
}
globalThis.addEventListener?.('online', () => topPage.value && void runRefreshes(topPage.value))
