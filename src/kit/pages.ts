import { getCurrentInstance, inject, onScopeDispose, watch, type WatchSource } from 'vue'
import { keepAddress } from './history'
import type { RecordKind } from './records'
import type { Pages, Route } from './routes'
import { listen, navigateTo, PAGE, type Answer, type Query } from './stack'
import { coverTap } from './taps'
import { topPage } from './topPage'

/** What pages use: the ways between them, and below what each knows of itself. How they lie upon each other is in `stack.ts`. */
export { preload } from './screens'
export {
  answer,
  closeTo,
  goBack,
  navigateBack,
  navigateTo,
  openAhead,
  PAGE,
  redirectTo,
  refreshPages,
  reLaunch,
  restartApp,
  switchTab,
  tell,
  type Page,
  type Query,
} from './stack'
export { topPage } from './topPage'

/**
 * The page that the calling component belongs to. `usePage<'pages/…'>()` knows its query from the page table; what serves many
 * pages leaves that out.
 */
export function usePage<R extends Route = any>() {
  const page = inject(PAGE)!
  const during = <T>(list: T[], item: T) => {
    list.push(item)
    if (getCurrentInstance()) onScopeDispose(() => list.splice(list.indexOf(item), 1))
  }
  return {
    /** Tells the page from all others; a reload keeps it. */
    key: page.key,
    route: page.route,
    /** Who comes by an address may lack any of it, and brings numbers as texts. */
    query: page.query as Partial<Pages[R]>,
    get isTop() {
      return topPage.value === page
    },
    /** Changes what a reload opens the page with. */
    keepQuery(change: Partial<Pages[R]>) {
      Object.assign(page.query, change)
      keepAddress(page)
    },
    /** Runs at the first showing too. A tab gets what `switchTab` handed it. */
    onShow: (hook: (given?: Partial<Pages[R]>) => void) => during(page.hooks.show, hook as (given?: Query) => void),
    onHide: (hook: () => void) => during(page.hooks.hide, hook),
    onUnload: (hook: () => void) => during(page.hooks.unload, hook),
    /** Asked before the user leaves: false keeps him on the page. */
    onBack: (guard: () => Answer) => during(page.guards, guard),
    /**
     * Lets a picker fill one field: `const choose = page.picks('buyer', take)`, `choose(route, query)`. Where the field
     * isn't drawn yet when the page begins, `navigateTo(route, { field: 'buyer' })` does the same.
     */
    picks<T = { label: string; value: number }>(field: string, take: (answer: T) => void): typeof navigateTo {
      listen(page, field, take)
      return (route: Route, query?: Query) => navigateTo(route, { ...query, field })
    },
    /** Loads again what the page shows of these kinds of records; see `refreshPages`. */
    onRefresh(kinds: RecordKind | RecordKind[], refresh: () => unknown) {
      during(page.refreshers, { kinds: [kinds].flat(), refresh })
    },
  }
}

/** Whether the calling component's page is a tab that nobody has asked for yet. */
export function isBuiltAhead(): boolean {
  const page = inject(PAGE, undefined)
  return Boolean(page) && page !== topPage.value
}

/** Runs when the calling component's page comes back into sight, from beneath another one or with the whole app, or back online. */
export function whenShownAgain(run: () => void): void {
  const page = inject(PAGE, undefined)
  if (!page) return
  // A page that was built ahead has been there for a while.
  let isFirst = !page.shown && page === topPage.value
  // What the page itself does then comes first.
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
 * Lets Back close an open popup instead of leaving the page. A double tap acts once: its second half presses neither what
 * has just come up nor what lay beneath.
 */
export function useBackClose(isOpen: WatchSource<unknown>, close: () => void): void {
  const page = inject(PAGE, undefined)
  watch(isOpen, (is, was) => void ((is || was) && coverTap()), { immediate: true, flush: 'sync' })
  if (!page) return
  const remove = () => page.popups.delete(close)
  watch(isOpen, (open) => (open ? page.popups.add(close) : remove()), { immediate: true })
  onScopeDispose(remove)
}
