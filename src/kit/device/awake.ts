/** Keeps the phone from falling asleep until the work is over, where the browser can. */
export async function stayAwake(work: Promise<unknown>): Promise<void> {
  const locks: (Promise<WakeLockSentinel | undefined> | undefined)[] = []
  // The browser releases the lock whenever the app goes to the background, so a new one is needed afterwards.
  const hold = () => document.hidden || locks.push(navigator.wakeLock?.request('screen').catch(() => undefined))
  hold()
  addEventListener('visibilitychange', hold)
  try {
    await work
  } finally {
    removeEventListener('visibilitychange', hold)
    for (const lock of locks) void lock?.then((held) => held?.release())
  }
}
