import type { PiniaPluginContext } from 'pinia'
import { watch } from 'vue'
import { readRecord, storage } from './storage'
import { toast } from './toast'

/**
 * Fields of a store that are saved on the phone. `app`: shared by everybody who signs in on it; `staff`: only for one staff
 * member of one shop.
 */
export interface PersistedFields {
  app?: string[]
  staff?: string[]
}

declare module 'pinia' {
  export interface DefineStoreOptionsBase<S, Store> {
    persist?: PersistedFields
  }
}

type SavedFields = Record<string, Record<string, unknown>>
type Store = PiniaPluginContext['store']

const APP = 'adminMobile'
let staffKey = ''
const staffStores: { store: Store; fields: string[] }[] = []

/** Changes that haven't been written yet, by storage key. Those made at the same time are written together. */
const changes = new Map<string, SavedFields>()

export function persist({ store, options }: PiniaPluginContext): void {
  const { app = [], staff = [] } = options.persist ?? {}
  restore(store, app, APP)
  saveOnChange(store, app, () => APP)
  if (!staff.length) return
  staffStores.push({ store, fields: staff })
  if (staffKey) restore(store, staff, staffKey)
  saveOnChange(store, staff, () => staffKey)
}

/** Sets the staff member whose saved fields are used from now on. */
export function restoreStaffFields(shopId: number, manageId: number): void {
  const key = `${APP}:${shopId}:${manageId}`
  if (key === staffKey) return
  staffKey = key
  for (const { store, fields } of staffStores) restore(store, fields, key)
}

/** Returns a key for `storage` that belongs to the signed-in staff member. */
export function personalKey(key: string): string {
  return `${staffKey || APP}:${key}`
}

const MONTH = 30 * 24 * 3_600_000

/** Deletes unsaved input that is older than a month, by its date in `since`. Drafts of new documents have no such date and are kept. */
export function deleteOldDrafts(): void {
  for (const key of storage.keys(APP)) {
    const since = readRecord<{ since?: number }>(key)?.since
    if (since && since < Date.now() - MONTH) storage.remove(key)
  }
}

function restore(store: Store, fields: string[], key: string): void {
  const saved = readRecord<SavedFields>(key)?.[store.$id]
  if (!saved || typeof saved !== 'object') return
  for (const field of fields) {
    const value = saved[field]
    if (value === undefined) continue
    const initial = store[field]
    store[field] = isRecord(initial) && isRecord(value) ? { ...initial, ...value } : value
  }
}

const isRecord = (value: unknown): value is object => typeof value === 'object' && value !== null && !Array.isArray(value)

function saveOnChange(store: Store, fields: string[], key: () => string): void {
  for (const field of fields) {
    watch(
      () => store[field],
      (value) => {
        if (!key()) return
        if (!changes.size) queueMicrotask(saveChanges)
        const saved = changes.get(key()) ?? {}
        saved[store.$id] = { ...saved[store.$id], [field]: value }
        changes.set(key(), saved)
      },
      { deep: true },
    )
  }
}

function saveChanges(): void {
  for (const [key, changed] of changes) {
    // Another window of the app may have written since.
    const saved = readRecord<SavedFields>(key) ?? {}
    for (const [id, fields] of Object.entries(changed)) saved[id] = { ...saved[id], ...fields }
    if (!storage.set(key, JSON.stringify(saved))) toast('手机存储空间已满，未能保存本次修改', 4000)
  }
  changes.clear()
}
