/** Keeps the app on the phone, for starts without a network. */
export async function keepOffline(): Promise<void> {
  if (import.meta.env.PROD) await navigator.serviceWorker?.register('/worker.js').catch(() => {})
}

/** Takes the newest version. A browser fetches it in the background and starts the app anew. */
export async function installVersion(): Promise<void> {
  const registration = await navigator.serviceWorker?.getRegistration()
  await registration?.update().catch(() => {})
  const next = registration?.installing ?? registration?.waiting
  if (next) {
    await new Promise<void>((resolve) => {
      next.addEventListener('statechange', () => (next.state === 'activated' || next.state === 'redundant') && resolve())
    })
  }
  location.reload()
}
