import { expect, test } from 'vitest'
import { modelNameOf } from './models'
import { readWeight } from './scale.store'

test.each([
  ['HM-A3xx', 'A300'],
  ['HM-A4', 'A400'],
  ['MPT-II', 'MPT'],
  ['MPT A200', 'A200'],
  ['TQ200B', 'TQ200B'],
  ['mpt', ''],
  ['', ''],
])('the printer %s is treated as model %s', (name, model) => {
  expect(modelNameOf(name)).toBe(model)
})

test.each([
  ['  12.35\r\n', 12.35],
  ['-0.02', -0.02],
  ['+3.5', 3.5],
  ['', 0],
  ['12.35kg', 0],
  ['3,5', 0],
  ['ST,3.5', 0],
  ['1 2', 0],
  ['0x10', 0],
])('a scale that sends "%s" weighs %d', (text, weight) => {
  expect(readWeight(new TextEncoder().encode(text))).toBe(weight)
})
