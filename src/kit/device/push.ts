import { config } from '../config'
import { navigateTo } from '../pages'
import { storage } from '../storage'
import { pageOf, type PushMessage } from './message'

/** The address at which the server reaches this phone, or '' where there is none. Never keeps a sign-in waiting for long. */
export function getClientId(): Promise<string> {
  if (!config.pushKey || !('PushManager' in globalThis)) return Promise.resolve('')
  return Promise.race([subscribe().catch(() => ''), new Promise<string>((resolve) => setTimeout(() => resolve(''), 4000))])
}

async function subscribe(): Promise<string> {
  const { pushManager } = await navigator.serviceWorker.ready
  const subscription =
    (await pushManager.getSubscription()) ?? (await pushManager.subscribe({ userVisibleOnly: true, applicationServerKey: config.pushKey }))
  return JSON.stringify(subscription)
}

/** Clears the notices and the number on the app's icon. */
export async function removePush(): Promise<void> {
  const registration = await navigator.serviceWorker?.getRegistration()
  const notices = (await registration?.getNotifications()) ?? []
  notices.forEach((notice) => notice.close())
  await navigator.clearAppBadge?.().catch(() => {})
}

/** A tap on a notice opens its page. Who has signed out gets no more messages on this phone. */
export async function listenForPush(): Promise<void> {
  navigator.serviceWorker?.addEventListener('message', ({ data }) => {
    const page = storage.get('token') && pageOf(data as PushMessage)
    if (page) void navigateTo(page.route, page.query)
  })
  if (storage.get('token')) return
  const registration = await navigator.serviceWorker?.getRegistration()
  await (await registration?.pushManager?.getSubscription())?.unsubscribe()
}
