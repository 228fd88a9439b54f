import { matchPrecache, precacheAndRoute, type PrecacheEntry } from 'workbox-precaching'
import { pageOf, type PushMessage } from '../message'

/** Runs beside the app in the browser: keeps it for starts without a network and shows push messages. */
declare const self: ServiceWorkerGlobalScope & { __WB_MANIFEST: (PrecacheEntry | string)[] }

self.addEventListener('fetch', (event) => {
  const { pathname } = new URL(event.request.url)
  if (event.request.mode !== 'navigate' || (pathname !== '/' && pathname !== '/index.html')) return
  event.stopImmediatePropagation()
  event.respondWith(start())
})

/** A reload takes a new version that has arrived, unless another window still runs the old one. */
async function start(): Promise<Response> {
  const { waiting } = self.registration
  if (waiting && (await self.clients.matchAll()).length < 2) {
    waiting.postMessage('takeOver')
    return new Response('<script>location.reload()</script>', { headers: { 'Content-Type': 'text/html' } })
  }
  return (await matchPrecache('/index.html')) ?? fetch('/index.html')
}

precacheAndRoute(self.__WB_MANIFEST)

self.addEventListener('message', ({ data }) => data === 'takeOver' && self.skipWaiting())
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()))

self.addEventListener('push', (event) => event.waitUntil(show(event.data?.json() as PushMessage)))
self.addEventListener('notificationclick', (event) => {
  event.notification.close()
  event.waitUntil(open(event.notification.data as PushMessage))
})

async function show(message: PushMessage): Promise<void> {
  await self.registration.showNotification(message.title ?? 'Varnelo订货', { body: message.body ?? '您有一条新消息', icon: '/icon-192.png', data: message })
  await navigator.setAppBadge?.((await self.registration.getNotifications()).length)
}

/** The running app opens the page by itself; else the app starts with it. */
async function open(message: PushMessage): Promise<void> {
  const [window] = await self.clients.matchAll({ type: 'window', includeUncontrolled: true })
  if (window) {
    window.postMessage(message)
    await window.focus()
    return
  }
  const page = pageOf(message)
  const query = new URLSearchParams(Object.entries(page?.query ?? {}).map(([key, value]) => [key, String(value)]))
  await self.clients.openWindow(page ? `/#/${page.route}?${query}` : '/')
}
