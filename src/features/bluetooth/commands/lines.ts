import { widthOf } from './gbk'

/** 1 = normal, 2 = double height, 3 = double width and height */
export type Size = 1 | 2 | 3
export type Align = 'left' | 'center' | 'right'

export const FACTORS: Record<Size, [width: number, height: number]> = { 1: [1, 1], 2: [1, 2], 3: [2, 2] }

/** One goods line of a receipt: `numbers` are its quantity, price and subtotal, as far as they are shown. */
export interface ReceiptGoods {
  title: string
  numbers: string[]
  code?: string
  isHead?: boolean
}

/** A line of a receipt, independent of the printer's command language. */
export type ReceiptLine =
  /** `rightText` begins in the middle of the line. */
  | { kind: 'text'; text: string; rightText?: string; size?: Size; align?: Align }
  | { kind: 'goods'; rows: ReceiptGoods[]; size?: Size }
  | { kind: 'rule' }
  /** `dots` are 240 rows of 30 bytes, the leftmost dot in the highest bit, 1 being black. */
  | { kind: 'picture'; source: string; dots?: Uint8Array }
  | { kind: 'barcode'; value: string }

/** The paper that a receipt is for: its width in millimetres and in normal characters. */
export interface Paper {
  pageSize: number
  count: number
}

/** A line break or another control character in somebody's remark must not reach the printer as a command. */
export const inOneLine = (text: string) => text.replace(/\r\n|[\r\n\t]/g, ' ').replace(/\p{Cc}/gu, '')

/**
 * Splits a text into pieces. Each ends with the character that reaches the given number of columns. Up to three characters in
 * brackets, such as a unit, are never split.
 */
function cut(text: string, columns: number): string[] {
  const pieces = ['']
  let width = 0
  for (const part of text.match(/\([^()]{1,3}\)|./gsu) ?? []) {
    if (width >= columns || (width && width + widthOf(part) > columns + 1)) {
      pieces.push('')
      width = 0
    }
    pieces[pieces.length - 1] += part
    width += widthOf(part)
  }
  return pieces
}

/**
 * Splits a text into lines. A line ends as soon as at most `free` columns are left, so a last character of two columns may take one
 * of them. The text's own line breaks are kept.
 */
export const wrap = (text: string, columns: number, free = 3) =>
  text.split(/\r\n|\r|\n/).flatMap((line) => cut(inOneLine(line), columns - free))

const padded = (text: string, columns: number) => text + ' '.repeat(Math.max(0, columns - widthOf(text)))

/** Puts two texts on one line, the second one from the middle on. If they don't fit, each gets its own line. */
export function pair(left: string, right: string, columns: number): string[] {
  const [first, second] = [inOneLine(left), inOneLine(right)]
  const line = `${padded(first, Math.max(columns / 2, widthOf(first) + 1))}${second}`
  return widthOf(line) > columns ? [first, second] : [line]
}

const NUMBER_WIDTH = 8
/** A narrower title column couldn't hold a word. */
const MIN_TITLE_WIDTH = 8

/**
 * Returns the lines of one row in the goods table: the title with its numbers beside it, or below it if the paper is narrow or
 * the numbers leave too little room for the title.
 */
export function goodsLines({ title, numbers, code, isHead }: ReceiptGoods, columns: number, isNarrow: boolean): string[] {
  const cells = numbers.map((number, index) =>
    padded(number, Math.max(NUMBER_WIDTH, widthOf(number) + (index < numbers.length - 1 ? 1 : 0))),
  )
  const room = columns - 2 - widthOf(cells.join(''))
  const codes = code ? [inOneLine(code)] : []
  if (isHead || (!isNarrow && room >= MIN_TITLE_WIDTH)) {
    const [first, ...rest] = cut(inOneLine(title), room - 1)
    return [`${padded(first, room)}  ${cells.join('')}`, ...rest, ...codes]
  }
  const above: string[] = []
  while (cells.length > 1 && widthOf(cells.join('')) > columns) above.push(cells.shift()!)
  return [
    ...cut(inOneLine(title), columns - 1),
    ...codes,
    ...[...above, cells.join('')].filter(Boolean).map((line) => ' '.repeat(Math.max(0, columns - widthOf(line))) + line),
  ]
}
