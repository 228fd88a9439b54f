import { computed, ref } from 'vue'
import { personalKey } from './persist'
import { readRecord, storage } from './storage'
import { toast } from './toast'

/**
 * Unfinished documents of one kind, each under a storage key of its own: a change writes one document, a few times
 * a second at most. They belong to the signed-in staff member.
 */
export function useDrafts<D extends { created: number | string }>(kind: string) {
  const keyOf = (created: D['created']) => personalKey(`${kind}-draft-${created}`)
  const find = (created: D['created']) => readRecord<D>(keyOf(created))

  const writes = ref(0)
  /** Oldest first. */
  const list = computed(() => {
    void writes.value
    const drafts = storage.keys(keyOf('' as D['created'])).flatMap((key) => readRecord<D>(key) ?? [])
    return drafts.toSorted((a, b) => Number(a.created) - Number(b.created))
  })

  const due = new Map<D['created'], () => D>()
  let timer: ReturnType<typeof setTimeout> | undefined

  /** Writes the draft soon, as it is by then. */
  function keep(created: D['created'], draft: () => D): void {
    due.set(created, draft)
    timer ??= setTimeout(writeDue, 400)
  }

  /** Lists of drafts lie beneath the page that changes one: drawing them anew would only hold up its typing. */
  function writeDue(): boolean {
    clearTimeout(timer)
    timer = undefined
    for (const [created, draft] of due) {
      if (storage.set(keyOf(created), JSON.stringify(draft()))) due.delete(created)
    }
    // What found no room is still due: the next write tries again, and says so again.
    if (due.size) toast('手机存储空间已满，草稿未能保存', 4000)
    return !due.size
  }

  /** Writes what is due, at once. False when the phone has no room for it. */
  function write(): boolean {
    const isWritten = writeDue()
    writes.value++
    return isWritten
  }

  function remove(created: D['created']): void {
    due.delete(created)
    storage.remove(keyOf(created))
    writes.value++
  }

  // Rules are tested without a window.
  const on = globalThis.addEventListener ?? (() => {})
  // Another window of the app may have changed them.
  on('storage', () => writes.value++)
  // The phone may end the app as soon as it is out of sight.
  on('visibilitychange', () => document.hidden && write())
  on('pagehide', write)

  return { list, find, keep, write, remove }
}
