import { expect, test } from 'vitest'
import { changeNumMoneyToChinese } from './capitals'

test.each([
  [0, '零元整'],
  ['abc', '零元整'],
  ['100.00', '壹佰元整'],
  [10, '壹拾元整'],
  [1.05, '壹元伍分'],
  [0.5, '伍角'],
  [-12.3, '负 壹拾贰元叁角'],
  [1010, '壹仟零壹拾元整'],
  [100001, '壹拾万零壹元整'],
  [10001000, '壹仟万零壹仟元整'],
  [10010000, '壹仟零壹万元整'],
  [100000000, '壹亿元整'],
  [1000000001, '壹拾亿零壹元整'],
  [1.23456, '壹元贰角叁分肆毫伍厘'],
  [9e15, ''],
])('an amount in Chinese capital numerals: %s', (amount, text) => expect(changeNumMoneyToChinese(amount)).toBe(text))
