/** The phone's system. Whatever is no Apple phone behaves like an Android one. */
export const platform: 'android' | 'ios' = /iPhone|iPad|iPod/.test(globalThis.navigator?.userAgent ?? '') ? 'ios' : 'android'
