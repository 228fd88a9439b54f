/** The phone's operating system. Everything but Apple's devices counts as Android. */
export const platform: 'android' | 'ios' = /iPhone|iPad|iPod/.test(globalThis.navigator?.userAgent ?? '') ? 'ios' : 'android'
