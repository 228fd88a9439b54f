/** Stores texts on the phone. Nothing here throws: `set` returns `false` if the storage is full or blocked. */
function texts(area: () => Storage) {
  /** Texts that couldn't be stored. They are kept in memory until the app closes. */
  const unsaved = new Map<string, string>()
  return {
    get(key: string): string {
      try {
        return unsaved.get(key) ?? area().getItem(key) ?? ''
      } catch {
        return ''
      }
    },
    set(key: string, value: string): boolean {
      try {
        area().setItem(key, value)
        unsaved.delete(key)
        return true
      } catch {
        unsaved.set(key, value)
        return false
      }
    },
    remove(key: string): void {
      unsaved.delete(key)
      try {
        area().removeItem(key)
      } catch {
        // nothing was stored then
      }
    },
    keys(prefix: string): string[] {
      try {
        return Object.keys(area()).filter((key) => key.startsWith(prefix))
      } catch {
        return []
      }
    },
  }
}

export const storage = texts(() => localStorage)
/** Like `storage`, but deleted when the app's window is closed. It survives a reload. */
export const windowStorage = texts(() => sessionStorage)

/** A stored record, or nothing when there is none or its text can't be read. */
export function readRecord<T>(key: string, from = storage): T | undefined {
  const text = from.get(key)
  // Parsing an empty text would throw, which delays the first start on a slow phone by 30 ms.
  if (!text) return
  try {
    return JSON.parse(text) as T
  } catch {
    return undefined
  }
}
