/** The two bytes of each double-byte GBK character, by its Unicode code. Created when first needed. */
let codes: Uint16Array | undefined

function table(): Uint16Array {
  if (codes) return codes
  const pairs: number[] = []
  for (let lead = 0x81; lead <= 0xfe; lead++) {
    for (let trail = 0x40; trail <= 0xfe; trail++) if (trail !== 0x7f) pairs.push(lead, trail)
  }
  codes = new Uint16Array(0x10000)
  const characters = new TextDecoder('gbk').decode(Uint8Array.from(pairs))
  for (let index = characters.length - 1; index >= 0; index--)
    codes[characters.charCodeAt(index)] = (pairs[index * 2] << 8) | pairs[index * 2 + 1]
  return codes
}

/** Encodes a text in GBK, as printers expect it. Characters that GBK doesn't have become question marks. */
export function gbk(text: string): Uint8Array {
  const bytes: number[] = []
  for (const character of text) {
    const code = character.codePointAt(0)!
    const pair = code < 0x80 ? 0 : code < 0x10000 ? table()[code] : 0
    if (pair) bytes.push(pair >> 8, pair & 0xff)
    else bytes.push(code < 0x80 ? code : 0x3f)
  }
  return Uint8Array.from(bytes)
}

/** Returns how many columns a text takes on paper, which is its number of bytes in GBK. */
export function widthOf(text: string): number {
  let width = 0
  for (const character of text) {
    const code = character.codePointAt(0)!
    width += code >= 0x80 && code < 0x10000 && table()[code] ? 2 : 1
  }
  return width
}
