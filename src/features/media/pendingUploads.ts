import { reactive } from 'vue'
import { upload } from '@/kit/request'
import { waitingName } from '@/ui/uploads'

/**
 * A photo or video being uploaded. Until the upload is done, the record's list of files holds a temporary name instead of the
 * address. Photos are also stored on the phone under this name, because the app may restart and restore a draft that contains it.
 */
interface PendingUpload {
  file?: Blob
  title: string
  /** object URL for the preview, set as soon as the file is ready to be sent */
  url?: string
  /** upload progress, from 0 to 1 */
  progress: number
  failed: boolean
  /** replaces the temporary name in the list; '' removes the file from the list */
  address?: string
}

const files = reactive(new Map<string, PendingUpload>())
export const findUpload = (name: string) => files.get(name)

/** Registers a chosen file and returns its temporary name. */
export function registerFile({ name: title }: File, isVideo?: boolean): string {
  // `crypto.randomUUID` exists only over https, but every object URL ends with a random UUID.
  const url = URL.createObjectURL(new Blob())
  URL.revokeObjectURL(url)
  const name = waitingName(url.slice(-36), isVideo)
  files.set(name, { title, progress: 0, failed: false })
  return name
}

export function send(name: string, file: Blob, path: string): Promise<void> {
  const pending = files.get(name)!
  Object.assign(pending, { file, url: URL.createObjectURL(file) })
  // Videos aren't stored on the phone, because they may be too large for it.
  if (file.type.startsWith('image/')) void saveOnPhone(name, { file, title: pending.title })
  return transfer(name, path)
}

/**
 * The last upload of each server path. Uploads to the same path run one after the other, because parallel ones could time out on
 * a slow network. Videos have a path of their own, so photos don't wait for them.
 */
const lastUploads: Record<string, Promise<void> | undefined> = {}

export function transfer(name: string, path: string): Promise<void> {
  const pending = files.get(name)!
  pending.failed = false
  return (lastUploads[path] = Promise.resolve(lastUploads[path]).then(() => uploadFile(name, pending, path)))
}

async function uploadFile(name: string, pending: PendingUpload, path: string): Promise<void> {
  try {
    const { data } = await upload<string>(path, pending.file!, pending.title, { progress: (share) => (pending.progress = share) })
    // The address is stored under the name, because a draft saved earlier may still contain the name.
    void saveOnPhone(name, { address: data })
    finish(pending, data)
  } catch {
    pending.failed = true
  }
}

/**
 * Handles a temporary name from before the app's restart: continues the upload, or uses the address if the upload was done. If the
 * phone has neither, the file is removed from its list.
 */
export async function resume(name: string, path: string): Promise<void> {
  files.set(name, { title: '', progress: 0, failed: false })
  const pending = files.get(name)!
  const stored = await withStore((store) => store.get(name) as IDBRequest<StoredFile | undefined>)
  if (!stored?.file) return finish(pending, stored?.address)
  Object.assign(pending, { file: stored.file, title: stored.title, url: URL.createObjectURL(stored.file) })
  await transfer(name, path)
}

/** Removes a file from its list and from the phone. */
export function discard(name: string): void {
  finish(files.get(name)!)
  void withStore((store) => store.delete(name))
}

function finish(pending: PendingUpload, address = ''): void {
  if (pending.url) URL.revokeObjectURL(pending.url)
  Object.assign(pending, { address, file: undefined, url: undefined })
}

// ——— storage on the phone ———

interface StoredFile {
  file?: Blob
  title?: string
  address?: string
  since: number
}

const saveOnPhone = (name: string, stored: Omit<StoredFile, 'since'>) =>
  withStore((store) => store.put({ ...stored, since: Date.now() }, name))

const MONTH = 30 * 24 * 3_600_000

/** Deletes files that are older than a month: nobody will continue with them. */
export async function deleteOldFiles(): Promise<void> {
  const old = await withStore((store) => store.index('since').getAllKeys(IDBKeyRange.upperBound(Date.now() - MONTH)))
  for (const name of old ?? []) await withStore((store) => store.delete(name))
}

/** Runs a request on the phone's IndexedDB. If it is missing or full, this returns `undefined`, and the app works without it. */
async function withStore<T>(request: (store: IDBObjectStore) => IDBRequest<T>): Promise<T | undefined> {
  try {
    const opening = indexedDB.open('uploads', 1)
    opening.onupgradeneeded = () => opening.result.createObjectStore('waiting').createIndex('since', 'since')
    const database = await answerOf(opening)
    const answer = answerOf(request(database.transaction('waiting', 'readwrite').objectStore('waiting')))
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
