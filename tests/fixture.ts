import { serve, type ServerType } from '@hono/node-server'
import { expect, test as base, type Locator, type Page } from '@playwright/test'
import { Hono } from 'hono'
import type { AddressInfo } from 'node:net'
import { today } from '@/common/dates'
import { seed } from '../demo/seed'
import { deviceSockets, phoneDevices, printedBy, switchAllOn, switchDevice } from '../demo/devices/devices'
import { builtApp, supplier } from '../demo/server'
import { dictation } from '../demo/speech/service'
import type { World } from '../demo/world'

export { expect }

/** A newly filled shop, and the day that it was filled for. */
let fresh: { day: string; world: World } | undefined
let world: World
let delay = 0
let isFrugal = false

/** A demo supplier for one test: the app asks it, and the test reads and sets its records directly. */
export class Demo {
  readonly world = world
  readonly shop = world.shops[0]

  /** How long every answer takes from now on, in milliseconds. */
  set delay(milliseconds: number) {
    delay = milliseconds
  }

  /** Whether replies leave out all fields that `demo/frugal.txt` allows to be missing. */
  set frugal(on: boolean) {
    isFrugal = on
  }

  constructor(
    private page: Page,
    readonly url: string,
  ) {}

  /** Returns everything that a Bluetooth printer has printed, line by line. */
  printed = (printer: string) => printedBy(this.world, printer)

  /** Switches a printer or scale on or off. Switching it off drops its connection. */
  switch = switchDevice

  /** Starts the app with a page, as a signed-in member of the staff. */
  async open(route = '', username = 'demo'): Promise<void> {
    const staff = this.world.shops.flatMap((shop) => shop.staff).find((row) => row.username === username)!
    const token = `test-${staff.manage_id}`
    this.world.sessions[token] = staff.manage_id
    await this.page.addInitScript((value) => {
      // Blank pages and sandboxed frames have no storage. The token is only set at the first start, so that signing out later works.
      if (location.protocol === 'about:' || window !== window.top || localStorage.started) return
      localStorage.setItem('token', value)
      localStorage.started = '1'
    }, token)
    // If the app is already running, a new hash doesn't reload it, and the test would still see the previous page.
    if (this.page.url() !== 'about:blank') await this.page.goto('about:blank')
    await this.page.goto(`${this.url}/#/${route}`)
  }
}

export const test = base.extend<{ demo: Demo; mistakes: void }, { server: string }>({
  server: [
    // eslint-disable-next-line no-empty-pattern
    async ({}, use) => {
      const app = new Hono()
      app.route(
        '/',
        supplier(() => world, { delay: () => delay, isFrugal: () => isFrugal }),
      )
      app.route('/', builtApp(process.env.DIST ?? 'dist', phoneDevices()))
      let server!: ServerType
      const port = await new Promise<number>((resolve) => {
        server = serve({ fetch: app.fetch, port: 0 }, (info) => resolve((info as AddressInfo).port))
        server.on('upgrade', dictation).on(
          'upgrade',
          deviceSockets(() => world),
        )
      })
      await use(`http://localhost:${port}`)
      server.close()
    },
    { scope: 'worker' },
  ],
  demo: async ({ page, server }, use) => {
    if (fresh?.day !== today()) fresh = { day: today(), world: seed() }
    world = structuredClone(fresh.world)
    delay = 0
    isFrugal = false
    switchAllOn()
    await use(new Demo(page, server))
  },
  /** Fails the test if a page throws or logs an error. */
  mistakes: [
    async ({ context }, use) => {
      const errors: string[] = []
      context.on('weberror', (error) => errors.push(error.error().message))
      context.on('console', (message) => {
        if (message.type() === 'error' && !message.text().startsWith('Failed to load resource')) errors.push(message.text())
      })
      await use()
      expect(errors).toEqual([])
    },
    { auto: true },
  ],
})

/** The text of the last toast. */
export const toastOf = (page: Page) => page.getByRole('alert')

/** The page that is shown. The pages beneath it stay in the document. */
export const top = (page: Page) => page.locator('.page-layer:not(.covered)')

export const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** Says yes to the question on screen. */
export const agree = (page: Page) => page.getByRole('alertdialog').getByRole('button', { name: '确定' }).tap()

/** The server handles the next request to this path, but its reply gets lost. */
export const loseAnswer = (page: Page, path: string) =>
  page.route(
    `**${path}`,
    async (route) => {
      await route.fetch()
      await route.abort()
    },
    { times: 1 },
  )

/** Holds back all requests to this path until the returned function is called. */
export async function holdAnswers(page: Page, path: string): Promise<() => void> {
  let release = () => {}
  const free = new Promise<void>((resolve) => (release = resolve))
  await page.route(`**${path}*`, async (route) => {
    await free
    await route.continue()
  })
  return release
}

/** Picks a device on its settings page. */
export async function connect(page: Page, device: string): Promise<void> {
  await button(page, '搜索设备').last().tap()
  await page.getByRole('dialog').getByRole('button', { name: device }).tap()
  await expect(page.getByText(`设备名称: ${device}`)).toBeVisible()
}

/** Leaves the phone without a camera: the scanner takes a typed code instead. */
export const withoutCamera = (page: Page) =>
  page.addInitScript(() => (navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('', 'NotFoundError'))))

export async function typeCode(page: Page, code: string): Promise<void> {
  await page.getByPlaceholder('也可在此输入条码').fill(code)
  await page.getByPlaceholder('也可在此输入条码').press('Enter')
}

/** Drags a row to the left, as a thumb does. */
export async function swipe(page: Page, target: Locator): Promise<void> {
  // Unlike `boundingBox()`, this waits if the list is just replacing the row.
  const box = await target.evaluate((row) => row.getBoundingClientRect().toJSON() as DOMRect)
  const touch = await page.context().newCDPSession(page)
  const at = (x: number) => [{ x: box.x + x, y: box.y + box.height / 3 }]
  await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: at(300) })
  for (const x of [260, 200, 120]) await touch.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: at(x) })
  await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}
