import { config } from '../config'
import { navigateTo, type Query } from '../pages'
import { storage } from '../storage'
import { pageOf, type PushMessage } from './message'

/**
 * Returns the push subscription with which the server reaches this phone, or '' if there is none. Waits at most 4 seconds, so
 * that it doesn't delay signing in.
 */
export function getClientId(): Promise<string> {
  if (!config.pushKey || !('PushManager' in globalThis)) return Promise.resolve('')
  return Promise.race([subscribe().catch(() => ''), new Promise<string>((resolve) => setTimeout(() => resolve(''), 4000))])
}

async function subscribe(): Promise<string> {
  const { pushManager } = await navigator.serviceWorker.ready
  const known = await pushManager.getSubscription()
  if (known && storage.get('token')) return JSON.stringify(known)
  // Messages for a user who has signed out must no longer reach this phone.
  await known?.unsubscribe()
  return JSON.stringify(await pushManager.subscribe({ userVisibleOnly: true, applicationServerKey: config.pushKey }))
}

/** Removes the app's notifications, and the number on its icon. */
export async function removePush(): Promise<void> {
  // Browsers that store nothing reject this, and browsers inside other apps have no notifications.
  const registration = await navigator.serviceWorker?.getRegistration().catch(() => undefined)
  const notices = (await registration?.getNotifications?.()) ?? []
  notices.forEach((notice) => notice.close())
  await navigator.clearAppBadge?.().catch(() => {})
}

/** Opens the page of a tapped notification above the current one. If the app is still starting, this waits until it has started. */
export function listenForPush(started: Promise<void>): void {
  navigator.serviceWorker?.addEventListener('message', async ({ data }) => {
    await started
    const page = storage.get('token') && pageOf(data as PushMessage)
    if (page) void navigateTo(page.route, { ...page.query, returnsToPrevious: 1 } as Query)
  })
}
