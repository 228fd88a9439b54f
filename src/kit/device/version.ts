/** The browser has fetched a newer version since the start, all by itself: a reload shows it. */
let isFetched = false

/** Keeps the app on the phone, for starts without a network. */
export async function keepOffline(): Promise<void> {
  // The first one ever takes the place of none.
  if (navigator.serviceWorker?.controller) navigator.serviceWorker.addEventListener('controllerchange', () => (isFetched = true))
  if (import.meta.env.PROD) await navigator.serviceWorker?.register('/worker.js').catch(() => {})
}

/** Takes the newest version: a browser fetches it in the background and starts the app anew. False when there is none yet. */
export async function installVersion(): Promise<boolean> {
  const registration = await navigator.serviceWorker?.getRegistration()
  await registration?.update().catch(() => {})
  const next = registration?.installing ?? registration?.waiting
  if (registration && !next && !isFetched) return false
  if (next) {
    await new Promise<void>((resolve) => {
      next.addEventListener('statechange', () => (next.state === 'activated' || next.state === 'redundant') && resolve())
    })
  }
  location.reload()
  return true
}
