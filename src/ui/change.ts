import { nextTick } from 'vue'
import { pick } from '@/common/pick'
import { confirm } from '@/kit/dialog'
import { refreshPages, topPage } from '@/kit/pages'
import type { RecordKind } from '@/kit/records'
import { unlessDone, type Reply } from '@/kit/request'
import { toast, waitFor } from '@/kit/toast'

/**
 * Waits for a change and passes on the server's word: `await change(deleteBrand(brand), 'brand')`. Pages that show such
 * records look again after a refusal, too: a colleague may have been faster.
 */
export async function change(request: Promise<Pick<Reply, 'msg'>>, ...kinds: RecordKind[]): Promise<void> {
  toast((await waitFor(request.finally(() => refreshPages(...kinds)))).msg)
}

/**
 * Asks before a picker's choice is written at once, as no slip of the finger can be taken back:
 * `if (await isMeant('将15个客户转给郑丽华？', '李强')) …`. `before` is what the choice would replace.
 */
export async function isMeant(question: string, before?: string): Promise<boolean> {
  // The choice comes while its picker is still on top, and the question belongs to the page beneath.
  await nextTick()
  return confirm(before ? `${question}\n原为：${before}` : question)
}

// ——— records that a colleague may have changed meanwhile ———

/** Whether what is about to leave is what was on show. If not, its page shows it first, and only the next tap means it. */
export function isAsShown(shown: string, now: string, news = '内容已更新，请核对后再操作'): boolean {
  if (shown === now) return true
  toast(news, 3000)
  return false
}

/** A typed "12" is the 12 that the server gives back. */
const textOf = (value: unknown) => JSON.stringify(value, (_, field) => (typeof field === 'number' ? String(field) : field))
const isSame = (one: unknown, other: unknown) => textOf(one) === textOf(other)

/** Fields that count as one: half of an address never joins half of another. */
const AS_ONE = [['province_id', 'province', 'city_id', 'city', 'district_id', 'district', 'address', 'latitude', 'longitude']]
const joined = (name: string) => AS_ONE.find((fields) => fields.includes(name)) ?? [name]

/** The fields that were changed here: those that a colleague has changed meanwhile stay his. */
export function typedIn<T extends object>(value: Partial<T>, opened: T): Partial<T> {
  const isTyped = (name: string) => name in value && !isSame(value[name as keyof T], opened[name as keyof T])
  return Object.fromEntries(Object.entries(value).filter(([name]) => joined(name).some(isTyped))) as Partial<T>
}

/**
 * What was typed, laid over the record as it is by now. Beneath it stays what the typing began with, so that a colleague's
 * change of the same is still asked about.
 */
export function laidOver<T extends object>(now: T, value: Partial<T>, opened: T): { value: T; opened: T } {
  const typed = typedIn(typedIn(value, opened), now)
  return { value: { ...now, ...typed }, opened: { ...now, ...pick(Object.keys(typed) as (keyof T)[], opened) } }
}

interface Stored<T> {
  /** Gives the record as the server has it by now, in the shape in which it was opened. */
  load: () => T | Promise<T>
  save: (record: T) => Promise<Reply>
}

/**
 * The one way to change a record that the server has: what was changed since it was `opened` goes over what it is by now. If
 * a colleague has changed the same, the user is asked, and nothing is answered when he thinks better of it. A lost answer
 * counts as a save if the record has what was changed.
 */
export async function changeStored<T extends object>(value: T, opened: T, { load, save }: Stored<T>): Promise<Reply | undefined> {
  const page = topPage.value
  const now = await waitFor(Promise.resolve(load()), '保存中...')
  const typed = typedIn(value, opened)
  const isClash = Object.entries(typedIn(now, opened)).some(([name, theirs]) => name in typed && !isSame(theirs, typed[name as keyof T]))
  const question = { message: '他人刚也修改了这些内容，保存后将以您的修改为准，确定保存吗？', confirmText: '保存' }
  // Who has left meanwhile isn't asked on another page.
  if (isClash && !(page === topPage.value && (await confirm(question)))) return
  const isSaved = async () => !Object.keys(typedIn(typed, await load())).length
  return waitFor(save({ ...now, ...typed }).catch(unlessDone(isSaved, '保存成功')), '保存中...')
}

/** The same for what is replaced as a whole, like a price or its steps. */
export const changeWhole = <V>(value: V, opened: V, { load, save }: Stored<V>) =>
  changeStored({ value }, { value: opened }, { load: async () => ({ value: await load() }), save: ({ value }) => save(value) })
