import { expect, test } from 'vitest'
import { isMobile, isPassword } from './rules'

test.each([
  ['abc123', true],
  ['abc!!!', true],
  ['123!!!', true],
  ['123456', false],
  ['abcdef', false],
  ['!!!???', false],
  ['ab12!', false],
  [`a1${'x'.repeat(30)}`, true],
  [`a1${'x'.repeat(31)}`, false],
  ['abc 123', false],
  ['abc123密', false],
  ['123éèà', true],
])('password %s: %s', (text, valid) => expect(isPassword(text)).toBe(valid))

test.each([
  ['13800000001', true],
  ['12800000001', false],
  ['1380000000', false],
  ['138000000012', false],
  [' 13800000001', false],
])('mobile %s: %s', (text, valid) => expect(isMobile(text)).toBe(valid))
