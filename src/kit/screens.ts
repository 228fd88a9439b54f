import { ref, type Component } from 'vue'
import type { Route } from './routes'
import type { Query } from './stack'

/** The code of pages, fetched when they are first opened. */

type Load = () => Promise<unknown>
type Screens = Record<string, Load>
interface Table {
  screens: Screens
  /** Returns whether the user has the right that a page requires. If not, the user is told. */
  mayOpen: (route: Route, query: Query) => boolean
}
let firstScreens: Screens = {}
let fetchTable: () => Promise<Table>
let table: Promise<Table> | undefined

/** Sets how pages are loaded: `atOnce` has the first pages of a start, `all` fetches the table of all pages later, because it is long. */
export function setScreens(atOnce: Screens, all: typeof fetchTable): void {
  firstScreens = atOnce
  fetchTable = all
}

async function readTable(): Promise<Table> {
  table ??= fetchTable().catch((error) => importAgain(error) as ReturnType<typeof fetchTable>)
  try {
    return await table
  } catch (error) {
    table = undefined
    throw error
  }
}

const fileOf = (route: Route) => `/src/${route}.vue`

async function findLoader(route: Route): Promise<Load | undefined> {
  const file = fileOf(route)
  return firstScreens[file] ?? (await readTable()).screens[file]
}

/** True while the code of a page is taking more than 200 ms to load. */
export const isLoadingScreen = ref(false)
let loads = 0

async function withLoadingState<T>(work: Promise<T>): Promise<T> {
  loads++
  const timer = setTimeout(() => (isLoadingScreen.value = true), 200)
  try {
    return await work
  } finally {
    clearTimeout(timer)
    if (!--loads) isLoadingScreen.value = false
  }
}

/** Returns whether the user may open a page, or `true` if the page table can't be loaded: opening the page then shows the error. */
export const mayOpen = async (route: Route, query: Query = {}): Promise<boolean> =>
  Boolean(firstScreens[fileOf(route)]) ||
  withLoadingState(readTable()).then(
    (known) => known.mayOpen(route, query),
    () => true,
  )

export const hasScreen = async (route: Route): Promise<boolean> => Boolean(await withLoadingState(findLoader(route)))

/** Returns the component of a page. `undefined`: there is no such page. */
export const loadScreen = (route: Route): Promise<Component | undefined> =>
  withLoadingState(findLoader(route).then(async (load) => load && ((await load().catch(importAgain)) as { default: Component }).default))

/** Loads a page's code ahead of its first use. */
export async function preload(route: Route): Promise<unknown> {
  return findLoader(route)
    .then((load) => load?.())
    .catch(() => {})
}

const addressIn = (error: unknown) => /(https?:\/)?\/\S+\.(js|css)/.exec(String(error))?.[0]

/** Imports a file again under another URL, because the browser remembers failed imports and never requests them again. */
function importAgain(error: unknown): Promise<unknown> {
  const address = addressIn(error)
  if (!address?.endsWith('.js')) throw error
  return import(/* @vite-ignore */ `${address}?${Date.now()}`)
}

/**
 * Returns whether the server can be reached after a file has failed to load. If so, the browser remembers the failure of a file
 * that several pages share, or a newer version of the app has replaced the file. Then only a reload of the app helps.
 */
export const needsReload = (error: unknown): Promise<boolean> =>
  fetch(addressIn(error) ?? '/', { cache: 'reload' }).then(
    () => true,
    () => false,
  )

/** Returns whether an error means that code loaded on demand, such as the scanner's, is missing. */
export const isMissingCode = (error: unknown): boolean => /imported module|importing a module|preload css/i.test(String(error))
