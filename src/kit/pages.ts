import { getCurrentInstance, inject, onScopeDispose, watch, type WatchSource } from 'vue'
import { saveAddress } from './history'
import type { RecordKind } from './records'
import type { Pages, Route } from './routes'
import { listen, navigateTo, PAGE, type Answer, type Query } from './stack'
import { blockDoubleTap } from './taps'
import { topPage } from './topPage'

/** What pages need for navigation, and `usePage` for their own state. The stack of pages itself is in `stack.ts`. */
export { preload } from './screens'
export {
  answer,
  buildAhead,
  closeTo,
  goBack,
  navigateBack,
  navigateTo,
  PAGE,
  redirectTo,
  refreshPages,
  reLaunch,
  restartApp,
  sendAnswer,
  switchTab,
  type Page,
  type Query,
} from './stack'
export { topPage } from './topPage'

/**
 * Returns the page that the calling component belongs to. `usePage<'pages/…'>()` takes the type of `query` from the page table;
 * components used on many pages leave the route out.
 */
export function usePage<R extends Route = any>() {
  const page = inject(PAGE)!
  const addUntilUnmounted = <T>(list: T[], item: T) => {
    list.push(item)
    if (getCurrentInstance()) onScopeDispose(() => list.splice(list.indexOf(item), 1))
  }
  return {
    /** Unique key of the page. It stays the same after a reload. */
    key: page.key,
    route: page.route,
    /** If the page was opened by its URL, any field may be missing, and numbers are strings. */
    query: page.query as Partial<Pages[R]>,
    get isTop() {
      return topPage.value === page
    },
    /** Changes the query and keeps the change for a reload. */
    keepQuery(change: Partial<Pages[R]>) {
      Object.assign(page.query, change)
      saveAddress(page)
    },
    /** Runs whenever the page is shown, including the first time. Tabs receive the parameters of `switchTab`. */
    onShow: (hook: (given?: Partial<Pages[R]>) => void) => addUntilUnmounted(page.hooks.show, hook as (given?: Query) => void),
    onHide: (hook: () => void) => addUntilUnmounted(page.hooks.hide, hook),
    onUnload: (hook: () => void) => addUntilUnmounted(page.hooks.unload, hook),
    /** Runs before the user leaves. `false` keeps them on the page. */
    onBack: (guard: () => Answer) => addUntilUnmounted(page.guards, guard),
    /**
     * Lets a picker fill one field: `const choose = page.onPick('buyer', take)`, then `choose(route, query)`. If the field is
     * rendered later than the page, e.g. after loading, the page calls `onPick`, and the field opens the picker with
     * `navigateTo(route, { field: 'buyer' })`.
     */
    onPick<T = { label: string; value: number }>(field: string, take: (answer: T) => void): typeof navigateTo {
      listen(page, field, take)
      return (route: Route, query?: Query) => navigateTo(route, { ...query, field })
    },
    /** Registers `refresh`, which `refreshPages` calls after a change of these kinds of records. */
    onRefresh(kinds: RecordKind | RecordKind[], refresh: () => unknown) {
      addUntilUnmounted(page.refreshers, { kinds: [kinds].flat(), refresh })
    },
  }
}

/**
 * Returns whether the calling component's page hasn't been shown yet: it is a tab that is built in advance, or Back has built it again
 * after a reload, while the page above still asks whether to leave.
 */
export function isBuiltAhead(): boolean {
  const page = inject(PAGE, undefined)
  return Boolean(page) && page !== topPage.value
}

/** Calls `run` when the user comes back to the calling component's page or to the app, and when the phone is back online. */
export function whenShownAgain(run: () => void): void {
  const page = inject(PAGE, undefined)
  if (!page) return
  // A tab that was built in advance may be out of date when it is first shown, so `run` is called then, too.
  let isFirst = !page.shown && page === topPage.value
  // `setTimeout` lets the page's own hooks run first.
  const onShow = () => void (isFirst ? (isFirst = false) : setTimeout(run))
  const onFront = () => void (document.hidden || page !== topPage.value || setTimeout(run))
  page.hooks.show.push(onShow)
  const fronts = ['visibilitychange', 'online']
  for (const event of fronts) addEventListener(event, onFront)
  onScopeDispose(() => {
    page.hooks.show.splice(page.hooks.show.indexOf(onShow), 1)
    for (const event of fronts) removeEventListener(event, onFront)
  })
}

/**
 * Lets Back close an open popup instead of leaving the page. Also blocks the second half of a double tap, which would press the
 * popup that has just opened, or the page below one that has just closed.
 */
export function useBackClose(isOpen: WatchSource<unknown>, close: () => void): void {
  const page = inject(PAGE, undefined)
  watch(isOpen, (is, was) => void ((is || was) && blockDoubleTap()), { immediate: true, flush: 'sync' })
  if (!page) return
  const remove = () => page.popups.delete(close)
  watch(isOpen, (open) => (open ? page.popups.add(close) : remove()), { immediate: true })
  onScopeDispose(remove)
}
