import { watch } from 'vue'
import { pick } from '@/common/pick'
import { choose } from '@/kit/dialog'
import type { usePage } from '@/kit/pages'
import { personalKey } from '@/kit/persist'
import { readRecord, storage } from '@/kit/storage'
import { laidOver, typedIn } from './change'

interface Kept<T> {
  page: number
  /** A new record as a whole. Of a stored one only the changed fields, to keep little data on a phone that may get lost. */
  value: Partial<T>
  /** The old values of these fields, from before the user changed them, as JSON. */
  base: string
  /** Sent, but no reply has come: the server may have saved it. */
  isSent: boolean
  since: number
}

/** Keeps the unsaved input of a form on the phone, in case the phone closes the app. Passwords are left out. */
export function keptCopy<T extends object>({ key: page, route, query }: ReturnType<typeof usePage>) {
  // The key contains only ids, numbers and types from the page's query: periods and balances may differ the next time.
  const named = () =>
    personalKey(
      `form-${route}-${Object.entries(query)
        .filter(([name, value]) => /(id|sn|type)$/i.test(name) && value !== undefined && typeof value !== 'object')
        .join('-')}`,
    )
  let key = named()
  const withoutSecrets = (name: string, field: unknown) => (/password/i.test(name) ? undefined : field)
  let due: (() => Kept<T>) | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  /** The user has decided whether to continue with an earlier copy, or there was none. */
  let isLaid = false
  let isOver = false

  /** Whether this page is closed and the stored copy isn't its own: a late reply must not change the copy of another page. */
  const isForeign = () => isOver && readRecord<Kept<T>>(key)?.page !== page

  function write(): void {
    clearTimeout(timer)
    timer = undefined
    if (due && !isForeign()) storage.set(key, JSON.stringify(due(), withoutSecrets))
    due = undefined
  }
  addEventListener('pagehide', write)

  // When a new record gets its id, the page's query changes, and the copy moves to the new key.
  watch(
    named,
    (now) => {
      write()
      const kept = storage.get(key)
      storage.remove(key)
      key = now
      if (kept) storage.set(key, kept)
    },
    { flush: 'sync' },
  )

  const copy = {
    isSent: false,
    keep(base: string, value: T, isNew?: boolean): void {
      due = () => ({ page, ...(isNew ? { value, base } : justTyped(value, base)), isSent: copy.isSent, since: Date.now() })
      timer ??= setTimeout(write, 300)
    },
    write,
    drop(): void {
      clearTimeout(timer)
      timer = due = undefined
      copy.isSent = false
      if (!isForeign()) storage.remove(key)
    },
    end(): void {
      removeEventListener('pagehide', write)
      if (copy.isSent || !isLaid) write()
      else copy.drop()
      isOver = true
    },
    /** Returns the record with the kept input applied: at once after a reload of the app, otherwise only if the user agrees. */
    async over(record: T, isNew?: boolean): Promise<{ value: T; opened: T }> {
      const kept = readRecord<Kept<T>>(key)
      const question = { message: '继续编辑上次未保存的内容？', confirmText: '继续编辑', cancelText: '不保留' }
      const isWanted = kept && (kept.page === page || (await choose(question)) !== false)
      isLaid = true
      if (!isWanted) {
        copy.drop()
        return { value: record, opened: record }
      }
      copy.isSent = kept.isSent
      return isNew ? { value: { ...record, ...kept.value }, opened: record } : laidOver(record, kept.value, JSON.parse(kept.base) as T)
    },
  }
  return copy
}

function justTyped<T extends object>(record: T, base: string) {
  const opened = JSON.parse(base) as T
  const value = typedIn(record, opened)
  return { value, base: JSON.stringify(pick(Object.keys(value) as (keyof T)[], opened)) }
}
