import { expect, test } from 'vitest'
import { isPrice, stepsFault, tidy } from './price'

test('prices are whole or have up to two decimals', () => {
  expect(['12', '0', '0.5', '12.34'].every(isPrice)).toBe(true)
  expect(['', '012', '.5', '12.', '1.234', '-1', '1e3'].some(isPrice)).toBe(false)
  expect(['012', '.5', '12.', '.', ''].map(tidy)).toEqual(['12', '0.5', '12', '', ''])
})

test.each([
  ['1:9 10:8', undefined],
  ['5:9 5:8', '输入数量必须大于上一层设置！'],
  ['20:9 10:8', '输入数量必须大于上一层设置！'],
  ['1:9 : 10:8', '请顺序设置阶梯价！'],
  ['1:9 10:', '请输入正确的数值!'],
  ['1:0', '请输入正确的数值!'],
  [':', undefined],
])('the price steps "%s" give the error %s', (steps, fault) => {
  const typed = steps
    .split(' ')
    .map((step) => step.split(':'))
    .map(([total, price]) => ({ total, price }))
  expect(stepsFault([...typed, { total: '', price: '' }])).toBe(fault)
})
