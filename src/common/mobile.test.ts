import { expect, test } from 'vitest'
import { isMobile, mobileOf, tidyMobile } from './mobile'

test.each([
  ['13800000001', true],
  ['12800000001', false],
  ['1380000000', false],
  ['138000000012', false],
  [' 13800000001', false],
])('%s is a valid mobile number: %s', (text, valid) => expect(isMobile(text)).toBe(valid))

test.each([
  ['138-1234-5678', '13812345678'],
  ['+86 138 1234 5678', '13812345678'],
  ['电话：0731-8888123', '07318888123'],
  ['138123456789', '13812345678'],
  ['１３８１２３４５６７８', '13812345678'],
  ['', ''],
])('the digits of a mobile number are taken from "%s"', (typed, number) => expect(mobileOf(typed)).toBe(number))

test.each([
  ['\u202d138 1234 5678\u202c', '13812345678'],
  [' +86 138 1234 5678', '13812345678'],
  ['139-0001-0001', '139-0001-0001'],
  ['16901234567899 ', '16901234567899 '],
  ['DD-13812345678', 'DD-13812345678'],
  ['老张 13812345678', '老张 13812345678'],
])('the pasted text "%s" is cleaned only if it is a mobile number', (text, wanted) => expect(tidyMobile(text)).toBe(wanted))
