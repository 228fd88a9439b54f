import { watch } from 'vue'
import { pick } from '@/common/pick'
import { choose } from '@/kit/dialog'
import type { usePage } from '@/kit/pages'
import { personalKey } from '@/kit/persist'
import { readRecord, storage } from '@/kit/storage'
import { laidOver, typedIn } from './change'

interface Kept<T> {
  page: number
  /** All of a new record; of a stored one just what was typed: the phone may get lost. */
  value: Partial<T>
  /** What the record had in its place when the typing began, as text. */
  base: string
  /** Sent without an answer so far: it may stand at the server. */
  isSent: boolean
  since: number
}

/** What was typed, for the case that the phone ends the app in the midst of it. Passwords are left out. */
export function keptCopy<T extends object>({ key: page, route, query }: ReturnType<typeof usePage>) {
  // Periods and balances in the address are others the next time.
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
  /** The user has it before him, or has done without it. */
  let isLaid = false
  let isOver = false

  /** An answer may come after the page has gone, when another one has begun a copy of its own. */
  const isForeign = () => isOver && readRecord<Kept<T>>(key)?.page !== page

  function write(): void {
    clearTimeout(timer)
    timer = undefined
    if (due && !isForeign()) storage.set(key, JSON.stringify(due(), withoutSecrets))
    due = undefined
  }
  addEventListener('pagehide', write)

  // The page's address may come to name a record that was new.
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
    /** The record with what was typed laid over it. A reload goes on with it; a page opened anew asks first. */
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
