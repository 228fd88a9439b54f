import { add, compare, divide, fixed, isZero, multiply, plain, quantity, roundTo, subtract, toNumber, type Quantity } from '@/common/money'
import { AUXILIARY_UNIT, UnitType, chosenUnitName } from '@/common/units'
import { isWeighed, pictureOf } from '@/features/document/lines/line'
import type { Cells } from './catalogue'
import { markup, pictureAddress } from './markup'
import type { PrintLine } from './record'

/** Table cells that need more than a single field from the server. Each line has the decimals of its document (`item_num_accuracy`). */

const decimals = (line: PrintLine) => Number(line.item_num_accuracy ?? 0)

/**
 * Formats a quantity with the document's decimals, or with more if it has more: weighed goods are paid by weight, so it is
 * never rounded.
 */
export function precise(value: unknown, accuracy: unknown): string {
  const [, own = ''] = plain(quantity(value)).split('.')
  return fixed(quantity(value), Math.max(Number(accuracy ?? 0), own.length))
}
const exact = (value: unknown, line: PrintLine) => precise(value, line.item_num_accuracy)

/**
 * Returns the quantity of a line. For weighed goods this is their weight, and the number of boxes only in stock documents that don't
 * contain the weight.
 */
export const counted = (line: PrintLine): Quantity =>
  quantity(line.type_unit === AUXILIARY_UNIT ? (line.unit_total ?? line.stock_total) : line.total)

/** "3", or for weighed goods "12.50(5.00箱)" */
export const amount = (line: PrintLine) =>
  isWeighed(line) ? `${exact(counted(line), line)}(${exact(line.total, line)}${line.assist_unit_name})` : exact(line.total, line)

/** Returns the unit of the quantity that `counted` returns. */
export const unit = (line: PrintLine) => (line.type_unit === AUXILIARY_UNIT ? (line.unit_name ?? '') : chosenUnitName(line))

/** The quantity as first ordered. */
export function firstAmount(line: PrintLine) {
  const name = [line.unit_name, line.assist1_name, line.assist2_name, line.assist_unit_name][Number(line.original_type_unit) - 1] ?? ''
  return line.type_unit === AUXILIARY_UNIT
    ? `${exact(line.original_unit_total, line)}(${exact(line.original_total, line)}${name})`
    : `${exact(line.original_total, line)}(${name})`
}

/** 27 bottles as "2箱3瓶" */
export function inUnits(line: PrintLine): string {
  if (line.type_unit === AUXILIARY_UNIT) return `${plain(quantity(line.assist_unit_total ?? line.total))}${line.assist_unit_name ?? ''}`
  const sizes =
    line.unit_type === UnitType.several
      ? (
          [
            [line.assist2_bsoperation, line.assist2_name],
            [line.assist1_bsoperation, line.assist1_name],
          ] as const
        ).filter(([size]) => compare(size, 1) > 0)
      : []
  let rest = quantity(line.unit_total)
  let text = ''
  for (const [size, name] of sizes) {
    const count = Math.floor(toNumber(divide(rest, size)))
    if (count) text += `${count}${name ?? ''}`
    rest = roundTo(subtract(rest, multiply(quantity(size), count)), decimals(line))
  }
  return sizes.length && compare(rest, 0) <= 0 ? text : `${text}${plain(rest)}${line.unit_name ?? ''}`
}

/** "1箱 ≈ 12瓶" */
export function conversion(line: PrintLine): string {
  const [name, size] =
    [
      [line.assist1_name, line.assist1_bsoperation],
      [line.assist2_name, line.assist2_bsoperation],
    ][Number(line.type_unit) - 2] ?? []
  return line.unit_type === UnitType.several && size ? `1${name as string} ≈ ${plain(quantity(size))}${line.unit_name ?? ''}` : ''
}

/**
 * Converts a line's quantity into another unit: 1 = base unit, 2 and 3 = assist units, 4 = auxiliary unit. `undefined`: the
 * goods have no such unit, or the quantity in it isn't known.
 */
export function totalIn(line: PrintLine, targetUnit: number): Quantity | undefined {
  const size = [1, line.assist1_bsoperation, line.assist2_bsoperation]
  const type = Number(line.type_unit)
  const base = type === 4 ? counted(line) : multiply(quantity(line.total), quantity(size[type - 1]))
  if (targetUnit === 1 || isZero(base)) return base
  // The number of boxes can't be computed from the weight: only lines in the auxiliary unit have it.
  if (targetUnit === 4) return type === 4 ? quantity(line.total) : undefined
  return Number(line[`assist${targetUnit - 1}_unit_id`])
    ? divide(base, isZero(quantity(size[targetUnit - 1])) ? 1 : quantity(size[targetUnit - 1]))
    : undefined
}

const unitCell = (targetUnit: number, field: string) => (line: PrintLine) => {
  const total = totalIn(line, targetUnit)
  if (total === undefined) return '--'
  if (isZero(total)) return '0'
  const name = line[field] ? `(${line[field] as string})` : ''
  // Rounded, because a converted quantity can have endless decimals (1/3).
  return (targetUnit === 4 ? exact(total, line) : plain(targetUnit === 1 ? total : roundTo(total, decimals(line)))) + name
}

export const UNIT_COLUMNS = ['little_unit_name', 'assist1_name', 'assist2_name', 'assist_unit_name']
export const unitCells: Cells = Object.fromEntries(UNIT_COLUMNS.map((field, at) => [field, unitCell(at + 1, at ? field : 'unit_name')]))

export const picture = (line: PrintLine) => {
  const address = pictureAddress(pictureOf(line))
  return address && markup`<img src="${address}" alt="">`
}

/** The sum of a column of texts and numbers. */
export const total = (lines: PrintLine[], pick: (line: PrintLine) => unknown) => add(...lines.map((line) => quantity(pick(line))))
