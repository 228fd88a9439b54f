import { existsSync } from 'node:fs'
import type { AddressInfo } from 'node:net'
import { serve, type ServerType } from '@hono/node-server'
import { chromium, type Browser, type Locator, type Page } from '@playwright/test'
import { Hono } from 'hono'
import { seed } from '../demo/seed'
import { builtApp, supplier } from '../demo/server'

/** Times of the built app on a slow phone: a processor slowed 4 times, 9 Mbit/s and 60 ms to the server. */
const SLOWER = 4
const NETWORK = { offline: false, latency: 60, downloadThroughput: 9e6 / 8, uploadThroughput: 9e6 / 8 }
const ROUNDS = 5

const world = seed()
const staff = world.shops[0].staff[0]
world.sessions.bench = staff.manage_id

const app = new Hono()
app.route('/', supplier(() => world))
app.route('/', builtApp('dist'))
let server!: ServerType
const port = await new Promise<number>((ready) => {
  server = serve({ fetch: app.fetch, port: 0 }, (info) => ready((info as AddressInfo).port))
})
const url = `http://localhost:${port}`
const browser = await chromium.launch(existsSync('/usr/bin/chromium') ? { executablePath: '/usr/bin/chromium' } : {})

const rows: { what: string; reached: string; aim: string }[] = []
const median = (values: number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]
const note = (what: string, values: number[], aim: string, unit = 'ms') => {
  rows.push({ what, reached: `${Math.round(median(values))} ${unit}`, aim })
  console.log(`${what}: ${values.map(Math.round).join(', ')} ${unit}`)
}

async function phone(from: Browser, signedIn: boolean): Promise<{ page: Page; sent: () => number }> {
  const context = await from.newContext({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true, deviceScaleFactor: 3, locale: 'zh-CN' })
  if (signedIn) await context.addInitScript(() => localStorage.setItem('token', 'bench'))
  // The compiler wraps named functions in a helper that pages don't have.
  await context.addInitScript('globalThis.__name = (named) => named')
  const page = await context.newPage()
  const cdp = await context.newCDPSession(page)
  let bytes = 0
  cdp.on('Network.loadingFinished', (event) => (bytes += event.encodedDataLength))
  await cdp.send('Network.enable')
  await cdp.send('Network.emulateNetworkConditions', NETWORK)
  await cdp.send('Emulation.setCPUThrottlingRate', { rate: SLOWER })
  return { page, sent: () => bytes }
}

const firstPaint = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        new PerformanceObserver((list) => {
          const paint = list.getEntriesByName('first-contentful-paint')[0]
          if (paint) resolve(paint.startTime)
        }).observe({ type: 'paint', buffered: true })
      }),
  )

/** From the tap on a button until the frame that shows `selector`. */
async function tapUntil(page: Page, button: Locator, selector: string): Promise<number> {
  // A tap by place alone: looking for the button would take the page's time.
  const { x, y, width, height } = (await button.boundingBox())!
  await page.evaluate((wanted) => {
    addEventListener(
      'pointerdown',
      ({ timeStamp }) => {
        const look = () => {
          const isShown = [...document.querySelectorAll(wanted)].some((found) => found.checkVisibility())
          requestAnimationFrame(isShown ? () => setTimeout(() => Object.assign(globalThis, { shownAfter: performance.now() - timeStamp })) : look)
        }
        look()
      },
      { once: true, capture: true },
    )
  }, selector)
  await page.touchscreen.tap(x + width / 2, y + height / 2)
  const shown = await page.waitForFunction(() => (globalThis as { shownAfter?: number }).shownAfter)
  return (await shown.jsonValue())!
}

async function repeat(work: () => Promise<number>): Promise<number[]> {
  const values = []
  for (let round = 0; round < ROUNDS; round++) values.push(await work())
  return values
}

const sizes: number[] = []
note(
  'login page painted',
  await repeat(async () => {
    const { page, sent } = await phone(browser, false)
    await page.goto(url)
    const time = await firstPaint(page)
    await page.waitForLoadState('networkidle')
    sizes.push(sent() / 1000)
    await page.context().close()
    return time
  }),
  '700 ms',
)
note('login page sent', sizes, '120 KB', 'KB')

const { page } = await phone(browser, true)
await page.goto(url)
await page.waitForLoadState('networkidle')
note(
  'workbench painted at a later start',
  await repeat(async () => {
    await page.goto('about:blank')
    await page.goto(url)
    const time = await firstPaint(page)
    await page.waitForLoadState('networkidle')
    return time
  }),
  '700 ms',
)

note(
  'goods tab with its first rows',
  await repeat(async () => {
    await page.goto('about:blank')
    await page.goto(url)
    // The user has looked round.
    await page.waitForTimeout(2000)
    return tapUntil(page, page.getByRole('button', { name: '商品', exact: true }), 'article')
  }),
  '300 ms',
)

await browser.close()
server.close()
console.table(rows)
process.exit(0)
