const LONGEST_EDGE = 1600
/** Long screenshots and pictures of goods' details keep this width, or nobody could read them. */
const SHORTEST_EDGE = 800
/** Types that can be uploaded as they are. Pictures of other types are always converted to JPEG, even small ones. */
const KINDS = ['image/jpeg', 'image/png', 'image/gif', 'image/webp']

/** Shrinks a photo for uploading over a phone's network. Rejects if the file isn't a picture. */
export async function shrink(file: File): Promise<Blob> {
  const picture = await createImageBitmap(file)
  const { width, height } = picture
  const scale = Math.min(1, Math.max(LONGEST_EDGE / Math.max(width, height), SHORTEST_EDGE / Math.min(width, height)))
  const isKnown = KINDS.includes(file.type)
  const isLight = isKnown && scale === 1 && file.size < 300_000
  // Drawing an animated GIF would keep only one frame.
  if (isLight || file.type === 'image/gif') return file

  const canvas = document.createElement('canvas')
  canvas.width = width * scale
  canvas.height = height * scale
  const context = canvas.getContext('2d')!
  // By default, browsers skip pixels, and small print on a large photo breaks up.
  context.imageSmoothingQuality = 'high'
  // JPEG has no transparency: without a white background, transparent parts would turn black.
  context.fillStyle = '#fff'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  picture.close()
  const shrunk = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', 0.82))
  return shrunk && (!isKnown || shrunk.size < file.size) ? shrunk : file
}
