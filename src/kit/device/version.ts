/** Keeps the app on the phone, for starts without a network. */
export async function keepOffline(): Promise<void> {
  if (import.meta.env.PROD) await navigator.serviceWorker?.register('/worker.js').catch(() => {})
}

/** Takes the newest version: a browser fetches it in the background and starts the app anew. False when there is none to fetch yet. */
export async function installVersion(): Promise<boolean> {
  const registration = await navigator.serviceWorker?.getRegistration()
  await registration?.update().catch(() => {})
  const next = registration?.installing ?? registration?.waiting
  if (registration && !next) return false
  if (next) {
    await new Promise<void>((resolve) => {
      next.addEventListener('statechange', () => (next.state === 'activated' || next.state === 'redundant') && resolve())
    })
  }
  location.reload()
  return true
}
