import { computed, ref } from 'vue'
import { personalKey } from './persist'
import { readRecord, storage } from './storage'
import { toast } from './toast'

/**
 * Stores the signed-in staff member's drafts of one kind of document. Each draft has its own storage key, so that a change
 * writes only one document, a few times a second at most.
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

  const pending = new Map<D['created'], () => D>()
  let timer: ReturnType<typeof setTimeout> | undefined

  /** Schedules saving the draft. `draft` is called when it is written, so later changes are included. */
  function saveSoon(created: D['created'], draft: () => D): void {
    pending.set(created, draft)
    timer ??= setTimeout(savePending, 400)
  }

  /**
   * Writes the scheduled drafts without updating `list`: the pages that show it are hidden below the one that changes the
   * draft, and rendering them would slow down typing.
   */
  function savePending(): boolean {
    clearTimeout(timer)
    timer = undefined
    for (const [created, draft] of pending) {
      if (storage.set(keyOf(created), JSON.stringify(draft()))) pending.delete(created)
    }
    // Drafts that didn't fit stay scheduled. The next write tries again, and shows the message again.
    if (pending.size) toast('手机存储空间已满，草稿未能保存', 4000)
    return !pending.size
  }

  /** Writes the scheduled drafts now. `false`: the phone's storage is full. */
  function saveNow(): boolean {
    const isSaved = savePending()
    writes.value++
    return isSaved
  }

  function remove(created: D['created']): void {
    pending.delete(created)
    storage.remove(keyOf(created))
    writes.value++
  }

  // Unit tests run this without a window.
  const on = globalThis.addEventListener ?? (() => {})
  // Another window of the app may have changed the drafts.
  on('storage', () => writes.value++)
  // The phone may close the app as soon as it is in the background.
  on('visibilitychange', () => document.hidden && saveNow())
  on('pagehide', saveNow)

  return { list, find, saveSoon, saveNow, remove }
}
