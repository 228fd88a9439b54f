import { nextTick } from 'vue'
import { pick } from '@/common/pick'
import { confirm } from '@/kit/dialog'
import { refreshPages, topPage } from '@/kit/pages'
import type { RecordKind } from '@/kit/records'
import { stopSharingReads, unlessDone, type Reply } from '@/kit/request'
import { toast, waitFor } from '@/kit/toast'

/**
 * Waits for a write request and shows the server's message: `await change(deleteBrand(brand), 'brand')`. Pages that show such records
 * are refreshed, even after a failure, because another user may have changed the record first.
 */
export async function change(request: Promise<Pick<Reply, 'msg'>>, ...kinds: RecordKind[]): Promise<void> {
  toast((await waitFor(request.finally(() => refreshPages(...kinds)))).msg)
}

/**
 * Asks for confirmation before a picker's choice is saved at once, because a wrong tap can't be undone:
 * `if (await confirmChoice('将15个客户转给郑丽华？', '李强')) …`. `before` is the value that the choice would replace.
 */
export async function confirmChoice(question: string, before?: string): Promise<boolean> {
  // The picker page is still on top when it returns the choice, but the question belongs to the page below it.
  await nextTick()
  return confirm(before ? `${question}\n原为：${before}` : question)
}

// ——— records that another user may have changed meanwhile ———

/** Whether a record, before it is sent or printed, is still as the user saw it. If not, a message asks them to check it and tap again. */
export function checkUnchanged(shown: string, now: string, news = '内容已更新，请核对后再操作'): boolean {
  if (shown === now) return true
  toast(news, 3000)
  return false
}

/** Compares numbers as text, because a typed "12" is the same as the server's 12. */
const textOf = (value: unknown) => JSON.stringify(value, (_, field) => (typeof field === 'number' ? String(field) : field))
const isSame = (one: unknown, other: unknown) => textOf(one) === textOf(other)

/** Fields that are always saved together, so that parts of two addresses are never mixed. */
const SAVED_TOGETHER = [['province_id', 'province', 'city_id', 'city', 'district_id', 'district', 'address', 'latitude', 'longitude']]
const savedWith = (name: string) => SAVED_TOGETHER.find((fields) => fields.includes(name)) ?? [name]

/** Returns the fields of `value` that differ from `opened`. Only these are saved, to keep what other users have changed meanwhile. */
export function changedFields<T extends object>(value: Partial<T>, opened: T): Partial<T> {
  const isChanged = (name: string) => name in value && !isSame(value[name as keyof T], opened[name as keyof T])
  return Object.fromEntries(Object.entries(value).filter(([name]) => savedWith(name).some(isChanged))) as Partial<T>
}

/**
 * Applies the user's changes to `now`, the record's current state. In the returned `opened` the changed fields keep their old values,
 * so that saving still detects if another user has changed the same fields.
 */
export function applyChanges<T extends object>(now: T, value: Partial<T>, opened: T): { value: T; opened: T } {
  const changes = changedFields(changedFields(value, opened), now)
  return { value: { ...now, ...changes }, opened: { ...now, ...pick(Object.keys(changes) as (keyof T)[], opened) } }
}

interface Stored<T> {
  /** Loads the record's current state from the server, in the same shape as `opened`. */
  load: () => T | Promise<T>
  save: (record: T) => Promise<Reply>
}

/**
 * Saves changes to a stored record. Use it for every such change. It applies the fields changed since `opened` to the record's current
 * state. If another user has changed the same fields, it asks first (`undefined`: the user cancelled). If the reply is lost, the
 * record is loaded again: with the changes in it, it counts as saved.
 */
export async function changeStored<T extends object>(value: T, opened: T, { load, save }: Stored<T>): Promise<Reply | undefined> {
  const page = topPage.value
  stopSharingReads()
  const now = await waitFor(Promise.resolve(load()), '保存中...')
  const changes = changedFields(value, opened)
  const isClash = Object.entries(changedFields(now, opened)).some(
    ([name, theirs]) => name in changes && !isSame(theirs, changes[name as keyof T]),
  )
  const question = { message: '他人刚也修改了这些内容，保存后将以您的修改为准，确定保存吗？', confirmText: '保存' }
  // If the user has left the page meanwhile, the question must not appear on another page: nothing is saved.
  if (isClash && !(page === topPage.value && (await confirm(question)))) return
  const isSaved = async () => !Object.keys(changedFields(changes, await load())).length
  return waitFor(save({ ...now, ...changes }).catch(unlessDone(isSaved, '保存成功')), '保存中...')
}

/** Like `changeStored`, but for a single value that is replaced as a whole, like a price or a list of price steps. */
export const changeStoredValue = <V>(value: V, opened: V, { load, save }: Stored<V>) =>
  changeStored({ value }, { value: opened }, { load: async () => ({ value: await load() }), save: ({ value }) => save(value) })
