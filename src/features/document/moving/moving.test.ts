import { expect, test } from 'vitest'
import { money, quantity, toNumber } from '@/common/money'
import type { DocumentLine } from '@/features/document/lines/line'
import { moveCount, moveWeight, toMove, type MovingQuantity } from './moving'

const bottles: DocumentLine = {
  item_title: '可乐',
  type_unit: 2,
  total: quantity(5),
  unit_total: quantity(120),
  price: money(1),
  assist1_bsoperation: quantity(24),
}
const boxes: DocumentLine = {
  item_title: '白条鸭',
  type_unit: 4,
  unit_type: 2,
  assist_unit_name: '箱',
  total: quantity(5),
  unit_total: quantity(48.5),
  price: money(1),
  assist_bsoperation: quantity(9.6),
}
const amounts = ({ now, now_base }: MovingQuantity) => [now, now_base].map(toNumber)

test.each<[string, MovingQuantity, [count: number, base: number]]>([
  ['all that is left', toMove(bottles, quantity(3)), [3, 72]],
  ['weighed goods as they were ordered', toMove(boxes, quantity(5)), [5, 48.5]],
  ['a part of them at their usual weight', toMove(boxes, quantity(2)), [2, 19.2]],
  ['nothing of a short line', toMove({ ...boxes, mark_status: 2 }, quantity(5)), [0, 0]],
  ['another count', moveCount({ ...boxes, assist_bsoperation: quantity(0.333) }, quantity(3)), [3, 1]],
  ['no count, no weight', moveCount(boxes, quantity(0)), [0, 0]],
  ['another weight', moveWeight(toMove(boxes, quantity(5)), quantity(47.9)), [5, 47.9]],
  ['no weight, no count', moveWeight(toMove(boxes, quantity(5)), quantity(0)), [0, 0]],
])('count and base quantity to move: %s', (_, moving, expected) => expect(amounts(moving)).toEqual(expected))
