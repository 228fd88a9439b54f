import { afterEach, expect, test, vi } from 'vitest'
import type { World } from '../world'
import { checkCode, sendCode } from './sms'

const mobile = '13800000001'
function sent(): World {
  const world = { sms: {} as Record<string, string> } as World
  vi.spyOn(console, 'log').mockReturnValue()
  sendCode(world, mobile, mobile, 6)
  return world
}
const answerTo = (world: World, code: string) => {
  try {
    checkCode(world, mobile, code)()
    return '通过'
  } catch (error) {
    return (error as Error).message
  }
}
afterEach(() => void vi.useRealTimers())

test('a text message code becomes invalid after five wrong attempts', () => {
  const world = sent()
  const code = world.sms[mobile]
  expect(Array.from({ length: 4 }, () => answerTo(world, 'x'))).toEqual(Array(4).fill('短信验证码错误'))
  expect([answerTo(structuredClone(world), code), answerTo(world, 'x'), answerTo(world, code)]).toEqual([
    '通过',
    '短信验证码已失效，请重新获取',
    '短信验证码已失效，请重新获取',
  ])
})

test('a text message code expires after five minutes, and works only once', () => {
  vi.useFakeTimers()
  const world = sent()
  const code = world.sms[mobile]
  vi.advanceTimersByTime(5 * 60_000)
  expect([answerTo(structuredClone(world), code), answerTo(world, code), answerTo(world, code)]).toEqual(['通过', '通过', '短信验证码错误'])
  const late = sent()
  vi.advanceTimersByTime(5 * 60_000 + 1)
  expect(answerTo(late, late.sms[mobile])).toBe('短信验证码已失效，请重新获取')
})
