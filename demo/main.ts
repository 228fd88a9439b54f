import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:https'
import { dirname, join } from 'node:path'
import { serve } from '@hono/node-server'
import { Hono } from 'hono'
import { deviceSockets, phoneDevices } from './devices/devices'
import { builtApp, forward, supplier } from './server'
import { seed } from './seed'
import { withFreshOrders } from './sorting/seed'
import { dictation } from './speech/service'
import type { World } from './world'

const { PORT = '8080', SUPPLIER_URL, TLS_CERT, TLS_KEY = TLS_CERT, DEMO_STATE = '.demo/state.json', DIST = 'dist' } = process.env

let world: World
const app = new Hono()
app.route('/', SUPPLIER_URL ? forward(SUPPLIER_URL) : demoSupplier())
// With a real supplier, no other site may embed the app in a frame: it could trick users into tapping buttons that they don't see.
if (SUPPLIER_URL)
  app.use(async (c, next) => {
    await next()
    c.header('X-Frame-Options', 'SAMEORIGIN')
  })
app.route('/', builtApp(DIST, SUPPLIER_URL ? '' : phoneDevices()))

const tls = TLS_CERT && TLS_KEY ? { createServer, serverOptions: { cert: readFileSync(TLS_CERT), key: readFileSync(TLS_KEY) } } : {}
const server = serve({ fetch: app.fetch, port: Number(PORT), ...tls }, () => {
  console.log(`\n  Varnelo订货  ${TLS_CERT ? 'https' : 'http'}://localhost:${PORT}\n`)
  if (SUPPLIER_URL) console.log(`  Requests go to ${SUPPLIER_URL}\n`)
  else
    console.log(
      '  demo   super administrator\n  clerk  salesman\n  sales8 salesman who looks after two warehouses\n  norole staff without a role\n  multi  one person in two shops\n  Password of all: demo1234\n\n  Printers and a scale: /devices\n',
    )
})
if (!SUPPLIER_URL)
  server.on('upgrade', dictation).on(
    'upgrade',
    deviceSockets(() => world),
  )
server.once('error', (error: NodeJS.ErrnoException) => {
  if (error.code !== 'EADDRINUSE') throw error
  console.error(`\n  Port ${PORT} is taken. Start on another one: PORT=${Number(PORT) + 1} npm start\n`)
  process.exit(1)
})

/** The demo shop, kept in a file so that a restart loses nothing. It starts afresh when the seed has changed. */
function demoSupplier(): Hono {
  const edition = editionOf(import.meta.dirname)
  world = loadWorld(edition) ?? seed()
  let due: NodeJS.Timeout | undefined
  const save = () => {
    clearTimeout(due)
    due = undefined
    mkdirSync(dirname(DEMO_STATE), { recursive: true })
    writeFileSync(`${DEMO_STATE}.new`, JSON.stringify({ edition, world }))
    renameSync(`${DEMO_STATE}.new`, DEMO_STATE)
  }
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.once(signal, () => {
      // Requests that only read can store something, too, like the key of a link, but don't schedule a save.
      save()
      process.exit()
    })
  }
  return supplier(() => withFreshOrders(world), { written: () => (due ??= setTimeout(save, 300)) })
}

function loadWorld(edition: string): World | undefined {
  if (!existsSync(DEMO_STATE)) return
  try {
    const state = JSON.parse(readFileSync(DEMO_STATE, 'utf8')) as { edition: string; world: World }
    if (state.edition === edition) return state.world
  } catch {
    // an unreadable file counts as none
  }
  console.log('\n  The demo shop has changed since the last start: it starts afresh.')
}

/** Returns a hash of all files that define the demo shop's data. It changes when one of them changes. */
function editionOf(folder: string): string {
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter(
    (path) => /(seed|tables|catalogue|world)\.ts$|^ledger/.test(path) && path.endsWith('.ts'),
  )
  const hash = createHash('sha1')
  for (const path of files.sort()) hash.update(readFileSync(join(folder, path)))
  return hash.digest('hex')
}
