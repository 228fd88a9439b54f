import { confirm } from '@/kit/dialog'
import { OVERWRITES } from '@/ui/record'

/**
 * The prices of all units are sent together: those that a colleague has changed since the popup `opened` stay his, in
 * `typed` too. False when both changed the same one and the user thinks better of it.
 */
export async function followColleague<P extends Record<string, string>>(typed: P, opened: P, now: P): Promise<boolean> {
  const changed = (Object.keys(typed) as (keyof P)[]).filter((name) => now[name] !== opened[name] && now[name] !== typed[name])
  if (changed.some((name) => typed[name] !== opened[name]) && !(await confirm(OVERWRITES))) return false
  for (const name of changed) if (typed[name] === opened[name]) typed[name] = now[name]
  return true
}
