import { pageOf, type PushMessage } from '../message'

/** Runs beside the app in the browser: keeps it for starts without a network and shows push messages. */
declare const self: ServiceWorkerGlobalScope & { __WB_MANIFEST: { url: string; revision: string | null }[] }

/** Path → address under which the file is kept. A file whose name doesn't change with its content carries a revision. */
const files = new Map(self.__WB_MANIFEST.map(({ url, revision }) => [`/${url}`, `/${url}${revision ? `?${revision}` : ''}`]))
const openCache = () => caches.open('app')
/** Where the kept version's own list lies among its files. */
const LIST = '/files'

self.addEventListener('install', (event) => {
  // Requests to the supplier needn't wait for this worker to start, where the browser can tell them apart.
  const { addRoutes } = event as { addRoutes?: (routes: object[]) => Promise<void> }
  event.waitUntil(
    Promise.all([addRoutes?.call(event, [{ condition: { urlPattern: '/v3/*' }, source: 'network' }]), fetchFiles()]).then(() =>
      self.skipWaiting(),
    ),
  )
})
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()))

/** The version before stays too: an open window still loads its pages from there. What is older goes. */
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

  // A few at a time leave room for what the user does meanwhile. One that gets lost on the road would end it until the next start.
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
  // Some web servers send `/index.html` on to `/`: no browser begins a page with an answer that came that way.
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

/** The icon's number is that of the notices that are left. */
async function count(): Promise<void> {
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
