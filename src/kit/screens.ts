import { ref, type Component } from 'vue'
import type { Route } from './routes'

/** The code of pages, fetched when they are first opened. */

type Load = () => Promise<unknown>
type Screens = Record<string, Load>
let first: Screens = {}
let fetchTable: () => Promise<{ screens: Screens }>
let table: Promise<Screens> | undefined

/** What a start begins with is known at once; the table of all pages is long, and comes behind it. */
export function knowScreens(atOnce: Screens, all: typeof fetchTable): void {
  first = atOnce
  fetchTable = all
}

async function find(route: Route): Promise<Load | undefined> {
  const file = `/src/${route}.vue`
  if (first[file]) return first[file]
  table ??= fetchTable()
    .catch((error) => again(error) as ReturnType<typeof fetchTable>)
    .then(({ screens }) => screens)
  try {
    return (await table)[file]
  } catch (error) {
    table = undefined
    throw error
  }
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
