import { ref, type Component } from 'vue'
import type { Route } from './routes'
import type { Query } from './stack'

/** The code of pages, fetched when they are first opened. */

type Load = () => Promise<unknown>
type Screens = Record<string, Load>
interface Table {
  screens: Screens
  /** Whether the user has the right that a page takes; who lacks it is told. */
  mayOpen: (route: Route, query: Query) => boolean
}
let first: Screens = {}
let fetchTable: () => Promise<Table>
let table: Promise<Table> | undefined

/** What a start begins with is known at once; the table of all pages is long, and comes behind it. */
export function knowScreens(atOnce: Screens, all: typeof fetchTable): void {
  first = atOnce
  fetchTable = all
}

async function readTable(): Promise<Table> {
  table ??= fetchTable().catch((error) => again(error) as ReturnType<typeof fetchTable>)
  try {
    return await table
  } catch (error) {
    table = undefined
    throw error
  }
}

const fileOf = (route: Route) => `/src/${route}.vue`

async function find(route: Route): Promise<Load | undefined> {
  const file = fileOf(route)
  return first[file] ?? (await readTable()).screens[file]
}

/** Whether a page is on its way whose code takes its time. */
export const coming = ref(false)
let loads = 0

async function show<T>(work: Promise<T>): Promise<T> {
  loads++
  const timer = setTimeout(() => (coming.value = true), 200)
  try {
    return await work
  } finally {
    clearTimeout(timer)
    if (!--loads) coming.value = false
  }
}

/** Without the table nobody knows: opening the page will tell what is wrong. */
export const mayOpen = async (route: Route, query: Query = {}): Promise<boolean> =>
  Boolean(first[fileOf(route)]) ||
  show(readTable()).then(
    (known) => known.mayOpen(route, query),
    () => true,
  )

export const hasScreen = async (route: Route): Promise<boolean> => Boolean(await show(find(route)))

/** Nothing where the page isn't built. */
export const loadScreen = (route: Route): Promise<Component | undefined> =>
  show(find(route).then(async (load) => load && ((await load().catch(again)) as { default: Component }).default))

/** Loads a page's code ahead of its first use. */
export async function preload(route: Route): Promise<unknown> {
  return find(route)
    .then((load) => load?.())
    .catch(() => {})
}

const addressIn = (error: unknown) => /(https?:\/)?\/\S+\.(js|css)/.exec(String(error))?.[0]

/** The browser remembers that a file failed, and never asks for it again: under another address it does. */
function again(error: unknown): Promise<unknown> {
  const address = addressIn(error)
  if (!address?.endsWith('.js')) throw error
  return import(/* @vite-ignore */ `${address}?${Date.now()}`)
}

/**
 * Whether the server has what the browser takes for lost: a file that several pages share, or one that a newer version of
 * the app has replaced. Only a new start of the app helps then.
 */
export const isLost = (error: unknown): Promise<boolean> =>
  fetch(addressIn(error) ?? '/', { cache: 'reload' }).then(
    () => true,
    () => false,
  )

/** Whether code is missing that was to be fetched on the way, as a scanner's. */
export const isMissingCode = (error: unknown): boolean => /imported module|importing a module|preload css/i.test(String(error))
