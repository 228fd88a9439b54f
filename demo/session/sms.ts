import { randomInt } from 'node:crypto'
import { Refusal } from '../serve'
import type { World } from '../world'

const TRIES = 5
const MINUTES = 5

/** What ends a code that was sent. A refused request leaves nothing behind in the world, so wrong tries are counted here. */
const ends = new Map<string, { code: string; until: number; tries: number }>()

/** Sends a code to a mobile, as far as the demo can. It counts for `key`. */
export function sendCode({ sms }: World, key: string, mobile: string, digits: number): void {
  const code = (sms[key] = String(randomInt(0, 10 ** digits)).padStart(digits, '0'))
  ends.set(key, { code, until: Date.now() + MINUTES * 60_000, tries: 0 })
  console.log(`  SMS to ${mobile}: ${code}`)
}

/** Refuses without the right code. Afterwards it can be used up. */
export function checkCode({ sms }: World, key: string, code: unknown): () => void {
  const sent = ends.get(key)
  const end = sent?.code === sms[key] ? sent : undefined
  const isRight = Boolean(code) && sms[key] === String(code)
  if (end && !isRight) end.tries++
  if (end && (end.tries >= TRIES || Date.now() > end.until)) throw new Refusal('短信验证码已失效，请重新获取')
  if (!isRight) throw new Refusal('短信验证码错误')
  return () => delete sms[key]
}
