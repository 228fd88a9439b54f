import type { PiniaPluginContext } from 'pinia'
import { watch } from 'vue'
import { readRecord, storage } from './storage'
import { toast } from './toast'

/**
 * What of a store survives a restart. `app` is the phone's, whoever is signed in; `staff` belongs to one staff
 * member of one shop and shows only to him.
 */
export interface Keep {
  app?: string[]
  staff?: string[]
}

declare module 'pinia' {
  export interface DefineStoreOptionsBase<S, Store> {
    keep?: Keep
  }
}

type Kept = Record<string, Record<string, unknown>>
type Store = PiniaPluginContext['store']

const APP = 'adminMobile'
let staffKey = ''
const personal: { store: Store; fields: string[] }[] = []

/** Changes of this turn, per storage key: one write carries them all. */
const changes = new Map<string, Kept>()

export function persist({ store, options }: PiniaPluginContext): void {
  const { app = [], staff = [] } = options.keep ?? {}
  lay(store, app, APP)
  follow(store, app, () => APP)
  if (!staff.length) return
  personal.push({ store, fields: staff })
  if (staffKey) lay(store, staff, staffKey)
  follow(store, staff, () => staffKey)
}

/** Names the staff member whose records count from here on. */
export function keepFor(shopId: number, manageId: number): void {
  const key = `${APP}:${shopId}:${manageId}`
  if (key === staffKey) return
  staffKey = key
  for (const { store, fields } of personal) lay(store, fields, key)
}

/** A key of the plain storage that belongs to the signed-in staff member. */
export function personalKey(key: string): string {
  return `${staffKey || APP}:${key}`
}

const MONTH = 30 * 24 * 3_600_000

/** What was left half done says `since` when. After a month nobody comes back for it. */
export function forgetLeft(): void {
  for (const key of storage.keys(APP)) {
    const since = readRecord<{ since?: number }>(key)?.since
    if (since && since < Date.now() - MONTH) storage.remove(key)
  }
}

function lay(store: Store, fields: string[], key: string): void {
  const kept = readRecord<Kept>(key)?.[store.$id]
  if (!kept || typeof kept !== 'object') return
  for (const field of fields) {
    const value = kept[field]
    if (value === undefined) continue
    const initial = store[field]
    store[field] = isRecord(initial) && isRecord(value) ? { ...initial, ...value } : value
  }
}

const isRecord = (value: unknown): value is object => typeof value === 'object' && value !== null && !Array.isArray(value)

function follow(store: Store, fields: string[], key: () => string): void {
  for (const field of fields) {
    watch(
      () => store[field],
      (value) => {
        if (!key()) return
        if (!changes.size) queueMicrotask(write)
        const kept = changes.get(key()) ?? {}
        kept[store.$id] = { ...kept[store.$id], [field]: value }
        changes.set(key(), kept)
      },
      { deep: true },
    )
  }
}

function write(): void {
  for (const [key, changed] of changes) {
    // Another window of the app may have written since.
    const kept = readRecord<Kept>(key) ?? {}
    for (const [id, fields] of Object.entries(changed)) kept[id] = { ...kept[id], ...fields }
    if (!storage.set(key, JSON.stringify(kept))) toast('手机存储空间已满，未能保存本次修改', 4000)
  }
  changes.clear()
}
