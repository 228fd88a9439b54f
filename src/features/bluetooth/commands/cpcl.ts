import { gbk } from './gbk'
import { FACTORS, goodsLines, inOneLine, pair, wrap, type Align, type Paper, type ReceiptLine, type Size } from './lines'

const EOL = '\r\n'
const ALIGN: Record<Align, string> = { left: 'LEFT', center: 'CENTER', right: 'RIGHT' }
const DOTS = 8

const styled = (isBold: boolean, size: Size = 1, align: Align = 'left') => [
  `SETBOLD ${isBold ? 1 : 0}`,
  `SETMAG ${FACTORS[size].join(' ')}`,
  ALIGN[align],
]
const advance = (factor: number) => 27 * factor + 10

/**
 * Encodes a receipt in CPCL. A CPCL page begins with its height, so the receipt is split: a page ends after each rule, goods
 * table and picture.
 */
export function cpclReceipt(lines: ReceiptLine[], { pageSize, count }: Paper): Uint8Array {
  const pages: string[] = []
  let page: string[] = []
  let y = 0
  const print = (text: string, factor = 1) => {
    page.push(`T 8 0 0 ${Math.round(y)} ${text}`)
    y += advance(factor)
  }
  const end = (...last: string[]) => {
    pages.push(
      [`! 0 200 200 ${Math.ceil(y)} 1`, `PAGE-WIDTH ${DOTS * pageSize}`, 'ZPROTATE0', 'IN-DOTS', ...page, ...last, 'PRINT', ''].join(EOL),
    )
    page = []
    y = 0
  }

  for (const line of lines) {
    if (line.kind === 'text') {
      const [width, height] = FACTORS[line.size ?? 1]
      page.push(...styled(false, line.size, line.align))
      if (line.rightText !== undefined) pair(line.text, line.rightText, Math.floor(count / width)).forEach((text) => print(text, height))
      else if (line.text) wrap(line.text, columnsOf(pageSize, line.size)).forEach((text) => print(text, height))
      else y += advance(1)
    } else if (line.kind === 'goods') {
      page.push(...styled(true, line.size))
      for (const row of line.rows) goodsLines(row, count, false).forEach((text) => print(text, line.size === 2 ? 1.5 : 1))
      end()
    } else if (line.kind === 'rule') {
      page.push(...styled(false))
      print('-'.repeat(count))
      end()
    } else if (line.kind === 'barcode') {
      page.push(...styled(false), `B 128 1 1 60 0 ${Math.round(y)} ${inOneLine(line.value)}`)
      y += 70
    } else if (line.dots) {
      const left = (DOTS * (pageSize - 8) - 240) / 2
      page.push(
        'LEFT',
        `EG 30 240 ${left} ${Math.round(y)} ${Array.from(line.dots, (byte) => byte.toString(16).padStart(2, '0')).join('')}`,
      )
      y += 250
      end()
    }
  }
  print(' ')
  end('FORM')
  return gbk(pages.join(''))
}

/** Returns how many columns a line has at this text size. */
function columnsOf(pageSize: number, size: Size = 1): number {
  const columns = pageSize < 80 ? 32 : pageSize < 110 ? 48 : 68
  return size === 1 ? columns : Math.floor((columns + 2) / FACTORS[size][0])
}

/** A text or barcode of a label. Without `top` it is placed below the item before it. */
export interface LabelItem {
  text: string
  isBarcode?: boolean
  size?: Size
  align?: Align
  left?: number
  top?: number
  height?: number
}

/** All sizes are in dots, eight to the millimetre. */
export interface Label {
  width: number
  height: number
  /** from the left and from the top */
  offset?: number
  items: LabelItem[]
}

const barHeight = ({ height }: LabelItem) => Math.round(height ? height - 6 : 62)

/** Returns the height of an item including the space below it, 0 if it is empty. */
export function heightOf(item: LabelItem): number {
  if (!inOneLine(item.text)) return 0
  return item.isBarcode ? barHeight(item) + 6 + advance(1) : (item.height || 27) * FACTORS[item.size ?? 1][1] + 10
}

/** Splits a text into the lines that it needs on the label. Each ends with the first character beyond the label's columns. */
export function linesOf({ text, size, left = 0 }: LabelItem, { width, offset = 0 }: Omit<Label, 'items'>): string[] {
  const columns = Math.floor(Math.floor((width - offset - Math.round(left)) / 13) / FACTORS[size ?? 1][0])
  return wrap(inOneLine(text), columns, -1)
}

/** Encodes a label in CPCL. */
export function cpclLabel(label: Label): Uint8Array {
  const { width, height, offset = 0, items } = label
  const commands = [`! ${offset} 200 200 ${height} 1`, `PAGE-WIDTH ${width}`, 'ZPROTATE0', 'IN-DOTS', 'NW']
  let y = offset
  for (const item of items) {
    const text = inOneLine(item.text)
    const left = Math.round(item.left ?? 0)
    const top = Math.round(item.top ?? y)
    commands.push(...styled(false, item.size, item.align))
    if (!text) continue
    if (item.isBarcode) {
      const bars = barHeight(item)
      commands.push(`B 128 1 1 ${bars} ${left} ${top} ${text}`, `T 8 0 ${left} ${top + bars + 6} ${text}`)
    } else commands.push(`T 8 0 ${left} ${top} ${item.height ? text : linesOf(item, label)[0]}`)
    y += heightOf(item)
  }
  return gbk([...commands, 'FS', 'FORM', 'PRINT', ''].join(EOL))
}
