/** Runs something that isn't urgent when the phone is idle. Safari has no `requestIdleCallback`, so there it runs at once. */
export const whenIdle: (run: () => void) => void = globalThis.requestIdleCallback ?? setTimeout
