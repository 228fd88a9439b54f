import { cpSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { serve } from '@hono/node-server'
import type { Page } from '@playwright/test'
import { builtApp } from '../demo/server'
import { wholeBrowser } from '../playwright.config'
import { film } from './film'
import { button, expect, test, toastOf, typeCode, withoutCamera } from './fixture'

const CODE = '6901234567892'
const camera = join(mkdtempSync(join(tmpdir(), 'camera-')), 'code.y4m')
film(camera, [CODE], 1)

test.use({
  launchOptions: {
    ...wholeBrowser,
    args: ['--use-fake-device-for-media-stream', `--use-file-for-fake-video-capture=${camera}`],
  },
})

const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true })
const scanner = (page: Page) => page.getByRole('region', { name: '扫码' })
const goodsSearch = (page: Page) => page.getByPlaceholder('搜索商品名称')

test.describe('scanning', () => {
  test('reads a barcode from the camera, also after the scanner’s files failed to load', async ({ demo, page, context }) => {
    await context.grantPermissions(['camera'])
    await demo.open('pages/goods/goods/index')
    // A new version was deployed, so the server no longer has the scanner's file of the old one.
    await page.route(/ScanScreen.*\.js/, (route) => route.fulfill({ status: 404 }))
    await page.getByRole('button', { name: '扫码' }).tap()
    await page.getByRole('button', { name: '重新打开' }).waitFor()
    await page.unrouteAll()
    await Promise.all([page.waitForEvent('load'), page.getByRole('button', { name: '重新打开' }).tap()])
    // On a weak network, the barcode decoder fails to load. It logs this error itself, so the log is silenced.
    await page.route('**/*.wasm', (route) => route.abort())
    await page.evaluate(() => (console.error = () => {}))
    await page.getByRole('button', { name: '扫码' }).tap()
    await expect(scanner(page)).toContainText('识别功能加载失败')
    await page.goBack()
    await page.unrouteAll()
    await page.getByRole('button', { name: '扫码' }).tap()
    await expect(goodsSearch(page)).toHaveValue(CODE)
    await expect(scanner(page)).toBeHidden()
  })

  test('accepts a typed code if there is no camera, and Back cancels', async ({ demo, page, context }) => {
    await context.grantPermissions(['camera'])
    await withoutCamera(page)
    await demo.open('pages/goods/goods/index')
    await page.getByRole('button', { name: '扫码' }).tap()
    await expect(scanner(page)).toContainText('无法使用相机')
    await page.goBack()
    await expect(scanner(page)).toBeHidden()
    await expect(goodsSearch(page)).toHaveValue('')

    await page.getByRole('button', { name: '扫码' }).tap()
    await typeCode(page, ' 123 ')
    await expect(goodsSearch(page)).toHaveValue('123')
  })

  test('points to the settings if access to the camera was denied', async ({ demo, page, context }) => {
    await context.grantPermissions(['geolocation'])
    await demo.open('pages/goods/goods/index')
    await page.getByRole('button', { name: '扫码' }).tap()
    await expect(page.getByRole('alertdialog')).toContainText('操作权限已被拒绝，请手动前往设置')
    await page.getByRole('button', { name: '取消' }).tap()
    await expect(scanner(page)).toBeHidden()
  })

  test('explains why it needs the camera while the system asks for permission', async ({ demo, page }) => {
    await page.addInitScript(() => {
      const status = Object.assign(new EventTarget(), { state: 'prompt' })
      navigator.permissions.query = () => Promise.resolve(status as unknown as PermissionStatus)
      addEventListener('decide', () => {
        status.state = 'granted'
        status.dispatchEvent(new Event('change'))
      })
      navigator.mediaDevices.getUserMedia = () => new Promise(() => {})
    })
    await demo.open('pages/goods/goods/index')
    await page.getByRole('button', { name: '扫码' }).tap()
    await expect(page.getByText('Varnelo订货对相机权限申请说明')).toBeVisible()
    await page.evaluate(() => dispatchEvent(new Event('decide')))
    await expect(scanner(page)).toBeVisible()
    await expect(page.getByText('Varnelo订货对相机权限申请说明')).toBeHidden()
  })
})

test('an address can be picked by position, on the map or by search, and Back changes nothing', async ({ demo, page, context }) => {
  await context.grantPermissions(['geolocation'])
  // GPS positions are 600 m off on Chinese maps (GCJ-02). This one is the east gate of the hill.
  await context.setGeolocation({ latitude: 28.189708, longitude: 112.937955 })
  const { wholesaler_id } = demo.shop.customers[0]
  await demo.open(`pages/order/order-address/index?wholesaler_id=${wholesaler_id}`)
  await page.getByRole('button', { name: '新增收货地址' }).tap()
  await page.getByPlaceholder('请填写收货人').fill('李晓明')
  await page.getByPlaceholder('请填写收货电话').fill('13812345678')
  const address = page.getByPlaceholder('请填写详细地址')
  const openMap = () => page.getByRole('button', { name: '在地图上选择' }).tap()
  const chosen = page.getByRole('button', { pressed: true })

  await openMap()
  await expect(chosen).toContainText('岳麓山东门')
  await page.goBack()
  await expect(address).toHaveValue('')

  await openMap()
  await expect(chosen).toContainText('岳麓山东门')
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(address).toHaveValue('麓山南路186号岳麓山东门')
  await page.getByRole('button', { name: '保存' }).tap()
  await expect(page.getByText('麓山南路186号岳麓山东门')).toBeVisible()
  const saved = demo.shop.customerAddresses.at(-1)!
  expect([saved.district_id, Number(saved.latitude).toFixed(3), Number(saved.longitude).toFixed(3)]).toEqual([430104, '28.186', '112.943'])

  await page.getByRole('button', { name: '新增收货地址' }).tap()
  await openMap()
  const map = (await page.locator('.leaflet-container').boundingBox())!
  await page.mouse.move(map.x + 200, map.y + 310)
  await page.mouse.down()
  await page.mouse.move(map.x + 200, map.y + 20, { steps: 10 })
  await page.mouse.up()
  await expect(chosen).toContainText('湖南大学')
  await page.getByPlaceholder('搜索地点').fill('高桥')
  await expect(chosen).toContainText('高桥大市场')
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(address).toHaveValue('韶山中路180号高桥大市场')
})

const answerVersion = (page: Page, internal_version_sn: number, must_update: number) =>
  page.route('**/appVersion/lastVersion*', (route) =>
    route.fulfill({ json: { code: 0, msg: '', data: { internal_version_sn, must_update, package_type: 1, download_url: '' } } }),
  )

test.describe('versions', () => {
  const question = (page: Page) => page.getByRole('alertdialog').filter({ hasText: 'APP更新提醒' })

  test('the app offers compulsory updates when it starts, optional ones only on request', async ({ demo, page }) => {
    await answerVersion(page, 9999, -1)
    const checked = page.waitForResponse('**/appVersion/lastVersion*')
    await demo.open('pages/system/system-menus/about')
    await checked
    await expect(question(page)).toBeHidden()
    await page.getByText('版本更新').tap()
    await expect(question(page)).toContainText('请升级到最新版本！')
    await page.getByRole('button', { name: '稍后升级' }).tap()

    await page.unrouteAll()
    await answerVersion(page, 448, 1)
    await page.getByText('版本更新').tap()
    await expect(toastOf(page)).toHaveText('当前已是最新版本')

    await page.unrouteAll()
    await answerVersion(page, 449, 1)
    await page.reload()
    await expect(question(page)).toBeVisible()
  })

  test('a version check that failed offline is repeated when the network is back', async ({ demo, page }) => {
    let asked = 0
    await page.route('**/appVersion/lastVersion*', (route) => {
      asked++
      return route.abort()
    })
    await demo.open()
    await expect.poll(() => asked).toBe(1)
    await page.unrouteAll()
    await answerVersion(page, 9999, 1)
    await page.evaluate(() => dispatchEvent(new Event('online')))
    await expect(question(page)).toBeVisible()
    await page.getByRole('button', { name: '稍后升级' }).tap()
    await page.evaluate(() => dispatchEvent(new Event('online')))
    await expect(question(page)).toBeHidden()
  })
})

test('home screen shortcuts open their page, also while the app is running', async ({ demo, page }) => {
  await page.addInitScript(() => {
    const told = [{ targetURL: location.href }]
    Object.defineProperty(globalThis, 'launchQueue', {
      value: {
        setConsumer(consumer: (launch: object) => void) {
          told.forEach(consumer)
          document.body.dataset.listens = ''
          addEventListener('launch', () => consumer({ targetURL: `${location.origin}/?shortcut=add` }))
        },
      },
    })
  })
  await demo.open()
  await expect(heading(page, '工作台')).toBeVisible()
  await page.goto(`${demo.url}/?shortcut=add`)
  await expect(heading(page, '销售单')).toBeVisible()
  await page.goBack()
  await expect(heading(page, '工作台')).toBeVisible()
  await page.reload()
  await expect(heading(page, '工作台')).toBeVisible()
  await page.locator('body[data-listens]').waitFor()
  await page.evaluate(() => dispatchEvent(new Event('launch')))
  await expect(heading(page, '销售单')).toBeVisible()
})

test.describe('installed', () => {
  test.use({ serviceWorkers: 'allow' })
  // The service worker downloads the whole app first.
  test.setTimeout(120_000)

  const kept = (page: Page) => page.evaluate(() => navigator.serviceWorker.ready.then(() => true))

  test('can be installed and starts without a network', async ({ demo, page, context }) => {
    await demo.open()
    await kept(page)
    const devtools = await context.newCDPSession(page)
    const { installabilityErrors } = await devtools.send('Page.getInstallabilityErrors')
    expect(installabilityErrors.filter(({ errorId }) => errorId !== 'in-incognito')).toEqual([])

    await context.setOffline(true)
    await page.reload()
    await expect(heading(page, '工作台')).toBeVisible()
    await expect(toastOf(page)).toHaveText('网络连接失败，请检查网络后重试')
    await page.getByRole('button', { name: '系统', exact: true }).tap()
    await expect(heading(page, '系统')).toBeVisible()
  })

  for (const way of ['a reload', 'accepting the update'])
    test(`a new version is installed by ${way}`, async ({ page }) => {
      const dist = process.env.DIST ?? 'dist'
      const next = mkdtempSync(join(tmpdir(), 'next-'))
      cpSync(dist, next, { recursive: true })
      const edit = (file: string, from: RegExp, to: string) =>
        writeFileSync(join(next, file), readFileSync(join(next, file), 'utf8').replace(from, to))
      edit('index.html', /<title>.*(?=<)/, '<title>新版')
      edit('worker.js', /(?<=index\.html\?)\w+/, 'next')

      let app = builtApp(dist)
      // Redirects /index.html to /, as many web servers do.
      const short = (request: Request) => request.url.includes('/index.html') && Response.redirect(new URL('/', request.url))
      const server = serve({ fetch: (request) => short(request) || app.fetch(request), port: 0 })
      if (way !== 'a reload') await answerVersion(page, 9999, 1)
      await page.goto(`http://localhost:${(server.address() as AddressInfo).port}`)
      await kept(page)
      await expect(page).toHaveTitle('Varnelo订货')

      app = builtApp(next)
      if (way === 'a reload') {
        await page.evaluate(async () => {
          const changed = new Promise((resolve) => navigator.serviceWorker.addEventListener('controllerchange', resolve))
          await (await navigator.serviceWorker.ready).update()
          await changed
        })
        await page.reload()
      } else await page.getByRole('button', { name: '立即升级' }).tap()
      await expect(page).toHaveTitle('新版')
      server.close()
    })

  test('a push message shows a notification, and tapping it opens its page', async ({ demo, page, context }) => {
    await context.grantPermissions(['notifications'])
    await demo.open()
    await kept(page)
    const devtools = await context.newCDPSession(page)
    const registered = new Promise<string>((resolve) => {
      devtools.on(
        'ServiceWorker.workerRegistrationUpdated',
        ({ registrations }) => registrations[0] && resolve(registrations[0].registrationId),
      )
    })
    await devtools.send('ServiceWorker.enable')
    const notices = () =>
      page.evaluate(async () =>
        (await (await navigator.serviceWorker.ready).getNotifications()).map(({ title, body }) => `${title}: ${body}`),
      )
    const registrationId = await registered
    // Chromium may drop the first notification of a new profile, while it is still creating the database for them.
    await expect(async () => {
      await devtools.send('ServiceWorker.deliverPushMessage', {
        origin: demo.url,
        registrationId,
        data: JSON.stringify({ type: 'payment', data: { order_id: 7 }, title: '收款通知', body: '订单已付款' }),
      })
      await expect.poll(notices, { timeout: 2000 }).toEqual(['收款通知: 订单已付款'])
      await context.serviceWorkers()[0].evaluate(async () => {
        const worker = globalThis as unknown as { registration: ServiceWorkerRegistration }
        const [notification] = await worker.registration.getNotifications()
        const Tap = (globalThis as unknown as { NotificationEvent: new (type: string, given: object) => Event }).NotificationEvent
        dispatchEvent(new Tap('notificationclick', { notification }))
      })
    }).toPass()
    await expect(heading(page, '订单详情').or(page.getByText('该功能暂未开放'))).toBeVisible()
    await expect.poll(notices).toEqual([])
  })
})

test('an edited address keeps its map position only if street and building stay the same', async ({ demo, page }) => {
  const address = demo.shop.customerAddresses.find((row) => Number(row.latitude))!
  const { latitude, longitude, address: street } = address
  address.address = `${street}3楼`
  await demo.open(`pages/order/order-address/index?wholesaler_id=${address.wholesaler_id}`)
  const save = async (...typed: string[]) => {
    await button(page, '修改收货地址').first().tap()
    for (const text of typed) await page.getByPlaceholder('请填写详细地址').fill(text)
    await button(page, '保存').tap()
    await expect(page.getByText(typed.at(-1)!)).toBeVisible()
    return address.latitude
  }
  expect(await save(`${street}4楼`)).toBe(latitude)
  expect(await save('芙蓉路9号', `${street}4楼后门`)).toBe(latitude)
  expect(await save('芙蓉路9号')).toBe('')

  Object.assign(address, { latitude, longitude, address: '工业园一号路15栋' })
  await page.reload()
  expect(await save('工业园一号路90栋')).toBe('')
})

test('regions without cities or districts below them can be chosen, too', async ({ demo, page }) => {
  const regions = [
    { area_code: 43, name: '湖南省', children: [{ area_code: 4301, name: '长沙市', children: [{ area_code: 430104, name: '岳麓区' }] }] },
    { area_code: 81, name: '香港特别行政区' },
    { area_code: 44, name: '广东省', children: [{ area_code: 4419, name: '东莞市', children: null }] },
  ]
  await page.route('**/common/areaList*', (route) => route.fulfill({ json: { code: 0, msg: '', data: regions } }))
  await demo.open(`pages/order/order-address/index?wholesaler_id=${demo.shop.customers[0].wholesaler_id}`)
  await button(page, '新增收货地址').tap()
  const region = page.getByRole('button', { name: '收货区域' })
  for (const [name, chosen] of [
    ['香港特别行政区', '香港特别行政区'],
    ['广东省', '广东省 东莞市'],
    ['湖南省', '湖南省 长沙市 岳麓区'],
  ]) {
    await region.tap()
    await page.locator('.van-picker').getByText(name, { exact: true }).tap()
    await button(page, '确定').tap()
    await expect(region).toContainText(chosen)
  }
})
