/** True if the browser has downloaded a newer version in the background since the start. A reload shows it. */
let isFetched = false

/** Keeps the app on the phone, for starts without a network. */
export async function keepOffline(): Promise<void> {
  // Without a controller, this is the first installation, which is no update.
  if (navigator.serviceWorker?.controller) navigator.serviceWorker.addEventListener('controllerchange', () => (isFetched = true))
  if (import.meta.env.PROD) await navigator.serviceWorker?.register('/worker.js').catch(() => {})
}

/** Installs the newest version and reloads the app. `false`: there is no newer version yet. */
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
