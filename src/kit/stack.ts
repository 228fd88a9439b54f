import { nextTick, shallowReactive, watch, type Component, type InjectionKey } from 'vue'
import { confirm } from './dialog'
import { entries, follow, isOfSession, onMove, restartAt, restartFrom, returnFrom, stepBack, written, type Entry } from './history'
import type { RecordKind } from './records'
import { isTab, LOGIN, WORKBENCH, type Given, type Route, type RouteFor } from './routes'
import { storage, windowStorage } from './storage'
import { hasScreen, isLost, knowScreens, loadScreen, mayOpen, preload } from './screens'
import { toast } from './toast'
import { topPage } from './topPage'

/**
 * The stack of pages. Pages below the top one stay alive with their state; the browser's history follows the stack
 * (`history.ts`), so that its Back, the phone's back key and the bar's arrow all take the same way.
 */

export type Query = Record<string, any>
export type Answer = string | number | boolean | null | void | Promise<boolean | void>

export interface Page {
  key: number
  route: Route
  query: Query
  component: Component
  shown: boolean
  /** Given once by `switchTab` to a tab that may be open already. */
  given?: Query
  hooks: Record<'show' | 'hide' | 'unload', ((given?: Query) => void)[]>
  /** Asked in turn, last first, before the user leaves; false keeps him. */
  guards: (() => Answer)[]
  /** What closes each open popup: Back closes the last one first. */
  popups: Set<() => void>
  /** What waits for answers, by the fields that they are for. */
  listeners: Map<string, (payload: any) => void>
  refreshers: { kinds: RecordKind[]; refresh: () => unknown }[]
  /** Refreshes that are due when the page is next shown. */
  stale: Set<() => unknown>
}

export const PAGE: InjectionKey<Page> = Symbol('page')

const tabs = shallowReactive<Page[]>([])
const stack = shallowReactive<Page[]>([])

/** All living pages, the tabs first. */
export function livingPages(): Page[] {
  return [...tabs, ...stack.filter((page) => !tabs.includes(page))]
}

let lastKey = Date.now()

/** `restart` starts the app anew with the page on top, for the case that only this can load its code. */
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
    if (restart && (await isLost(error))) restart()
    else toast('页面加载失败，请检查网络后重试')
  }
}

/** Builds a tab behind the page on show, so that the first tap on it finds it ready. */
export async function openAhead(route: Route): Promise<void> {
  if ((await preload(route)) && !tabOf(route)) addTab((await build(route))!)
}

const tabOf = (route: Route) => tabs.find((tab) => tab.route === route)

/** The user's tap and the building ahead may cross: the tab that came first stands. */
function addTab(page: Page): Page {
  const first = tabOf(page.route)
  if (!first) tabs.push(page)
  return first ?? page
}

// ——— moving ———

let turn = 0

/**
 * Loads a page and hands it on, unless the user has gone elsewhere in the meantime. `depth` is its place in the history
 * should the app have to start anew for it.
 */
async function open(route: Route, query: Query | undefined, enter: (page: Page) => void, depth = 0): Promise<void> {
  const mine = ++turn
  if (!(await mayOpen(route, query)) || mine !== turn) return
  const key = ++lastKey
  const page = await build(route, query, key, () => mine === turn && restartAt(depth, { key, route, query: query ?? {} }))
  if (!page || mine !== turn) return
  enter(page)
  settle()
}

export function navigateTo<R extends Route>(route: R, ...query: Given<R>): Promise<void>
export function navigateTo(route: Route, query?: Query): Promise<void> {
  if (isTab(route)) return switchTab(route, query)
  return open(route, query, (page) => stack.push(page), entries.length)
}

/** Opens a page in the place of the top one. */
export function redirectTo<R extends Route>(route: R, ...query: Given<R>): Promise<void>
export function redirectTo(route: Route, query?: Query): Promise<void> {
  if (isTab(route)) return switchTab(route, query)
  return open(route, query, (page) => discard(stack.splice(-1, 1, page)), entries.length - 1)
}

/** Closes the top page: back to this one where it lies beneath, else with it in the place of the top one. */
export async function closeTo(route: RouteFor<{}>): Promise<void> {
  if (stack.at(-2)?.route === route) navigateBack()
  else await redirectTo(route)
}

/** Closes every page, tabs included, and opens this one. */
export function reLaunch<R extends Route>(route: R, ...query: Given<R>): Promise<void>
export function reLaunch(route: Route, query?: Query): Promise<void> {
  return open(route, query, (page) => {
    discard(livingPages())
    floor = 0
    tabs.splice(0, tabs.length, ...(isTab(route) ? [page] : []))
    stack.splice(0, stack.length, page)
  })
}

/** Brings a tab to the front and closes what lies above the tabs. `given` reaches the tab's next `onShow` once. */
export async function switchTab<R extends Route>(route: R, ...given: Given<R>): Promise<void>
export async function switchTab(route: Route, given?: Query): Promise<void> {
  const show = (page: Page) => {
    page.given = given
    discard(stack.filter((other) => !tabs.includes(other)))
    floor = 0
    stack.splice(0, stack.length, page)
  }
  const living = tabOf(route)
  if (!living) return open(route, {}, (page) => show(addTab(page)))
  turn++
  const staying = living === topPage.value
  show(living)
  settle()
  if (staying && given) runShow(living)
}

/** Goes back without asking, as after a save. */
export function navigateBack(steps = 1): void {
  // A second tap on the way must neither stop it nor leave the app.
  if (leaving && stack.length <= steps) return
  turn++
  if (stack.length > steps) {
    discard(stack.splice(stack.length - steps, steps))
    settle()
  } else if (floor > 0) {
    leaving = true
    // The pages beneath were left behind by a reload: the browser's history still knows them.
    const mine = turn
    stepBack(steps, () => (leaving = mine === turn))
  } else {
    void reLaunch(storage.get('token') ? WORKBENCH : LOGIN)
  }
}

/** Goes back as the user does: an open popup closes first, then the page may object. */
export async function goBack(steps = 1): Promise<void> {
  if (!closePopup() && (await mayLeave())) navigateBack(steps)
}

/** Closes the popup that was opened last, if there is one. */
function closePopup(): boolean {
  const close = [...(topPage.value?.popups ?? [])].at(-1)
  close?.()
  return close !== undefined
}

/** Asks the page on show. Without a question to the user the answer is there at once. */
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

function discard(pages: Page[]): void {
  for (const page of pages) page.hooks.unload.forEach((hook) => hook())
}

/** After every move: tells the pages, then lets the history follow. */
function settle(): void {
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
  followStack()
}

export function runShow(page: Page): void {
  page.shown = true
  const { given } = page
  page.given = undefined
  page.hooks.show.forEach((hook) => hook(given))
  void lookAgain(page)
}

// ——— Back, and pages that a reload has left behind ———

/** How many pages beneath the stack a reload has left behind. */
let floor = 0
/** The top page has agreed to give way to one of them, to which the browser is on its way. */
let leaving = false

/** Back on the first page would leave the app: an open popup there gets an entry of its own for Back to close. */
const hasLonePopup = () => stack.length === 1 && floor === 0 && stack[0].popups.size > 0
watch(hasLonePopup, followStack)

function followStack(): void {
  follow({ unbuilt: floor, pages: stack, popup: hasLonePopup() })
}

/** The user has gone to another entry: the pages above it may object. */
async function comeTo(entry: Entry): Promise<void> {
  const hasAgreed = leaving
  leaving = false
  const position = stack.findIndex((page) => page.key === entry.key)
  if (position < 0) {
    leaving = true
    return reopen(entry, hasAgreed).finally(() => (leaving = false))
  }
  const closesPopup = entries.at(-1) === 'popup'
  const steps = stack.length - 1 - position
  entries.length = entry.depth + 1
  const may = (steps > 0 || closesPopup) && !closePopup() && mayLeave()
  // The history is there already: to step forward and back again would cross with a second Back.
  if (may === true) return navigateBack(steps)
  // The page stays until it has agreed to go, and the history steps forward again.
  await nextTick()
  followStack()
  if (await may) navigateBack(steps)
}

/** Builds a page that only the history knows. The page on show stays until then, and the history returns to it. */
async function reopen({ route, query, key, depth }: Entry, hasAgreed: boolean): Promise<void> {
  const mine = ++turn
  returnFrom(depth)
  const page = await build(route, query, key, () => mine === turn && restartAt(depth))
  if (!page || mine !== turn) return
  if (depth >= floor) {
    stack.push(page)
    return settle()
  }
  if (isTab(route)) tabs.push(page)
  stack.unshift(page)
  // By then it listens. What it leaves was meant for nobody, least of all for a page opened later.
  void nextTick(() => unheard.clear())
  floor = depth
  entries[depth] = key
  const steps = stack.length - 1
  if (hasAgreed) navigateBack(steps)
  else await goBack(steps)
}

/** Opens the page that the address names, or the one that a start without an address leads to. */
export async function startPages(...screens: Parameters<typeof knowScreens>): Promise<void> {
  knowScreens(...screens)
  onMove({ gone: comeTo, arrived: followStack })
  const left = history.state as (Entry & { notice?: string }) | null
  const state = isOfSession(left) ? left : null
  if (left && !state) {
    history.replaceState(null, '', '#/')
    // What its pages were keeping belongs to that session, too.
    for (const key of windowStorage.keys('')) windowStorage.remove(key)
  }
  const [path, search] = location.hash.slice(2).split('?')
  const asked = path as Route
  const signedIn = Boolean(storage.get('token'))
  const route = !signedIn ? LOGIN : asked && asked !== LOGIN && (await isThere(asked)) ? asked : WORKBENCH
  if (signedIn && asked && route !== asked && asked !== LOGIN) toast('页面不存在，已返回工作台')

  const isReload = state?.route === route
  const query = isReload ? state.query : Object.fromEntries(new URLSearchParams(route === asked ? search : ''))
  const page =
    ((await mayOpen(route, query)) && (await build(route, query, isReload ? state.key : undefined))) ||
    (await build(signedIn ? WORKBENCH : LOGIN))
  if (!page) return retryStart()
  const depth = state?.depth ?? 0
  entries.push(...Array(depth + 1).fill('unbuilt'))
  if (isTab(page.route)) tabs.push(page)
  else if (state || !signedIn) floor = depth
  else {
    // Opened from outside: Back leads into the app, not out of it.
    history.replaceState(...written({ key: ++lastKey, route: WORKBENCH, query: {} }, 0))
    floor = 1
  }
  stack.push(page)
  settle()
  if (left?.notice) toast(left.notice)
}

/** Without a network nobody knows: opening the page will tell. */
const isThere = (route: Route) => hasScreen(route).catch(() => true)

/** Nothing stands yet that could offer another try. */
async function retryStart(): Promise<void> {
  await confirm({ message: '网络连接失败，请检查网络后重试', confirmText: '重试', noCancel: true })
  location.reload()
}

/**
 * Starts the app afresh from its first history entry, so that nothing of the former session survives.
 * The notice is shown once it has started.
 */
export function restartApp(notice?: string): void {
  if (!navigator.onLine && !navigator.serviceWorker?.controller) {
    // Nothing answers a start now: the login page stands until it can.
    addEventListener('online', () => location.reload(), { once: true })
    return void reLaunch(LOGIN)
  }
  restartFrom(0, () => history.replaceState({ notice }, '', '#/'))
}

// ——— what passes between pages ———

/** A picker's answer, for the field that it was opened for. */
export function answer(payload: unknown): void {
  tell(payload)
  navigateBack()
}

/** Answers that no living page waits for: the page beneath may still come back after a reload. */
const unheard = new Map<string, unknown>()

/** The same, but the top page stays. The nearest page beneath gets it that waits for an answer to this field. */
export function tell(payload: unknown): void {
  const field: string | undefined = topPage.value?.query.field
  if (!field) return
  const page = stack.slice(0, -1).findLast((other) => other.listeners.has(field))
  if (page) page.listeners.get(field)!(payload)
  else if (floor > 0) unheard.set(field, payload)
}

/** Has a page wait for the answer to a field. One that came before a reload had built the page is there at once. */
export function listen<T>(page: Page, field: string, take: (answer: T) => void): void {
  page.listeners.set(field, take)
  if (!unheard.has(field)) return
  const payload = unheard.get(field) as T
  unheard.delete(field)
  queueMicrotask(() => take(payload))
}

/**
 * After a change, with the kinds of records that it touched; without any after a write that got no answer, which may
 * have changed them or not. Pages that show such records load them again: the one on top at once, and the promise ends
 * with it; the others when they are next on top.
 */
export async function refreshPages(...kinds: RecordKind[]): Promise<void> {
  for (const page of livingPages()) {
    for (const { kinds: shown, refresh } of page.refreshers) {
      if (!kinds.length || shown.some((kind) => kinds.includes(kind))) page.stale.add(refresh)
    }
  }
  if (topPage.value) await lookAgain(topPage.value)
}

async function lookAgain(page: Page): Promise<void> {
  const due = [...page.stale]
  page.stale.clear()
  const again = async (refresh: () => unknown) => {
    try {
      await refresh()
    } catch (error) {
      // Without a network it stays due, until the page is shown again or the phone is back online.
      page.stale.add(refresh)
      void Promise.reject(error)
    }
  }
  await Promise.all(due.map(again))
}
globalThis.addEventListener?.('online', () => topPage.value && void lookAgain(topPage.value))
