import { confirm } from '@/kit/dialog'
import { isSame, OVERWRITES } from './record'

/**
 * For popups that send a record back whole: what a colleague has changed in it since it was `opened` stays his, in
 * `typed` too. False when both changed the same and the user thinks better of it.
 */
export async function followColleague<T extends object>(typed: T, opened: T, now: T): Promise<boolean> {
  const theirs = (Object.keys(typed) as (keyof T)[]).filter((name) => !isSame(now[name], opened[name]) && !isSame(now[name], typed[name]))
  const untouched = theirs.filter((name) => isSame(typed[name], opened[name]))
  if (untouched.length < theirs.length && !(await confirm(OVERWRITES))) return false
  for (const name of untouched) typed[name] = now[name]
  return true
}
