import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { extname, join, normalize } from 'node:path'
import { brotliCompress, constants } from 'node:zlib'
import { promisify } from 'node:util'
import { Hono } from 'hono'
import { proxy } from 'hono/proxy'
import { devicePages } from './devices/devices'
import { frugal } from './frugal'
import { readParams } from './requestParams'
import { Answer, Refusal, type Call, type ServerRoute } from './handlers'
import { routes } from './routes'
import { paymentService } from './settings/sms'
import { storedFile } from './media/files'
import { pictures } from './pictures'
import { findPlaces } from './place/map'
import { mapTile } from './place/tiles'
import { courierRoute } from './retail/route'
import { runTransaction } from './transaction'
import { sharedPage } from './share/page'
import { salesmanCode } from './session/salesmanCode'
import { localTime, type World } from './world'

const API = '/v3/manageApp'

/**
 * Creates the supplier's server. `world` is called for every request, so that a test can replace the data. Answers are delayed
 * by `delay` milliseconds, and leave out all optional fields while `isFrugal` returns true.
 */
export function supplier(
  world: () => World,
  { written = () => {}, delay = () => Number(process.env.DELAY) || 0, isFrugal = () => Boolean(process.env.FRUGAL) } = {},
): Hono {
  const app = new Hono()
  const table = new Map(routes.map((route) => [`${route.method} ${route.path}`, route]))

  app.use(async (_, next) => {
    await next()
    if (delay()) await new Promise((resolve) => setTimeout(resolve, delay()))
  })
  app.get('/v3/pictures/:path{.+}', pictures)
  app.get('/places', findPlaces)
  app.get('/tiles/:z/:x/:y', mapTile)
  app.get('/v3/share/:key', (c) => sharedPage(c, world()))
  app.get('/v3/route/:id', (c) => courierRoute(c, world()))
  app.route('/', devicePages(world))
  app.route('/', paymentService(world, written))
  app.get('/v3/files/:name', (c) => storedFile(c, world()))
  app.get(`${API}/salesman/qrcode`, (c) => salesmanCode(c, world()))
  app.all(`${API}/*`, async (c) => {
    const path = c.req.path.slice(API.length)
    const route = table.get(`${c.req.method} ${path}`)
    if (!route) return c.json({ code: 404, msg: `接口不存在：${path}`, data: null }, 404)
    try {
      const answer = await answerTo(route, c.req.raw, world())
      if (route.method === 'POST') written()
      return c.json(isFrugal() ? { ...answer, data: frugal(path, answer.data) } : answer)
    } catch (error) {
      if (error instanceof Refusal) return c.json({ code: error.code, msg: error.msg, data: error.data })
      console.error(error)
      // Most likely the handler has read a field that the request lacks.
      if (error instanceof TypeError) return c.json({ code: 500, msg: '提交的内容不完整', data: null })
      return c.json({ code: 500, msg: '服务器内部错误', data: null }, 500)
    }
  })
  return app
}

async function answerTo(route: ServerRoute, request: Request, world: World) {
  const token = request.headers.get('authorization') ?? ''
  const params = await readParams(request)
  const handle = (world: World) => {
    const manageId = world.sessions[token]
    const shop = world.shops.find((row) => row.staff.some((staff) => staff.manage_id === manageId))
    const staff = shop?.staff.find((row) => row.manage_id === manageId)
    if (!route.open && (!shop || !staff)) throw new Refusal('登录已失效，请重新登录', 1001)
    return route.handler(params, { world, shop, staff, token, origin: new URL(request.url).origin, now: localTime() } as Call)
  }
  const answer = await (route.method === 'POST' ? runTransaction(world, handle) : handle(world))
  const { data, more } = answer instanceof Answer ? answer : new Answer(answer, {})
  return { code: 0, msg: '操作成功', data, ...more }
}

/** Forwards the app's requests to a supplier's own server. */
export function forward(address: string): Hono {
  const app = new Hono()
  app.on('ALL', ['/v3/*', '/places', '/tiles/*'], (c) => {
    const { pathname, search } = new URL(c.req.url)
    const target = address.replace(/\/*$/, '') + pathname + search
    // Redirects are passed on to the phone, not followed here.
    return proxy(target, { ...c.req, headers: { ...c.req.header(), host: undefined }, redirect: 'manual' })
  })
  return app
}

const TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.webmanifest': 'application/manifest+json',
  '.woff2': 'font/woff2',
}
const PACKED = /\.(css|html|js|json|svg|wasm|webmanifest)$/
const pack = promisify(brotliCompress)

function fileOf(path: string): string | undefined {
  try {
    return path === '/' ? '/index.html' : normalize(decodeURIComponent(path))
  } catch {
    return undefined
  }
}

/**
 * Serves the built app. Files are compressed once and kept in memory, because phones and their networks are slow. `head` is
 * inserted at the start of the page's `<head>`.
 */
export function builtApp(folder: string, head = ''): Hono {
  const files = new Map<string, Promise<{ body: Buffer; packed?: Buffer; tag: string }>>()
  const load = async (path: string) => {
    const file = await readFile(join(folder, path))
    const body = head && path === '/index.html' ? Buffer.from(String(file).replace('<head>', () => `<head>${head}`)) : file
    const packed = PACKED.test(path) ? await pack(body, { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } }) : undefined
    return { body, packed, tag: `"${createHash('sha1').update(body).digest('base64url')}"` }
  }

  const app = new Hono()
  app.get('*', async (c) => {
    const path = fileOf(c.req.path)
    if (!path) return c.text('Not found', 404)
    if (!files.has(path)) files.set(path, load(path))
    const file = await files.get(path)!.catch(() => undefined)
    if (!file) {
      files.delete(path)
      return c.text('Not found', 404)
    }
    const headers: Record<string, string> = {
      'Content-Type': TYPES[extname(path)] ?? 'application/octet-stream',
      'Cache-Control': path.startsWith('/assets/') ? 'max-age=31536000, immutable' : 'no-cache',
      ETag: file.tag,
      Vary: 'Accept-Encoding',
      'X-Content-Type-Options': 'nosniff',
    }
    if (c.req.header('if-none-match') === file.tag) return c.body(null, 304, headers)
    if (file.packed && c.req.header('accept-encoding')?.includes('br')) {
      return c.body(new Uint8Array(file.packed), 200, { ...headers, 'Content-Encoding': 'br' })
    }
    return c.body(new Uint8Array(file.body), 200, headers)
  })
  return app
}
