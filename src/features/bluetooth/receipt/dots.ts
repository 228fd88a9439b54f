const SIDE = 240

const cache = new Map<string, Promise<Uint8Array | undefined>>()

/** Converts a picture into black and white dots for printers, 240 × 240. `undefined`: the picture can't be loaded. */
export function dotsOf(source: string): Promise<Uint8Array | undefined> {
  const dots = cache.get(source) ?? convert(source).catch(() => void cache.delete(source))
  cache.set(source, dots)
  return dots
}

async function convert(source: string): Promise<Uint8Array> {
  const picture = new Image()
  // Without this, the browser doesn't allow reading the pixels of pictures from other hosts.
  picture.crossOrigin = 'anonymous'
  picture.src = source
  await picture.decode()
  const context = Object.assign(document.createElement('canvas'), { width: SIDE, height: SIDE }).getContext('2d')!
  context.fillStyle = '#fff'
  context.fillRect(0, 0, SIDE, SIDE)
  context.drawImage(picture, 0, 0, SIDE, SIDE)
  const { data } = context.getImageData(0, 0, SIDE, SIDE)
  const dots = new Uint8Array((SIDE * SIDE) / 8)
  for (let dot = 0; dot < SIDE * SIDE; dot++) {
    const [red, green, blue] = data.subarray(dot * 4)
    if (red * 0.299 + green * 0.587 + blue * 0.114 < 128) dots[dot >> 3] |= 0x80 >> (dot & 7)
  }
  return dots
}
