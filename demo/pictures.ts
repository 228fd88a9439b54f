import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import type { Context } from 'hono'

/**
 * Serves the pictures of the demo shop, drawn on request: `/v3/pictures/goods/<icon>-<1 to 3>.svg` shows goods from three
 * sides, `/v3/pictures/text/<colour>/<text>.svg` a word on a coloured background, `/v3/pictures/code/<text>.svg` a text as QR
 * code. `/v3/pictures/clip.mp4` is the only video.
 */
export async function pictures(c: Context): Promise<Response> {
  const path = c.req.param('path')!
  if (path === 'clip.mp4') return c.req.url.includes('?vframe') ? videoCover(c) : clip(c)
  const [, icon, side] = /^goods\/([\w-]+)-(\d)\.svg$/.exec(path) ?? []
  const [, colour, text] = /^text\/(\w+)\/(.*)\.svg$/.exec(path) ?? []
  const [, code] = /^code\/(.*)\.svg$/.exec(path) ?? []
  const svg = icon ? drawGoods(icon, Number(side)) : code ? await drawCode(code) : colour && drawText(colour, text)
  return svg ? c.body(svg, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=86400' }) : c.notFound()
}

const GROUNDS = ['fdf0e3', 'e9f5ec', 'eaf1fd', 'fdeceb', 'f3effc', 'fef7da', 'e6f5f6']
const SIDES = [
  '<use href="#i" x="40" y="40" width="120" height="120"/>',
  '<use href="#i" x="22" y="74" width="86" height="86"/><use href="#i" x="94" y="74" width="86" height="86"/><use href="#i" x="58" y="28" width="86" height="86"/>',
  '<use href="#i" x="12" y="22" width="210" height="210" transform="rotate(-14 100 100)"/>',
]
const drawn = new Map<string, string>()
let icons: Record<string, { body: string }> | undefined

function drawGoods(icon: string, side: number): string | undefined {
  const key = `${icon}-${side}`
  if (drawn.has(key)) return drawn.get(key)
  icons ??= (createRequire(import.meta.url)('@iconify-json/fluent-emoji-flat/icons.json') as { icons: typeof icons }).icons!
  if (!icons[icon] || !SIDES[side - 1]) return
  const ground = GROUNDS[[...icon].reduce((sum, letter) => sum + letter.charCodeAt(0), 0) % GROUNDS.length]
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 200"><symbol id="i" viewBox="0 0 32 32">${icons[icon].body}</symbol><rect width="200" height="200" fill="#${ground}"/>${SIDES[side - 1]}</svg>`
  drawn.set(key, svg)
  return svg
}

const drawText = (colour: string, text: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 200"><rect width="200" height="200" fill="#${colour}"/><text x="100" y="100" fill="#fff" font-family="sans-serif" font-size="${text.length > 1 ? 56 : 96}" text-anchor="middle" dominant-baseline="central">${text.replace(/[<&]/g, '')}</text></svg>`

async function writeCode(text: string) {
  const { prepareZXingModule, writeBarcode } = await import('zxing-wasm/writer')
  const wasmBinary = readFileSync(createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm')).buffer as ArrayBuffer
  prepareZXingModule({ overrides: { wasmBinary } })
  return writeBarcode(text, { format: 'QRCode', scale: 6 })
}
const drawCode = async (text: string) => (await writeCode(text)).svg

/** Returns a QR code as a data URL, so that showing it needs no further request. */
export const codePicture = async (text: string): Promise<string> =>
  `data:image/svg+xml;base64,${Buffer.from(await drawCode(text)).toString('base64')}`

/** Returns a QR code as a PNG file in base64. */
export const codeFile = async (text: string): Promise<string> =>
  Buffer.from(await (await writeCode(text)).image!.arrayBuffer()).toString('base64')

/** Serves the picture that is used as the first frame of every video. */
export const videoCover = (c: Context): Response => c.body(drawGoods('clapper-board', 1)!, 200, { 'Content-Type': 'image/svg+xml' })

const clip = (c: Context) => serveFile(c, new Uint8Array(readFileSync(new URL('./goods/clip.mp4', import.meta.url))), 'video/mp4')

/** Serves a file, or only the part that the `Range` header asks for. Phones don't play videos without this. */
export function serveFile(c: Context, file: Uint8Array<ArrayBuffer>, type: string): Response {
  const headers = { 'Content-Type': type, 'Accept-Ranges': 'bytes', 'X-Content-Type-Options': 'nosniff' }
  const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(c.req.header('range') ?? '') ?? []
  if (!from) return c.body(file, 200, headers)
  const end = Math.min(Number(to || file.length - 1), file.length - 1)
  return c.body(file.slice(Number(from), end + 1), 206, { ...headers, 'Content-Range': `bytes ${from}-${end}/${file.length}` })
}
