import { expect, test } from 'vitest'
import { renderResult, replaceChineseNumbers, speechBlocks, type Message } from './speech'

test.each([
  ['土豆三斤，黄瓜两袋', '土豆3斤，黄瓜2袋'],
  ['二十', '2十'],
  ['十五', '十5'],
  ['一百零五', '1百05'],
])('%s is written as %s', (said, written) => {
  expect(replaceChineseNumbers(said)).toBe(written)
})

test('a corrected speech result replaces the one before it, and later results are appended', () => {
  const message = (words: string, pgs?: string): Message => ({
    code: 0,
    data: { status: 1, result: { ws: [...words].map((w) => ({ cw: [{ w }] })), pgs } },
  })
  const hear = (...messages: Message[]) => messages.reduce(renderResult, { finalText: '', text: '' }).text
  expect(hear(message('西', 'apd'), message('西瓜', 'rpl'), message('五斤', 'apd'), message('五件', 'rpl'))).toBe('西瓜五件')
  expect(hear(message('西瓜'), message('五斤'), { code: 0, data: { status: 2 } })).toBe('西瓜五斤')
})

test.each([48_000, 44_100, 16_000, 8_000])('sound recorded at %i Hz is converted to 16 kHz in blocks of equal size', (rate) => {
  const blocks: Int16Array[] = []
  const push = speechBlocks(rate, (block) => blocks.push(block))
  // One second of a 200 Hz tone, in pieces as a sound card delivers them.
  const tone = Float32Array.from({ length: rate }, (_, index) => Math.sin((index / rate) * 200 * 2 * Math.PI) / 2)
  for (let at = 0; at < rate; at += 1280) push(tone.slice(at, at + 1280))
  expect(blocks.map(({ length }) => length)).toEqual(Array(25).fill(640).slice(0, blocks.length))
  expect(blocks.length).toBeGreaterThanOrEqual(24)
  const heard = blocks.flatMap((block) => [...block])
  const rises = heard.filter((value, index) => value >= 0 && heard[index - 1] < 0).length
  expect(rises).toBeGreaterThanOrEqual(190)
  expect(rises).toBeLessThanOrEqual(200)
  expect(Math.max(...heard)).toBeGreaterThan(16_000)
})
