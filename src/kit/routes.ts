/** What each page is opened with. `src/routes.ts` names them all. */
export interface Pages {}

export type Route = keyof Pages

/** The pages that can be opened with this: `RouteFor<{}>` are those that need nothing. */
export type RouteFor<Q> = { [R in Route]: Q extends Pages[R] ? R : never }[Route]

/** What any page can be opened with: a picker answers for this field. */
interface Opening {
  field?: string
}

/** What a page is handed by who opens it. It can be left out where the page needs nothing. */
export type Given<R extends Route> = {} extends Pages[R] ? [query?: Pages[R] & Opening] : [query: Pages[R] & Opening]

/** The pages of the tab bar. They stay alive until the app is relaunched, and Back leaves the app from them. */
export const TABS = [
  'pages/home/home/index',
  'pages/order/order/index',
  'pages/application/application/index',
  'pages/customer/customer/index',
  'pages/goods/goods/index',
] as const satisfies Route[]

export const WORKBENCH = TABS[2]
export const isTab = (route: Route) => (TABS as readonly Route[]).includes(route)
export const LOGIN = 'pages/login/login' satisfies Route
