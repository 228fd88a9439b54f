import { existsSync } from 'node:fs'
import { PurchaseStatus } from '@/features/purchase/purchase.api'
import { OrderStatus } from '@/features/order/status'
import type { AddressInfo } from 'node:net'
import { serve, type ServerType } from '@hono/node-server'
import { chromium, type Browser, type Locator, type Page } from '@playwright/test'
import { Hono } from 'hono'
import { compress } from 'hono/compress'
import { build, type Rolldown } from 'vite'
import { seed } from '../demo/seed'
import { hide } from '../demo/price/shields'
import { builtApp, supplier } from '../demo/server'
import { localTime } from '../demo/world'

/** Measures the built app on a simulated slow phone: a processor slowed 4 times, 9 Mbit/s and 60 ms latency. */
const SLOWER = 4
const NETWORK = { offline: false, latency: 60, downloadThroughput: 9e6 / 8, uploadThroughput: 9e6 / 8 }
const ROUNDS = 5

const world = seed()
const staff = world.shops[0].staff[0]
world.sessions.bench = staff.manage_id
// A long list to scroll through.
const { goods } = world.shops[0]
while (goods.length < 1100) goods.push({ ...goods[goods.length % 300], item_id: ++world.lastId })

const app = new Hono()
/** A page with only a heading, also made with Vue. The login page is compared with it. */
const heading = await build({
  configFile: false,
  logLevel: 'error',
  plugins: [
    {
      name: 'heading',
      resolveId: (id) => (id === 'heading' ? id : undefined),
      load: (id) =>
        id === 'heading' ? "import { createApp, h } from 'vue'; createApp({ render: () => h('h1', '登录') }).mount('#app')" : undefined,
    },
  ],
  build: { write: false, rolldownOptions: { input: 'heading' } },
})
const { code } = (heading as Rolldown.RolldownOutput).output[0]
app.get('/heading', (c) => c.html('<!doctype html><div id="app"></div><script type="module" src="/heading.js"></script>'))
app.get('/heading.js', compress(), (c) => c.body(code, 200, { 'Content-Type': 'text/javascript' }))
app.route(
  '/',
  supplier(() => world),
)
app.route('/', builtApp(process.env.DIST ?? 'dist'))
let server!: ServerType
const port = await new Promise<number>((ready) => {
  server = serve({ fetch: app.fetch, port: 0 }, (info) => ready((info as AddressInfo).port))
})
const url = `http://localhost:${port}`
const browser = await chromium.launch(existsSync('/usr/bin/chromium') ? { executablePath: '/usr/bin/chromium' } : {})

const rows: { what: string; reached: string; yardstick: string; times: string; aim: string }[] = []
const median = (values: number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]

/**
 * Each time is divided by the time of a fixed piece of work in the same browser (`yardstick`): the result hardly depends on the
 * machine.
 */
const note = (what: string, values: Measure[], aim: number) => {
  const times = median(values.map(({ time, yardstick }) => time / yardstick))
  const [time, yardstick] = [median(values.map((value) => value.time)), median(values.map((value) => value.yardstick))]
  rows.push({
    what,
    reached: `${Math.round(time)} ms`,
    yardstick: `${Math.round(yardstick)} ms`,
    times: times.toFixed(2),
    aim: String(aim),
  })
  console.log(
    `${what}: ${times.toFixed(2)} (${values.map((value) => `${Math.round(value.time)}/${Math.round(value.yardstick)}`).join(', ')} ms)`,
  )
}

interface Measure {
  time: number
  yardstick: number
}

async function phone(from: Browser, signedIn: boolean): Promise<{ page: Page; sent: () => number; code: () => number }> {
  const context = await from.newContext({
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
    deviceScaleFactor: 3,
    locale: 'zh-CN',
  })
  if (signedIn) await context.addInitScript(() => localStorage.setItem('token', 'bench'))
  // The compiler wraps named functions in a helper that pages don't have.
  await context.addInitScript('globalThis.__name = (named) => named')
  const page = await context.newPage()
  const cdp = await context.newCDPSession(page)
  let [bytes, code] = [0, 0]
  const scripts = new Set<string>()
  cdp.on('Network.requestWillBeSent', ({ requestId, request }) => /\.(js|css)$/.test(request.url) && scripts.add(requestId))
  cdp.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    bytes += encodedDataLength
    if (scripts.has(requestId)) code += encodedDataLength
  })
  await cdp.send('Network.enable')
  await cdp.send('Network.emulateNetworkConditions', NETWORK)
  await cdp.send('Emulation.setCPUThrottlingRate', { rate: SLOWER })
  return { page, sent: () => bytes, code: () => code }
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
  // Tap by coordinates, because looking for the button would take some of the page's time.
  const { x, y, width, height } = (await button.boundingBox())!
  await page.evaluate((wanted) => {
    Object.assign(globalThis, { shownAfter: undefined })
    addEventListener(
      'pointerdown',
      ({ timeStamp }) => {
        const look = () => {
          const isShown = [...document.querySelectorAll(wanted)].some((found) => found.checkVisibility({ visibilityProperty: true }))
          requestAnimationFrame(
            isShown ? () => setTimeout(() => Object.assign(globalThis, { shownAfter: performance.now() - timeStamp })) : look,
          )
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

async function repeat(work: () => Promise<number>, measure = fixedWork): Promise<Measure[]> {
  const values = []
  for (let round = 0; round < ROUNDS; round++) {
    const yardstick = await measure()
    values.push({ time: await work(), yardstick })
  }
  return values
}

const { page: bare } = await phone(browser, false)
/** The fixed piece of work: builds, styles and measures a table, as a list does with its rows. */
const fixedWork = () =>
  bare.evaluate(() => {
    const start = performance.now()
    for (let round = 0; round < 5; round++) {
      const table = document.createElement('div')
      for (let row = 0; row < 300; row++) {
        const line = table.appendChild(document.createElement('p'))
        line.style.cssText = 'display: flex; gap: 8px; padding: 4px'
        for (const text of JSON.parse(`["行 ${row}", "${row * 7}", "${row % 13}.50"]`))
          line.appendChild(document.createElement('span')).textContent = text
      }
      document.body.appendChild(table)
      table.getBoundingClientRect()
      table.remove()
    }
    return performance.now() - start
  })

/** Opens a page with an empty cache. Returns the time to the first paint in milliseconds and the size in kB. */
async function paintAnew(address: string): Promise<{ time: number; size: number }> {
  const { page, sent } = await phone(browser, false)
  await page.goto(address)
  const time = await firstPaint(page)
  await page.waitForLoadState('networkidle')
  const size = sent() / 1000
  await page.context().close()
  return { time, size }
}

// Warm up the browser and the server, because their first times are longer.
for (let round = 0; round < 3; round++) for (const address of [`${url}/heading`, url]) await paintAnew(address)
for (let round = 0; round < 5; round++) await fixedWork()

const sizes: number[] = []
const login = async () => {
  const { time, size } = await paintAnew(url)
  sizes.push(size)
  return time
}
note('login page painted, by a page with one heading', await repeat(login, async () => (await paintAnew(`${url}/heading`)).time), 1.6)
console.log(`login page sent: ${Math.round(median(sizes))} KB of 120 KB`)

// The pages with the most code of their kind, opened from a link.
for (const route of ['customer/clientDistribution/index', 'order/order-detail/index', 'statistics/customer_alerts/index']) {
  const { page, code } = await phone(browser, true)
  await page.goto(`${url}/#/pages/${route}`)
  await page.waitForLoadState('networkidle')
  console.log(`${route}: ${Math.round(code() / 1000)} KB of code, of 200 KB`)
  await page.context().close()
}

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
  1.5,
)

/** Restarts the app and waits, as users look around before they tap. */
async function restart() {
  await page.goto('about:blank')
  await page.goto(url)
  await page.waitForTimeout(2000)
}
const button = (name: string) => page.getByRole('button', { name, exact: true })

note(
  'system menu',
  await repeat(async () => {
    await restart()
    return tapUntil(page, button('系统'), '[data-route*=system-menus] main *')
  }),
  0.6,
)
const drawers: Measure[] = []
note(
  'goods tab with its first rows',
  await repeat(async () => {
    await restart()
    const time = await tapUntil(page, button('商品'), 'article')
    await page.waitForTimeout(1000)
    drawers.push({ yardstick: await fixedWork(), time: await tapUntil(page, button('筛选'), '[role=dialog] *') })
    return time
  }),
  0.6,
)
note('filter drawer', drawers, 0.4)
note(
  'first tab with its figures',
  await repeat(async () => {
    await restart()
    return tapUntil(page, button('数据'), '[data-route*="home/home/index"] section b.text-xl')
  }),
  0.6,
)

await restart()
await button('商品').tap()
await page.locator('[data-route*="goods/goods/index"] article').first().waitFor()
note('scrolling 1,000 rows, 95 of 100 frames within', [{ yardstick: await fixedWork(), time: await scrollFrames(1000) }], 0.2)

/** Loads this many rows of the visible list and flings through them. Returns the time that 95 of 100 frames stay within. */
async function scrollFrames(rows: number): Promise<number> {
  const cdp = await page.context().newCDPSession(page)
  await cdp.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  const main = page.locator('.page-layer:not(.covered) main')
  await main.evaluate(
    (scroller, wanted) =>
      new Promise<void>((resolve) => {
        const height = () => scroller.querySelector('article')!.parentElement!.getBoundingClientRect().height
        const timer = setInterval(() => {
          scroller.scrollTop = scroller.scrollHeight
          if (scroller.scrollHeight < wanted * height()) return
          clearInterval(timer)
          resolve()
        }, 50)
      }),
    rows,
  )
  await main.evaluate((scroller) => (scroller.scrollTop = 0))
  await cdp.send('Emulation.setCPUThrottlingRate', { rate: SLOWER })
  await page.waitForTimeout(1000)
  return framesOf({ x: 195, y: 600, yDistance: -20_000, speed: 4000 })
}

/** Moves a finger over the page. Returns the time that 95 of 100 frames stay within. */
async function framesOf(move: { x: number; y: number; yDistance: number; speed: number }): Promise<number> {
  const cdp = await page.context().newCDPSession(page)
  await page.evaluate(() => {
    const frames: number[] = []
    Object.assign(globalThis, { frames })
    let before = performance.now()
    const tick = (now: number) => {
      frames.push(now - before)
      before = now
      requestAnimationFrame(tick)
    }
    requestAnimationFrame(tick)
  })
  await cdp.send('Input.synthesizeScrollGesture', { ...move, gestureSourceType: 'touch' })
  const frames = await page.evaluate(() => (globalThis as unknown as { frames: number[] }).frames)
  return frames.toSorted((a, b) => a - b)[Math.floor(frames.length * 0.95)]
}

// An order with one normal line and 199 gifts.
const order = world.shops[0].orders.findLast((row) => row.status === OrderStatus.review)!
const [like] = order.lines
order.lines = goods.slice(0, 200).map(({ item_id, title, sku: [{ item_sku_id }] }, index) => {
  const order_item_id = ++world.lastId
  return { ...like, order_item_id, item_id, item_sku_id, item_title: title, type_unit: 1, is_bargain: -1, is_gift: index ? 1 : -1 }
})
await page.goto('about:blank')
await page.goto(`${url}/#/pages/order/order-detail/order-goods-edit?order_id=${order.order_id}&wholesaler_id=${order.wholesaler_id}`)
note('keystroke in a quantity, 200 lines in the editor', await typeQuantity(), 0.2)
await button('手动添加赠品').tap()
await button('已选好').waitFor()
note('keystroke in a quantity, 199 goods chosen in the picker', await typeQuantity(), 0.2)

const { wholesaler_id } = world.shops[0].customers[0]
hide(
  world.shops[0],
  1,
  wholesaler_id,
  goods.slice(0, 1000).map((row) => row.item_id),
)
note(
  'goods chosen to hide, 1,000 of them hidden',
  await repeat(async () => {
    await page.goto('about:blank')
    await page.goto(`${url}/#/pages/goods/goods-shield/isCustomer/shield?wholesaler_id=${wholesaler_id}`)
    await page.waitForTimeout(2000)
    return tapUntil(page, button('选择屏蔽商品'), '[data-route*=selectGoods] footer .van-button:enabled')
  }),
  3,
)

// A customer with 1,000 open orders, collected with one bill.
const owing = world.shops[0].orders.findLast((row) => row.status > OrderStatus.review && Number(row.unpaid_money) > 0)!
const now = localTime()
for (let number = 1; number <= 1000; number++)
  world.shops[0].orders.push({ ...owing, lines: [], order_id: ++world.lastId, order_sn: `DD-${number}`, created: now })
const removal = (number: number) => `[aria-label="移除DD-${number}"]`
note(
  'bill for 1,000 orders, from their answer on',
  await repeat(async () => {
    await page.goto('about:blank')
    await page.goto(
      `${url}/#/pages/finance/fundGathering/add?wholesaler_id=${owing.wholesaler_id}&start=${now.slice(0, 10)} 00:00:00&end=${now.slice(0, 10)} 23:59:59&time_type=1`,
    )
    const shown = await page.waitForFunction(() => {
      const answer = performance.getEntriesByType('resource').find(({ name }) => name.includes('/order/index')) as
        | PerformanceResourceTiming
        | undefined
      return document.querySelector('[aria-label^=移除]') && answer && performance.now() - answer.responseEnd
    })
    return (await shown.jsonValue()) as number
  }),
  1.5,
)
let taken = 0
note(
  'one of 1,000 orders taken out of the bill',
  await repeat(() => tapUntil(page, page.locator(removal(++taken)), `main:not(:has(${removal(taken)}))`)),
  0.2,
)

/** From a keystroke in the first quantity box until the frame that shows it. */
async function typeQuantity(): Promise<Measure[]> {
  await page.locator('.page-layer:not(.covered)').getByLabel('数量').first().tap()
  await page.waitForTimeout(1000)
  return repeat(async () => {
    await page.evaluate(() => {
      const once = { once: true, capture: true }
      const painted = new Promise<number>((resolve) => {
        addEventListener(
          'keydown',
          ({ timeStamp }) => {
            addEventListener('input', () => requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - timeStamp))), once)
          },
          once,
        )
      })
      Object.assign(globalThis, { painted: () => painted })
    })
    await page.keyboard.press('1')
    return page.evaluate(() => (globalThis as unknown as { painted: () => Promise<number> }).painted())
  })
}

world.shops[0].printTemplates = []
note(
  'first page on paper of an order with 200 lines',
  await repeat(async () => {
    await page.goto('about:blank')
    await page.goto(`${url}/#/pages/order/order-detail/index?id=${order.order_id}`)
    await button('打印').tap()
    await page.waitForTimeout(1000)
    return tapUntil(page, button('远程打印'), 'iframe')
  }),
  3.3,
)
for (const other of world.shops[0].orders.slice(-10)) other.lines = order.lines
note(
  'first page on paper of ten such orders',
  await repeat(async () => {
    await page.goto('about:blank')
    await page.goto(`${url}/#/pages/order/order/index`)
    // The list only renders visible rows, so ten of them need a taller screen.
    await page.setViewportSize({ width: 390, height: 1800 })
    await button('批量操作').tap()
    for (let at = 0; at < 10; at++) await page.getByRole('checkbox', { name: '选择' }).nth(at).tap()
    await page.setViewportSize({ width: 390, height: 844 })
    await button('更多').tap()
    await page.waitForTimeout(1000)
    return tapUntil(page, button('远程打印'), 'iframe')
  }),
  13,
)
// 5,000 customers within a few kilometres.
const [customer] = world.shops[0].customers
world.shops[0].customers = Array.from({ length: 5000 }, (_, index) => ({
  ...customer,
  wholesaler_id: ++world.lastId,
  latitude: 28.155 + ((index * 7919) % 1000) / 13_000,
  longitude: 112.94 + ((index * 104_729) % 1000) / 13_000,
}))
await page.goto('about:blank')
await page.goto(`${url}/#/pages/customer/clientDistribution/index`)
await page.getByText('5000').first().waitFor()
for (let step = 0; step < 3; step++) {
  await button('缩小').tap()
  await page.waitForTimeout(1000)
}
note(
  'moving a map with 5,000 customers, 95 of 100 frames within',
  await repeat(() => framesOf({ x: 195, y: 600, yDistance: -300, speed: 400 })),
  0.2,
)

const purchase = world.shops[0].purchases.findLast((row) => row.status === PurchaseStatus.review)!
purchase.lines = goods
  .slice(0, 200)
  .map(({ sku: [{ item_sku_id }] }) => ({ ...purchase.lines[0], item_sku_id, purchase_item_id: ++world.lastId }))
for (const [what, room] of [
  ['in the editor of a purchase', 'edit'],
  ['of its put-in', 'putin'],
]) {
  await page.goto('about:blank')
  await page.goto(`${url}/#/pages/stock/procurement-list/procurement-detail/${room}?purchase_sn=${purchase.purchase_sn}`)
  note(`keystroke in a quantity, 200 lines ${what}`, await typeQuantity(), 0.2)
  purchase.status = PurchaseStatus.approved
}

await browser.close()
server.close()
console.table(rows)
process.exit(0)
