import type { IncomingMessage } from 'node:http'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Duplex } from 'node:stream'
import { Hono } from 'hono'
import { WebSocketServer, type WebSocket } from 'ws'
import type { World } from '../world'
import { drawPrintout, printedText } from './paper'
import { addPrintout } from './printouts'

const serial = (short: string) => `0000${short}-0000-1000-8000-00805f9b34fb`

/** The demo's Bluetooth devices, as a phone finds them. */
export const DEVICES = [
  {
    id: 'receipts',
    name: 'MPT-80',
    label: '小票打印机',
    services: [
      {
        uuid: serial('18f0'),
        characteristics: [
          { uuid: serial('2af0'), notify: true },
          { uuid: serial('2af1'), write: true },
        ],
      },
    ],
  },
  {
    id: 'labels',
    name: 'TQ200B-60',
    label: '标签打印机',
    services: [
      {
        uuid: serial('ff00'),
        characteristics: [
          { uuid: serial('ff02'), write: true },
          { uuid: serial('ff01'), notify: true },
        ],
      },
    ],
  },
  {
    id: 'scale',
    name: 'SCALE-30',
    label: '电子秤',
    services: [{ uuid: serial('ffe0'), characteristics: [{ uuid: serial('ffe1'), notify: true }] }],
  },
]

/** After a pause of this many milliseconds, new data starts a new printout. */
const PAUSE = 2000
/** A scale reports ten times a second. */
const READING = 100

const sockets = new WebSocketServer({ noServer: true })
const linked = new Map<string, Set<WebSocket>>(DEVICES.map(({ id }) => [id, new Set()]))
const switchedOff = new Set<string>()

/** Returns the listener for the server's `upgrade` event. It connects phones to the devices. */
export const deviceSockets = (world: () => World) => (request: IncomingMessage, socket: Duplex, head: Buffer) => {
  const id = /^\/devices\/(\w+)$/.exec(request.url ?? '')?.[1] ?? ''
  if (!linked.has(id)) return
  sockets.handleUpgrade(request, socket, head, (phone) => {
    linked.get(id)!.add(phone)
    phone.on('close', () => linked.get(id)!.delete(phone))
    if (id === 'scale') weigh(phone, world)
    else print(phone, DEVICES.find((device) => device.id === id)!.name, world)
  })
}

function weigh(phone: WebSocket, world: () => World): void {
  const reading = setInterval(() => phone.send(Buffer.from(`  ${world().weight}\r\n`)), READING)
  phone.on('close', () => clearInterval(reading))
}

function print(phone: WebSocket, printer: string, world: () => World): void {
  let sheet = { bytes: '' }
  let last = 0
  phone.on('message', (data: Buffer) => {
    if (Date.now() - last > PAUSE) sheet = addPrintout(world(), { printer, bytes: '' }) as { bytes: string }
    last = Date.now()
    sheet.bytes += data.toString('latin1')
    phone.send('ok')
  })
}

/** Switches a device on or off. Switching it off drops its connections, and no phone can connect until it is on again. */
export function switchDevice(name: string, isOn: boolean): void {
  const id = DEVICES.find((device) => device.name === name)!.id
  if (isOn) return void switchedOff.delete(id)
  switchedOff.add(id)
  for (const phone of linked.get(id)!) phone.terminate()
}

export const switchAllOn = () => switchedOff.clear()

/** Returns everything that a Bluetooth printer has printed, line by line. */
export const printedBy = (world: World, printer: string): string[] =>
  world.printouts.filter((row) => row.printer === printer && row.bytes).flatMap(({ bytes }) => printedText(Buffer.from(bytes!, 'latin1')))

/** Serves the page that shows all printouts and sets the weight on the scale. */
export function devicePages(world: () => World): Hono {
  const app = new Hono()
  app.get('/devices', (c) => c.html(readFileSync(join(import.meta.dirname, 'page.html'), 'utf8')))
  app.get('/devices/offered', (c) => c.json(DEVICES.filter(({ id }) => !switchedOff.has(id))))
  app.get('/devices/state', (c) => {
    const { weight, printouts } = world()
    const devices = DEVICES.map(({ id, name, label }) => ({ name, label, isOn: !switchedOff.has(id), phones: linked.get(id)!.size }))
    return c.json({
      devices,
      weight,
      printouts: printouts
        .map(({ id, created, printer, bytes, html }) => ({ id, created, printer, size: (bytes ?? html ?? '').length }))
        .reverse(),
    })
  })
  app.get('/devices/printouts/:id', (c) => {
    const printout = world().printouts.find(({ id }) => id === Number(c.req.param('id')))
    if (!printout) return c.notFound()
    // Scripts in a printed document must not run here.
    c.header('Content-Security-Policy', "sandbox allow-same-origin; script-src 'none'")
    return c.html(printout.html ?? drawPrintout(Buffer.from(printout.bytes!, 'latin1')))
  })
  app.post('/devices/weight', async (c) => {
    world().weight = String(Number(await c.req.text()) || 0)
    return c.body(null, 204)
  })
  app.post('/devices/:name/:state{on|off}', (c) => {
    if (DEVICES.some(({ name }) => name === c.req.param('name'))) switchDevice(c.req.param('name'), c.req.param('state') === 'on')
    return c.body(null, 204)
  })
  return app
}

/** Returns the script that every page of the app starts with, so that it finds the demo's devices. */
export const phoneDevices = () => `<script>${readFileSync(join(import.meta.dirname, 'phone.js'), 'utf8')}</script>`
