import { watch } from 'vue'
import { pick } from '@/common/pick'
import { choose } from '@/kit/dialog'
import type { usePage } from '@/kit/pages'
import { personalKey } from '@/kit/persist'
import { readRecord, storage } from '@/kit/storage'
import { applyChanges, changedFields } from './change'

interface StoredDraft<T> {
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
export function useFormDraft<T extends object>(owner: ReturnType<typeof usePage>) {
  const { key: page, route, query } = owner
  // The key contains only ids, document numbers and types from the page's query: periods and balances may differ the next time.
  const currentKey = () =>
    personalKey(
      `form-${route}-${Object.entries(query)
        .filter(([name, value]) => /(id|sn|type)$/i.test(name) && value !== undefined && typeof value !== 'object')
        .join('-')}`,
    )
  let key = currentKey()
  const withoutSecrets = (name: string, field: unknown) => (/password/i.test(name) ? undefined : field)
  let pending: (() => StoredDraft<T>) | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  /** The user has decided whether to continue with an earlier draft, or there was none. */
  let hasDecided = false
  let isClosed = false

  /** Whether this page is closed and the stored draft isn't its own: a late reply must not change the draft of another page. */
  const isOfOtherPage = () => isClosed && readRecord<StoredDraft<T>>(key)?.page !== page

  function saveNow(): void {
    clearTimeout(timer)
    timer = undefined
    if (pending && !isOfOtherPage()) storage.set(key, JSON.stringify(pending(), withoutSecrets))
    pending = undefined
  }
  addEventListener('pagehide', saveNow)

  // When a new record gets its id, the page's query changes, and the draft moves to the new key.
  watch(
    currentKey,
    (now) => {
      saveNow()
      const stored = storage.get(key)
      storage.remove(key)
      key = now
      if (stored) storage.set(key, stored)
    },
    { flush: 'sync' },
  )

  const draft = {
    isSent: false,
    saveSoon(base: string, value: T, isNew?: boolean): void {
      pending = () => ({ page, ...(isNew ? { value, base } : onlyChanges(value, base)), isSent: draft.isSent, since: Date.now() })
      timer ??= setTimeout(saveNow, 300)
    },
    saveNow,
    remove(): void {
      clearTimeout(timer)
      timer = pending = undefined
      draft.isSent = false
      if (!isOfOtherPage()) storage.remove(key)
    },
    /** Call it when the page is closed. If that happens beneath another page, the user wasn't asked, so the input is kept. */
    close(): void {
      removeEventListener('pagehide', saveNow)
      if (draft.isSent || !hasDecided || !owner.isTop) saveNow()
      else draft.remove()
      isClosed = true
    },
    /**
     * Returns the record with the kept input applied. After a reload of the app this happens at once. Otherwise the user is asked
     * first, and only "不保留" discards the input: Back doesn't.
     */
    async applyTo(record: T, isNew?: boolean): Promise<{ value: T; opened: T }> {
      const stored = readRecord<StoredDraft<T>>(key)
      const question = { message: '继续编辑上次未保存的内容？', confirmText: '继续编辑', cancelText: '不保留' }
      const isWanted = stored && (stored.page === page || (await choose(question)) !== false)
      hasDecided = true
      if (!isWanted) {
        draft.remove()
        return { value: record, opened: record }
      }
      draft.isSent = stored.isSent
      return isNew
        ? { value: { ...record, ...stored.value }, opened: record }
        : applyChanges(record, stored.value, JSON.parse(stored.base) as T)
    },
  }
  return draft
}

function onlyChanges<T extends object>(record: T, base: string) {
  const opened = JSON.parse(base) as T
  const value = changedFields(record, opened)
  return { value, base: JSON.stringify(pick(Object.keys(value) as (keyof T)[], opened)) }
}
