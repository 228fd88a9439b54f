import { reactive } from 'vue'
import { upload } from '@/kit/request'
import { waitingName } from '@/ui/uploads'

/**
 * Photos and videos on their way to the server. Each stands in its list under a name of its own, until an address takes
 * that place. Photos lie on the phone under that name too: what holds the list may come back after the app has ended.
 */
interface Waiting {
  file?: Blob
  title: string
  /** shows it, once it has been made smaller */
  url?: string
  /** how much of it is on the server, from 0 to 1 */
  share: number
  failed: boolean
  /** what takes the place of its name: nothing once it is gone */
  address?: string
}

const files = reactive(new Map<string, Waiting>())
export const findWaiting = (name: string) => files.get(name)

/** The name under which a chosen file waits. */
export function nameFor({ name: title }: File, isVideo?: boolean): string {
  // Browsers make random UUIDs only over https, but name each object URL by one.
  const url = URL.createObjectURL(new Blob())
  URL.revokeObjectURL(url)
  const name = waitingName(url.slice(-36), isVideo)
  files.set(name, { title, share: 0, failed: false })
  return name
}

export function send(name: string, file: Blob, path: string): Promise<void> {
  const own = files.get(name)!
  Object.assign(own, { file, url: URL.createObjectURL(file) })
  // A video takes more room than a phone may have.
  if (file.type.startsWith('image/')) void keep(name, { file, title: own.title })
  return transfer(name, path)
}

/** Photos go one after the other: side by side on a slow line, several would be given up. None waits for a video. */
const lines: Record<string, Promise<void> | undefined> = {}

export function transfer(name: string, path: string): Promise<void> {
  const own = files.get(name)!
  own.failed = false
  return (lines[path] = Promise.resolve(lines[path]).then(() => bring(name, own, path)))
}

async function bring(name: string, own: Waiting, path: string): Promise<void> {
  try {
    const { data } = await upload<string>(path, own.file!, own.title, { progress: (share) => (own.share = share) })
    // The address stays: a list that was written down before may still hold the name.
    void keep(name, { address: data })
    settle(own, data)
  } catch {
    own.failed = true
  }
}

/** Goes on with a file that a list has held since before the app's start. */
export async function resume(name: string, path: string): Promise<void> {
  files.set(name, { title: '', share: 0, failed: false })
  const own = files.get(name)!
  const kept = await use((store) => store.get(name) as IDBRequest<Kept | undefined>)
  if (!kept?.file) return settle(own, kept?.address)
  Object.assign(own, { file: kept.file, title: kept.title, url: URL.createObjectURL(kept.file) })
  await transfer(name, path)
}

/** Takes a file out of its list and from the phone. */
export function giveUp(name: string): void {
  settle(files.get(name)!)
  void use((store) => store.delete(name))
}

function settle(own: Waiting, address = ''): void {
  if (own.url) URL.revokeObjectURL(own.url)
  Object.assign(own, { address, file: undefined, url: undefined })
}

// ——— on the phone ———

interface Kept {
  file?: Blob
  title?: string
  address?: string
  since: number
}

const keep = (name: string, kept: Omit<Kept, 'since'>) => use((store) => store.put({ ...kept, since: Date.now() }, name))

const MONTH = 30 * 24 * 3_600_000

/** Nobody comes back for what is older than a month. */
export async function forgetOld(): Promise<void> {
  const old = await use((store) => store.index('since').getAllKeys(IDBKeyRange.upperBound(Date.now() - MONTH)))
  for (const name of old ?? []) await use((store) => store.delete(name))
}

/** A phone without such a store, or without room in it, keeps nothing. */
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
