import { config } from '../config'
import { navigateTo, type Query } from '../pages'
import { storage } from '../storage'
import { pageOf, type PushMessage } from './message'

/** The address at which the server reaches this phone, or '' where there is none. Never keeps a sign-in waiting for long. */
export function getClientId(): Promise<string> {
  if (!config.pushKey || !('PushManager' in globalThis)) return Promise.resolve('')
  return Promise.race([subscribe().catch(() => ''), new Promise<string>((resolve) => setTimeout(() => resolve(''), 4000))])
}

async function subscribe(): Promise<string> {
  const { pushManager } = await navigator.serviceWorker.ready
  const known = await pushManager.getSubscription()
  if (known && storage.get('token')) return JSON.stringify(known)
  // Messages to whoever has signed out must no longer reach this phone.
  await known?.unsubscribe()
  return JSON.stringify(await pushManager.subscribe({ userVisibleOnly: true, applicationServerKey: config.pushKey }))
}

/** Clears the notices and the number on the app's icon. */
export async function removePush(): Promise<void> {
  // A browser that keeps nothing refuses this, and one inside another app shows no notices.
  const registration = await navigator.serviceWorker?.getRegistration().catch(() => undefined)
  const notices = (await registration?.getNotifications?.()) ?? []
  notices.forEach((notice) => notice.close())
  await navigator.clearAppBadge?.().catch(() => {})
}

/** A tap on a notice opens its page, above whatever is under way; while the app is still starting, as soon as it has. */
export function listenForPush(started: Promise<void>): void {
  navigator.serviceWorker?.addEventListener('message', async ({ data }) => {
    await started
    const page = storage.get('token') && pageOf(data as PushMessage)
    if (page) void navigateTo(page.route, { ...page.query, isAbove: 1 } as Query)
  })
}
