/** The phone's operating system. Everything but iPhones and iPads counts as Android, even a computer. */
export const platform: 'android' | 'ios' = /iPhone|iPad|iPod/.test(globalThis.navigator?.userAgent ?? '') ? 'ios' : 'android'
