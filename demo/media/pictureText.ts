/** Returns the description stored in a PNG file. The demo's text recognition takes it for the text in the picture. */
export function textIn(picture: Buffer): string {
  for (let at = 8; at + 12 <= picture.length; at += 12 + picture.readUInt32BE(at)) {
    const [size, kind] = [picture.readUInt32BE(at), picture.toString('latin1', at + 4, at + 8)]
    const [keyword, , , , , text] = picture
      .subarray(at + 8, at + 8 + size)
      .toString('utf8')
      .split('\0')
    if (kind === 'iTXt' && keyword === 'Description') return text ?? ''
  }
  return ''
}
