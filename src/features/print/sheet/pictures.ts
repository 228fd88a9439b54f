import { fetchContent } from '@/kit/picture'
import css from './sheet.css?raw'

const WIDTH = 1190
/** The largest canvas that phones can draw, in pixels. */
const PIXELS = 16_000_000

/** Draws pages into a picture, one below the other. If they exceed the size of one canvas, several pictures are returned. */
export async function picturesOf(pages: HTMLElement[]): Promise<Blob[]> {
  const pictureCache = new Map<string, Promise<string>>()
  const sheets = pages.map((page) => ({ page, height: Math.round((WIDTH * page.offsetHeight) / page.offsetWidth) }))
  const groups: (typeof sheets)[] = []
  let left = 0
  for (const sheet of sheets) {
    left -= sheet.height
    if (left < 0) {
      groups.push([])
      left = Math.floor(PIXELS / WIDTH) - sheet.height
    }
    groups.at(-1)!.push(sheet)
  }
  const pictures: Blob[] = []
  for (const group of groups) {
    const canvas = document.createElement('canvas')
    Object.assign(canvas, { width: WIDTH, height: group.reduce((sum, { height }) => sum + height, 0) })
    const pen = canvas.getContext('2d')!
    pen.fillStyle = '#fff'
    pen.fillRect(0, 0, canvas.width, canvas.height)
    let top = 0
    for (const { page, height } of group) {
      pen.drawImage(await renderPage(page, pictureCache), 0, top, WIDTH, height)
      top += height
    }
    pictures.push(
      await new Promise<Blob>((resolve, reject) =>
        canvas.toBlob((blob) => (blob ? resolve(blob) : reject(new Error('no picture'))), 'image/png'),
      ),
    )
  }
  return pictures
}

/** Draws a page by putting its HTML into an SVG. An SVG image can't load anything, so all pictures are inlined as data URLs. */
async function renderPage(page: HTMLElement, pictureCache: Map<string, Promise<string>>): Promise<HTMLImageElement> {
  const copy = page.cloneNode(true) as HTMLElement
  await Promise.all(
    Array.from(copy.querySelectorAll('img'), async (image) => {
      if (!pictureCache.has(image.src))
        pictureCache.set(
          image.src,
          dataOf(image.src).catch(() => ''),
        )
      const data = await pictureCache.get(image.src)!
      // Otherwise Safari draws the page without the images that it hasn't decoded yet.
      image.decoding = 'sync'
      if (data) image.src = data
      else image.removeAttribute('src')
    }),
  )
  const [across, down] = [page.offsetWidth, page.offsetHeight]
  const markup = new XMLSerializer().serializeToString(copy)
  // The SVG has the page's own size and the canvas enlarges it, because Safari doesn't scale HTML inside an SVG.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${across}" height="${down}"><foreignObject width="${across}" height="${down}"><style xmlns="http://www.w3.org/1999/xhtml">${css}</style>${markup}</foreignObject></svg>`
  const image = new Image()
  image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`
  await image.decode()
  return image
}

async function dataOf(address: string): Promise<string> {
  if (address.startsWith('data:')) return address
  const response = await fetchContent(address, { signal: AbortSignal.timeout(10_000) })
  if (!response.ok) throw new Error(`HTTP ${response.status}`)
  const picture = await response.blob()
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result as string)
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(picture)
  })
}
