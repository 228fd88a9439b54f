import { pageOf, type PushMessage } from '../message'

/** The service worker: stores the app on the phone for starts without a network, and shows push messages. */
declare const self: ServiceWorkerGlobalScope
/** Set by the build: the URLs of this version's files. If a file's name doesn't change with its content, its URL has a hash. */
declare const FILES: string[]

/** Path → URL under which the file is cached. */
const files = new Map(FILES.map((url) => [url.split('?')[0], url]))
const openCache = () => caches.open('app')
/** Cache key for the list of the cached version's files. */
const LIST = '/files'

self.addEventListener('install', (event) => {
  // If the browser supports it, requests to the supplier's server bypass this worker, so that they needn't wait for it to start.
  const { addRoutes } = event as { addRoutes?: (routes: object[]) => Promise<void> }
  event.waitUntil(
    Promise.all([addRoutes?.call(event, [{ condition: { urlPattern: '/v3/*' }, source: 'network' }]), fetchFiles()]).then(() =>
      self.skipWaiting(),
    ),
  )
})
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()))

/** Stores this version's files. The previous version's stay, because open windows still load pages from it. Older files are deleted. */
async function fetchFiles(): Promise<void> {
  const cache = await openCache()
  const before = ((await (await cache.match(LIST))?.json()) ?? []) as string[]
  const wanted = new Set([LIST, ...before, ...files.values()])
  const missing = new Set(files.values())
  for (const request of await cache.keys()) {
    const address = request.url.slice(self.location.origin.length)
    missing.delete(address)
    if (!wanted.has(address)) await cache.delete(request)
  }

  // Four downloads at a time leave bandwidth for the user's own requests. A failed one is repeated once, because a failure ends the
  // installation until the next start.
  const rest = [...missing]
  const fetchNext = async () => {
    for (let address = rest.pop(); address; address = rest.pop()) await cache.add(address).catch(() => cache.add(address!))
  }
  await Promise.all([fetchNext(), fetchNext(), fetchNext(), fetchNext()])
  await cache.put(LIST, Response.json([...files.values()]))
}

self.addEventListener('fetch', (event) => {
  const { origin, pathname } = new URL(event.request.url)
  const path = pathname === '/' ? '/index.html' : pathname
  if (origin === self.location.origin && (files.has(path) || path.startsWith('/assets/'))) event.respondWith(keptFile(path, event.request))
})

async function keptFile(path: string, request: Request): Promise<Response> {
  const kept = await (await openCache()).match(files.get(path) ?? path, { ignoreVary: true })
  // Some web servers redirect `/index.html` to `/`. Browsers refuse to open a page from a redirected response, so it is copied.
  return kept?.redirected ? new Response(kept.body, kept) : (kept ?? fetch(request))
}

self.addEventListener('push', (event) => event.waitUntil(show((event.data?.json() ?? {}) as PushMessage)))
self.addEventListener('notificationclick', (event) => {
  event.notification.close()
  event.waitUntil(Promise.all([count(), open(event.notification.data as PushMessage)]))
})
self.addEventListener('notificationclose', (event) => event.waitUntil(count()))

async function show(message: PushMessage): Promise<void> {
  await self.registration.showNotification(message.title ?? 'Varnelo订货', {
    body: message.body ?? '您有一条新消息',
    icon: '/icon-192.png',
    data: message,
  })
  await count()
}

/** Shows the number of remaining notifications on the app's icon. */
async function count(): Promise<void> {
  await navigator.setAppBadge?.((await self.registration.getNotifications()).length)
}

/** Opens the page of a tapped notification in the running app, or starts the app with it. */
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
