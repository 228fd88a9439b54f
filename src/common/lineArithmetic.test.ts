import { expect, test } from 'vitest'
import { lineArithmetic } from './lineArithmetic'
import { money, multiply, quantity, type Money, type Quantity } from './money'
import type { InUnits } from './units'

interface OrderLine extends InUnits {
  total?: Quantity
  unit_total?: Quantity
  price?: Money
  total_fee?: Money
}

const lines = lineArithmetic<OrderLine>()

const bottle = { type_unit: 1, unit_id: 7, name: '瓶', bsoperation: quantity(1), price: money('0.10') }
const box = { type_unit: 2, unit_id: 8, name: '箱', bsoperation: quantity(12), price: money('1.15') }
const inBottles = { type_unit: 1, unit_info: [bottle, box], total: quantity(4), unit_total: quantity(4), price: money('2.50') }
const inBoxes = { ...inBottles, type_unit: 2 }
const inBaskets = {
  type_unit: 4,
  assist_bsoperation: quantity('10.00'),
  total: quantity(1),
  unit_total: quantity(10),
  price: money('3.50'),
}

test.each([
  ['3 × 0.1', lines.changeTotal({ ...inBottles, price: money(0.1) }, quantity(3), 0), { total: 3, unit_total: 3, total_fee: 0.3 }],
  ['quantity in boxes', lines.changeTotal(inBoxes, quantity('1.55'), 0), { total: 1.55, unit_total: 18.6, total_fee: 3.88 }],
  [
    'half a cent up',
    lines.changeTotal({ ...inBottles, price: money(0.33) }, quantity(1.5), 1),
    { total: 1.5, unit_total: 1.5, total_fee: 0.5 },
  ],
  ['quantity in baskets', lines.changeTotal(inBaskets, quantity(4), 0), { total: 4, unit_total: 40, total_fee: 140 }],
  [
    'baskets of 2.47',
    lines.changeTotal({ ...inBaskets, assist_bsoperation: quantity(2.47) }, quantity(3), 1),
    { total: 3, unit_total: 7.4, total_fee: 25.9 },
  ],
  ['baskets by base quantity', lines.changeUnitTotal(inBaskets, quantity(26), 0), { total: 3, unit_total: 26, total_fee: 91 }],
  [
    'a weight of less than a basket',
    lines.changeUnitTotal(inBaskets, quantity(0.04), 2),
    { total: 0.01, unit_total: 0.04, total_fee: 0.14 },
  ],
  ['no weight', lines.changeUnitTotal(inBaskets, quantity(0), 2), { total: 0, unit_total: 0, total_fee: 0 }],
  ['price', lines.changePrice(inBottles, money('1.005')), { price: 1.005, total_fee: 4.02 }],
  ['price of a basket line', lines.changePrice(inBaskets, money(2)), { price: 2, total_fee: 20 }],
  ['subtotal', lines.changeSubtotal({ ...inBottles, total: quantity(3) }, money(10)), { total_fee: 10, price: 3.33 }],
  ['subtotal of a basket line', lines.changeSubtotal(inBaskets, money(84)), { total_fee: 84, price: 8.4 }],
  ['subtotal without a quantity', lines.changeSubtotal({ ...inBottles, total: quantity('') }, money(10)), { total_fee: 10 }],
  ['unit', lines.changeUnit(inBottles, box), { type_unit: 2, unit_id: 8, unit_name: '箱', unit_total: 48, price: 1.15, total_fee: 4.6 }],
  [
    'a unit whose size nobody tells',
    lines.changeUnit(inBoxes, { ...bottle, bsoperation: quantity(undefined) }),
    { type_unit: 1, unit_id: 7, unit_name: '瓶', unit_total: 4, price: 0.1, total_fee: 0.4 },
  ],
  ['emptied quantity', lines.changeTotal(inBottles, quantity(''), 0), { total: 0, unit_total: 0, total_fee: 0 }],
])('changing a line recalculates its amounts: %s', (_, change, expected) => expect(change).toEqual(expected))

test('the totals of a document are exact and ignore missing values', () => {
  const list = [{ total: quantity('0.1'), total_fee: money('0.10') }, { total: quantity(0.2), total_fee: money(0.2) }, {}]
  expect(lines.totals(list)).toEqual({ total_fee: 0.3, kinds: 3, pieces: 0.3 })
  expect(lines.totals([])).toEqual({ total_fee: 0, kinds: 0, pieces: 0 })
})

test('a kind of document can have its own field names and unit prices', () => {
  interface ReturnLine extends InUnits {
    return_total: Quantity
    stock_price: Money
    item_total_fee: Money
    cost_price: Money
  }
  const returns = lineArithmetic<ReturnLine>({ total: 'return_total', price: 'stock_price', total_fee: 'item_total_fee' }, (line, unit) =>
    multiply(line.cost_price, unit.bsoperation),
  )
  const line = { return_total: quantity(2), stock_price: money(3), item_total_fee: money(6), cost_price: money(2.5) }
  expect(returns.changeUnit(line, box)).toMatchObject({ stock_price: 30, item_total_fee: 60 })
  expect(returns.changeSubtotal(line, money(5))).toEqual({ item_total_fee: 5, stock_price: 2.5 })
  expect(returns.totals([line, line])).toEqual({ total_fee: 12, kinds: 2, pieces: 4 })
})
