import { confirm } from '@/kit/dialog'
import { OVERWRITES } from './record'

/**
 * For popups that send a record back whole: what a colleague has changed in it since it was `opened` stays his, in
 * `typed` too. False when both changed the same and the user thinks better of it.
 */
export async function followColleague<T extends object>(typed: T, opened: T, now: T): Promise<boolean> {
  const changed = (Object.keys(typed) as (keyof T)[]).filter((name) => now[name] !== opened[name] && now[name] !== typed[name])
  if (changed.some((name) => typed[name] !== opened[name]) && !(await confirm(OVERWRITES))) return false
  for (const name of changed) if (typed[name] === opened[name]) typed[name] = now[name]
  return true
}
