import { gbk } from './gbk'
import { FACTORS, goodsLines, pair, wrap, type Align, type Paper, type ReceiptLine, type Size } from './lines'

const ALIGN: Record<Align, number> = { left: 0, center: 1, right: 2 }
const INITIALISE = [0x1b, 0x40]
const PICTURE = [0x1b, 0x61, 1, 0x1d, 0x76, 0x30, 0, 30, 0, 240, 0]
const FEED_DOTS = [0x1b, 0x4a, 3]
const CRLF = [0x0d, 0x0a]

/** Encodes a receipt in ESC/POS. Barcodes are left out. */
export function escpos(lines: ReceiptLine[], { pageSize, count }: Paper): Uint8Array {
  const bytes: number[] = [...INITIALISE]
  const print = (texts: string[]) => texts.forEach((text) => bytes.push(...gbk(text), ...CRLF))
  const style = (isBold: boolean, size: Size = 1, align: Align = 'left') => {
    const [width, height] = FACTORS[size]
    bytes.push(0x1b, 0x45, isBold ? 1 : 0, 0x1d, 0x21, (width - 1) * 16 + height - 1, 0x1b, 0x61, ALIGN[align])
  }

  for (const line of lines) {
    if (line.kind === 'text') {
      style(false, line.size, line.align)
      const [width] = FACTORS[line.size ?? 1]
      if (line.rightText !== undefined) print(pair(line.text, line.rightText, Math.floor(count / width)))
      // Text of double width uses the whole line, so that eight characters still fit on narrow paper.
      else if (line.text) print(wrap(line.text, count / width, width > 1 ? 1 : 3))
    } else if (line.kind === 'goods') {
      style(true, line.size)
      for (const row of line.rows) print(goodsLines(row, count, pageSize < 80))
    } else if (line.kind === 'rule') {
      style(false)
      print(['-'.repeat(count)])
    } else if (line.kind === 'picture' && line.dots) {
      bytes.push(...PICTURE, ...line.dots, ...FEED_DOTS, ...INITIALISE, ...CRLF)
    }
  }
  return Uint8Array.from([...bytes, 0x0a, 0x0a])
}
