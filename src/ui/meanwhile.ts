import { confirm } from '@/kit/dialog'
import { topPage } from '@/kit/pages'
import { waitFor } from '@/kit/toast'

/** A typed "12" is the 12 that the server gives back. */
const textOf = (value: unknown) => JSON.stringify(value, (_, field) => (typeof field === 'number' ? String(field) : field))
const isSame = (one: unknown, other: unknown) => textOf(one) === textOf(other)

/** The fields that were changed here: those that a colleague has changed meanwhile stay his. */
export const typedIn = <T extends object>(value: Partial<T>, opened: T) =>
  Object.fromEntries(Object.entries(value).filter(([name, field]) => !isSame(field, opened[name as keyof T]))) as Partial<T>

/**
 * For a record that is sent back whole: what was typed since it was `opened`, over what the server has by now. Nothing when
 * a colleague has changed the same and the user thinks better of it.
 */
export async function followColleague<T extends object>(value: T, opened: T, current: () => T | Promise<T>): Promise<T | undefined> {
  const page = topPage.value
  const now = await waitFor(Promise.resolve(current()), '保存中...')
  const typed = typedIn(value, opened)
  const isClash = Object.entries(typedIn(now, opened)).some(([name, theirs]) => name in typed && !isSame(theirs, typed[name as keyof T]))
  const question = { message: '相同的内容刚被他人修改，保存后将以您的修改为准，确定保存吗？', confirmText: '保存' }
  // Who has left meanwhile isn't asked on another page.
  if (isClash && !(page === topPage.value && (await confirm(question)))) return
  return { ...now, ...typed }
}
