import { navigateTo } from '../pages'
import type { Route } from '../routes'
import { storage } from '../storage'

/** The pages that the shortcuts of the app's icon open, by the `shortcut` parameter of their URL. */
const PAGES: Record<string, Route> = {
  add: 'pages/order/order-add/index',
  search: 'pages/home/search/index',
}

interface LaunchQueue {
  setConsumer(consumer: (launch: { targetURL?: string }) => void): void
}

/** Opens the page of the shortcut that started the app, and of each one tapped while it runs. */
export function listenForShortcuts(): void {
  const { href, pathname, hash } = location
  if (location.search) history.replaceState(history.state, '', pathname + hash)
  open(href)

  // The queue first repeats the launch that started the app, even after a reload. That one is ignored.
  let isTold = false
  const queue = (globalThis as { launchQueue?: LaunchQueue }).launchQueue
  queue?.setConsumer(({ targetURL }) => isTold && targetURL && open(targetURL))
  isTold = true
}

function open(address: string): void {
  const route = PAGES[new URL(address).searchParams.get('shortcut') ?? '']
  if (route && storage.get('token')) void navigateTo(route)
}
