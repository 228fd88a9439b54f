import { expect, test } from 'vitest'
import { isAccountName, isAccountPassword } from './accountRules'

test.each([
  ['abc123', true],
  ['123456', false],
  ['abcdef', false],
  ['!@#$%^', false],
  ['中文密码1a', true],
  ['中文密码中文1', false],
  ['abc 123', false],
  [`a1${'x'.repeat(30)}`, true],
  [`a1${'x'.repeat(31)}`, false],
])('%s is a valid password: %s', (text, is) => expect(isAccountPassword(text)).toBe(is))

test.each([
  ['buyer', false],
  ['buyer1', true],
  ['采购部张三丰', true],
  ['buyer_1', false],
])('%s is a valid login name: %s', (text, is) => expect(isAccountName(text)).toBe(is))
