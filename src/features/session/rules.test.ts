import { expect, test } from 'vitest'
import { isPassword } from './rules'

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
])('%s is a valid password: %s', (text, valid) => expect(isPassword(text)).toBe(valid))
