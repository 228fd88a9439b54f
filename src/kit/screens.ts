import { ref, type Component } from 'vue'
import type { Route } from './routes'

/** The code of pages, fetched when they are first opened. */

type Load = () => Promise<unknown>
let screens: Record<string, Load> = {}

export function knowScreens(all: Record<string, Load>): void {
  screens = all
}

export const hasScreen = (route: Route): boolean => `/src/${route}.vue` in screens

/** Whether a page is on its way whose code takes its time. */
export const coming = ref(false)
let loads = 0

export async function loadScreen(route: Route): Promise<Component> {
  const load = screens[`/src/${route}.vue`]
  loads++
  const timer = setTimeout(() => (coming.value = true), 200)
  try {
    return ((await load().catch(again)) as { default: Component }).default
  } finally {
    clearTimeout(timer)
    if (!--loads) coming.value = false
  }
}

/** Loads a page's code ahead of its first use. */
export async function preload(route: Route): Promise<unknown> {
  return screens[`/src/${route}.vue`]?.().catch(() => {})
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
