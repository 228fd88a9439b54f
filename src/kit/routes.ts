/** The query of each page, by its route. `src/routes.ts` lists them all. */
export interface Pages {}

export type Route = keyof Pages

/** The routes that accept the query `Q`. `RouteFor<{}>`: those that need no query. */
export type RouteFor<Q> = { [R in Route]: Q extends Pages[R] ? R : never }[Route]

/** Accepted by every page: the field that a picker answers for. */
interface PickerField {
  field?: string
}

/** The query argument for opening a page. Optional if the page needs no query. */
export type QueryArgument<R extends Route> = {} extends Pages[R] ? [query?: Pages[R] & PickerField] : [query: Pages[R] & PickerField]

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
