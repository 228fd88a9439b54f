/** Runs what can wait once the phone has nothing else to do. Safari doesn't tell, so there it runs at once. */
export const whenIdle: (run: () => void) => void = globalThis.requestIdleCallback ?? setTimeout
