import { randomInt } from 'node:crypto'
import { Refusal } from '../handlers'
import type { World } from '../world'

const TRIES = 5
const MINUTES = 5

/**
 * When a code expires, and how often a wrong one was tried. This isn't stored
 * in `world`, because a refused request undoes its changes there.
 */
const ends = new Map<string, { code: string; until: number; tries: number }>()

/** Creates a code for `key`. The demo can't send an SMS, so it prints the code on the console. */
export function sendCode({ sms }: World, key: string, mobile: string, digits: number): void {
  const code = (sms[key] = String(randomInt(0, 10 ** digits)).padStart(digits, '0'))
  ends.set(key, { code, until: Date.now() + MINUTES * 60_000, tries: 0 })
  console.log(`  SMS to ${mobile}: ${code}`)
}

/** Refuses a wrong or expired code. Returns a function that uses the code up. */
export function checkCode({ sms }: World, key: string, code: unknown): () => void {
  const sent = ends.get(key)
  const end = sent?.code === sms[key] ? sent : undefined
  const isRight = Boolean(code) && sms[key] === String(code)
  if (end && !isRight) end.tries++
  if (end && (end.tries >= TRIES || Date.now() > end.until)) throw new Refusal('短信验证码已失效，请重新获取')
  if (!isRight) throw new Refusal('短信验证码错误')
  return () => delete sms[key]
}
