/** Decodes the data sent to Bluetooth printers as they would, and draws the result. All sizes are in dots, 8 per millimetre. */

interface Text {
  x: number
  y: number
  text: string
  wide: number
  tall: number
  isBold: boolean
}
interface Bars {
  x: number
  y: number
  value: string
  height: number
}
interface Picture {
  x: number
  y: number
  bytes: Buffer
  columns: number
  rows: number
}

interface Sheet {
  width: number
  height: number
  marks: (Text | Bars | Picture)[]
  /** the label ends here: the next sheet starts a new one */
  isLast?: boolean
}

const COLUMN = 12
const LETTER = 24

const decoder = new TextDecoder('gbk')
const read = (bytes: Buffer) => decoder.decode(bytes)
const columnsOf = (text: string) => Array.from(text).reduce((sum, letter) => sum + (letter.charCodeAt(0) < 0x80 ? 1 : 2), 0)

const sheetsOf = (bytes: Buffer): Sheet[] => (bytes[0] === 0x21 ? readCpcl(bytes) : [readEscpos(bytes)])

/** Returns the printed lines of text. A barcode becomes `|value|`, a picture `[图片]`. */
export const printedText = (bytes: Buffer): string[] =>
  sheetsOf(bytes).flatMap(({ marks }) =>
    marks.flatMap((mark) => ('text' in mark ? [mark.text.trimEnd()] : 'value' in mark ? [`|${mark.value}|`] : ['[图片]'])),
  )

// ——— ESC/POS ———

function readEscpos(bytes: Buffer): Sheet {
  const marks: Sheet['marks'] = []
  let style = { wide: 1, tall: 1, isBold: false, align: 0 }
  let line: number[] = []
  let y = 8
  let at = 0
  // This printer also prints receipts that are 58 mm wide. They have no line of 33 dashes.
  const isNarrow = !/-{33}/.test(bytes.toString('latin1'))
  const width = (isNarrow ? 32 : 48) * COLUMN

  const feed = () => {
    const { wide, tall, isBold, align } = style
    let text = ''
    const put = () => {
      const free = width - columnsOf(text) * COLUMN * wide
      if (text) marks.push({ x: [0, free / 2, free][align], y, text, wide, tall, isBold })
      y += (LETTER + 6) * tall
      text = ''
    }
    for (const letter of read(Buffer.from(line))) {
      if (columnsOf(text + letter) * COLUMN * wide > width) put()
      text += letter
    }
    put()
    line = []
  }

  while (at < bytes.length) {
    const command = bytes.subarray(at, at + 2).toString('hex')
    if (bytes[at] === 0x0a) feed()
    else if (command === '1b40') style = { wide: 1, tall: 1, isBold: false, align: 0 }
    else if (command === '1b45') style.isBold = bytes[at + 2] === 1
    else if (command === '1b61') style.align = bytes[at + 2]
    else if (command === '1b4a') y += bytes[at + 2]
    else if (command === '1d21') Object.assign(style, { wide: (bytes[at + 2] >> 4) + 1, tall: (bytes[at + 2] & 15) + 1 })
    else if (command === '1d76') {
      const [columns, rows] = [bytes.readUInt16LE(at + 4), bytes.readUInt16LE(at + 6)]
      marks.push({ x: (width - columns * 8) / 2, y, bytes: bytes.subarray(at + 8, at + 8 + columns * rows), columns, rows })
      y += rows
      at += 8 + columns * rows
      continue
    } else if (bytes[at] !== 0x0d) line.push(bytes[at])
    at += bytes[at] < 0x1b || bytes[at] > 0x1d ? 1 : command === '1b40' ? 2 : 3
  }
  return { width, height: y, marks }
}

// ——— CPCL ———

function readCpcl(bytes: Buffer): Sheet[] {
  const sheets: Sheet[] = []
  let sheet: Sheet = { width: 0, height: 0, marks: [] }
  let offset = 0
  let style = { wide: 1, tall: 1, isBold: false, align: 'LEFT' }
  for (const line of read(bytes).split('\r\n')) {
    const [name, ...values] = line.split(' ')
    const [first, second, third, fourth, fifth] = values.map(Number)
    if (name === '!') {
      sheet = { width: 576, height: fourth, marks: [] }
      offset = first
      style = { wide: 1, tall: 1, isBold: false, align: 'LEFT' }
    } else if (name === 'PAGE-WIDTH') sheet.width = first
    else if (name === 'SETBOLD') style.isBold = first > 0
    else if (name === 'SETMAG') Object.assign(style, { wide: first, tall: second })
    else if (/^(LEFT|CENTER|RIGHT)$/.test(name)) style.align = name
    else if (name === 'T') {
      const text = values.slice(4).join(' ')
      const free = sheet.width - columnsOf(text) * COLUMN * style.wide
      sheet.marks.push({
        ...style,
        x: style.align === 'LEFT' ? third + offset : style.align === 'RIGHT' ? free : free / 2,
        y: fourth,
        text,
      })
    } else if (name === 'B') sheet.marks.push({ x: fifth + offset, y: Number(values[5]), height: fourth, value: values.slice(6).join(' ') })
    else if (name === 'EG') sheet.marks.push({ x: third, y: fourth, columns: first, rows: second, bytes: Buffer.from(values[4], 'hex') })
    else if (name === 'FORM') sheet.isLast = true
    else if (name === 'PRINT') sheets.push(sheet)
  }
  return sheets
}

// ——— drawing ———

const escaped = (text: string) => text.replace(/[&<>"]/g, (letter) => `&#${letter.charCodeAt(0)};`)

export function drawPrintout(bytes: Buffer): string {
  const sheets = sheetsOf(bytes).map(({ width, height, marks, isLast }) => {
    const drawing = marks.map((mark) => ('text' in mark ? textMark(mark) : 'value' in mark ? barsMark(mark) : pictureMark(mark))).join('')
    return `<svg viewBox="0 0 ${width} ${height}" width="${width / 2}" height="${height / 2}" style="${isLast ? 'border-bottom: 4px dashed #ccc' : ''}">${drawing}</svg>`
  })
  return `<!doctype html><meta charset="utf-8"><style>body{margin:8px;width:max-content}svg{display:block;font:${LETTER}px monospace}</style>${sheets.join('')}`
}

function textMark({ x, y, text, wide, tall, isBold }: Text): string {
  const length = columnsOf(text) * COLUMN
  return `<text transform="translate(${x} ${y}) scale(${wide} ${tall})" y="20" textLength="${length}" lengthAdjust="spacingAndGlyphs" xml:space="preserve"${isBold ? ' font-weight="700"' : ''}>${escaped(text)}</text>`
}

/** Widths of bars and gaps in Code 128, by value; 104 begins a text, 106 ends it. */
const CODE_128 =
  '212222 222122 222221 121223 121322 131222 122213 122312 132212 221213 221312 231212 112232 122132 122231 113222 123122 123221 223211 221132 221231 213212 223112 312131 311222 321122 321221 312212 322112 322211 212123 212321 232121 111323 131123 131321 112313 132113 132311 211313 231113 231311 112133 112331 132131 113123 113321 133121 313121 211331 231131 213113 213311 213131 311123 311321 331121 312113 312311 332111 314111 221411 431111 111224 111422 121124 121421 141122 141221 112214 112412 122114 122411 142112 142211 241211 221114 413111 241112 134111 111242 121142 121241 114212 124112 124211 411212 421112 421211 212141 214121 412121 111143 111341 131141 114113 114311 411113 411311 113141 114131 311141 411131 211412 211214 211232 2331112'.split(
    ' ',
  )

function barsMark({ x, y, value, height }: Bars): string {
  const values = [104, ...Array.from(value, (letter) => letter.charCodeAt(0) - 32)]
  const check = values.reduce((sum, code, index) => sum + code * Math.max(1, index), 0) % 103
  let left = x
  return [...values, check, 106]
    .flatMap((code) => Array.from(CODE_128[code] ?? '', Number))
    .map((width, index) => {
      left += width
      return index % 2 ? '' : `<rect x="${left - width}" y="${y}" width="${width}" height="${height}"/>`
    })
    .join('')
}

function pictureMark({ x, y, bytes, columns, rows }: Picture): string {
  let path = ''
  for (let row = 0; row < rows; row++) {
    for (let dot = 0; dot < columns * 8; dot++)
      if (bytes[row * columns + (dot >> 3)] & (0x80 >> (dot & 7))) path += `M${dot} ${row}h1v1h-1z`
  }
  return `<path transform="translate(${x} ${y})" d="${path}"/>`
}
