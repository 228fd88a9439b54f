import { divide, isZero, money, multiply, roundMoney, roundTo, sum, type Money, type Quantity } from './money'
import { AUXILIARY_UNIT, baseUnits, inChosenUnit, pricedQuantity, sizeOf, type GoodsUnit, type InUnits } from './units'

const orderNames = {
  /** quantity in the line's unit */
  total: 'total',
  /** the same in base units */
  unit_total: 'unit_total',
  /** price of one unit; of one base unit for lines in the auxiliary unit */
  price: 'price',
  total_fee: 'total_fee',
}

type Names<Line> = Record<keyof typeof orderNames, keyof Line & string>

/**
 * Returns the calculations for the lines of one kind of document. `own` has the names of its fields where they differ,
 * `unitPrice` returns the price of a unit. The `change…` functions return the fields that change with the user's input:
 * `Object.assign(line, changePrice(line, price))`.
 */
export function lineArithmetic<Line extends InUnits>(
  own: Partial<Names<Line>> = {},
  unitPrice = (_line: Line, unit: GoodsUnit) => unit.price,
  {
    /** the quantity that the price is for */
    counted = pricedQuantity,
    /** the subtotal of a line if it isn't price × quantity */
    worth = (_line: Line): Money | undefined => undefined,
  } = {},
) {
  const names = { ...orderNames, ...own } as Names<Line>
  const total = (line: Line) => line[names.total] as Quantity
  const price = (line: Line) => line[names.price] as Money
  const pricedTotal = (line: Line) =>
    counted({ type_unit: line.type_unit, total: total(line), unit_total: line[names.unit_total] as Quantity })

  /** The subtotal before rounding. */
  const product = (line: Line) => worth(line) ?? multiply(price(line), pricedTotal(line))
  const subtotal = (line: Line) => roundMoney(product(line))

  const withSubtotal = (line: Line, change: object) => ({ ...change, [names.total_fee]: subtotal({ ...line, ...change }) }) as Partial<Line>

  return {
    product,
    subtotal,

    /** The decimals are those that the shop allows for quantities. */
    changeTotal(line: Line, total: Quantity, decimals: number) {
      const unitTotal = multiply(total, baseUnits(line))
      return withSubtotal(line, {
        [names.total]: total,
        [names.unit_total]: line.type_unit === AUXILIARY_UNIT ? roundTo(unitTotal, decimals) : unitTotal,
      })
    },

    /** Lines in the auxiliary unit can be entered in base units, too. */
    changeUnitTotal: (line: Line, unitTotal: Quantity, decimals: number) =>
      withSubtotal(line, {
        [names.total]: inChosenUnit(line, unitTotal, decimals),
        [names.unit_total]: unitTotal,
      }),

    /** Keeps the quantity and takes the new unit's price. */
    changeUnit: (line: Line, unit: GoodsUnit) =>
      withSubtotal(line, {
        type_unit: unit.type_unit,
        unit_id: unit.unit_id,
        unit_name: unit.name,
        [names.unit_total]: multiply(total(line), sizeOf(unit)),
        [names.price]: money(unitPrice(line, unit)),
      }),

    changePrice: (line: Line, price: Money) => withSubtotal(line, { [names.price]: price }),

    /** Also changes the price to match, unless the quantity is 0. */
    changeSubtotal(line: Line, subtotal: Money) {
      const quantity = pricedTotal(line)
      const change = { [names.total_fee]: subtotal } as Partial<Line>
      return isZero(quantity) ? change : { ...change, [names.price]: roundMoney(divide(subtotal, quantity)) }
    },

    totals: (lines: readonly Line[]) => ({
      total_fee: roundMoney(sum(lines, (line) => line[names.total_fee] as Money)),
      kinds: lines.length,
      pieces: sum(lines, total),
    }),
  }
}
