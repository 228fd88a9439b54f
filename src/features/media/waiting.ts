import { reactive } from 'vue'
import { upload } from '@/kit/request'
import { waitingName } from '@/ui/uploads'

/**
 * A photo or video being uploaded. Until the upload is done, the record's list of files holds a temporary name instead of the
 * address. Photos are also stored on the phone under this name, because the app may restart and restore a draft that contains it.
 */
interface Waiting {
  file?: Blob
  title: string
  /** object URL for the preview, set once a photo has been shrunk */
  url?: string
  /** upload progress, from 0 to 1 */
  share: number
  failed: boolean
  /** replaces the temporary name in the list; '' removes the file from the list */
  address?: string
}

const files = reactive(new Map<string, Waiting>())
export const findWaiting = (name: string) => files.get(name)

/** Registers a chosen file and returns its temporary name. */
export function nameFor({ name: title }: File, isVideo?: boolean): string {
  // `crypto.randomUUID` exists only over https, but every object URL ends with a random UUID.
  const url = URL.createObjectURL(new Blob())
  URL.revokeObjectURL(url)
  const name = waitingName(url.slice(-36), isVideo)
  files.set(name, { title, share: 0, failed: false })
  return name
}

export function send(name: string, file: Blob, path: string): Promise<void> {
  const own = files.get(name)!
  Object.assign(own, { file, url: URL.createObjectURL(file) })
  // Videos aren't stored on the phone, because they may be too large for it.
  if (file.type.startsWith('image/')) void keep(name, { file, title: own.title })
  return transfer(name, path)
}

/**
 * The last upload of each server path. Uploads to the same path run one after the other, because parallel ones could time out on
 * a slow network. Videos have a path of their own, so photos don't wait for them.
 */
const lines: Record<string, Promise<void> | undefined> = {}

export function transfer(name: string, path: string): Promise<void> {
  const own = files.get(name)!
  own.failed = false
  return (lines[path] = Promise.resolve(lines[path]).then(() => bring(name, own, path)))
}

async function bring(name: string, own: Waiting, path: string): Promise<void> {
  try {
    const { data } = await upload<string>(path, own.file!, own.title, { progress: (share) => (own.share = share) })
    // The address is stored under the name, because a draft saved earlier may still contain the name.
    void keep(name, { address: data })
    settle(own, data)
  } catch {
    own.failed = true
  }
}

/**
 * Handles a temporary name from before the app's restart: continues the upload, or uses the address if the upload was done. If the
 * phone has neither, the file is removed from its list.
 */
export async function resume(name: string, path: string): Promise<void> {
  files.set(name, { title: '', share: 0, failed: false })
  const own = files.get(name)!
  const kept = await use((store) => store.get(name) as IDBRequest<Kept | undefined>)
  if (!kept?.file) return settle(own, kept?.address)
  Object.assign(own, { file: kept.file, title: kept.title, url: URL.createObjectURL(kept.file) })
  await transfer(name, path)
}

/** Removes a file from its list and from the phone. */
export function giveUp(name: string): void {
  settle(files.get(name)!)
  void use((store) => store.delete(name))
}

function settle(own: Waiting, address = ''): void {
  if (own.url) URL.revokeObjectURL(own.url)
  Object.assign(own, { address, file: undefined, url: undefined })
}

// ——— storage on the phone ———

interface Kept {
  file?: Blob
  title?: string
  address?: string
  since: number
}

const keep = (name: string, kept: Omit<Kept, 'since'>) => use((store) => store.put({ ...kept, since: Date.now() }, name))

const MONTH = 30 * 24 * 3_600_000

/** Deletes files that are older than a month: nobody will continue with them. */
export async function forgetOld(): Promise<void> {
  const old = await use((store) => store.index('since').getAllKeys(IDBKeyRange.upperBound(Date.now() - MONTH)))
  for (const name of old ?? []) await use((store) => store.delete(name))
}

/** Runs a request on the phone's IndexedDB. If it is missing or full, this returns `undefined`, and the app works without it. */
async function use<T>(act: (store: IDBObjectStore) => IDBRequest<T>): Promise<T | undefined> {
  try {
    const opening = indexedDB.open('uploads', 1)
    opening.onupgradeneeded = () => opening.result.createObjectStore('waiting').createIndex('since', 'since')
    const database = await answerOf(opening)
    const answer = answerOf(act(database.transaction('waiting', 'readwrite').objectStore('waiting')))
    database.close()
    return await answer
  } catch {
    return undefined
  }
}

const answerOf = <T>(request: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
