import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from '@playwright/test'
import { money, quantity } from '../src/common/money'
import { skusOf } from '../demo/goods/records'
import { wholeBrowser } from '../playwright.config'
import { film } from './film'
import { button, expect, test, toastOf, typeCode, withoutCamera, type Demo } from './fixture'

const CODE = '6901234567892'
const camera = join(mkdtempSync(join(tmpdir(), 'camera-')), 'code.y4m')
film(camera, [CODE], 1)

test.use({
  permissions: ['camera'],
  launchOptions: {
    ...wholeBrowser,
    args: ['--use-fake-device-for-media-stream', `--use-file-for-fake-video-capture=${camera}`],
  },
})

const CUSTOMER = '老张火锅食材'
const sheet = (page: Page) => page.getByRole('dialog').filter({ hasText: '识别到的商品' })
const lines = (page: Page) => page.getByRole('article').filter({ visible: true })

async function add(page: Page, code: string, way: '添加' | '添加并继续扫码') {
  await typeCode(page, code)
  await button(page, way).tap()
  await expect(sheet(page)).toBeHidden()
}

async function beginOrder(demo: Demo, page: Page) {
  await demo.open('pages/order/order-add/index', 'clerk')
  await page.getByPlaceholder('请输入客户名称').fill(CUSTOMER.slice(0, 3))
  await button(page, CUSTOMER).tap()
  await button(page, '扫码添加').tap()
}

/** Returns goods sold in boxes and goods sold by weight, with one specification and round prices. */
function goodsOf(demo: Demo) {
  demo.shop.specialPrices = []
  const [boxed, weighed] = ([1, 2] as const).map((type) =>
    demo.shop.goods.find((row) => row.unit_type === type && skusOf(row).length === 1)!,
  )
  Object.assign(boxed, {
    barcode: CODE,
    purchase_price: money(5),
    unit1_price: money(55),
    unit_price_type: 1,
    assist1_unit_name: '箱',
    assist1_bsoperation: quantity(12),
  })
  Object.assign(weighed, { purchase_price: money(4.8), unit_name: 'kg', assist_unit_name: '筐', assist_bsoperation: quantity(12.5) })
  return { boxed, weighed }
}

test('the flashlight can be reached on the small screen of a handheld', async ({ demo, page }) => {
  goodsOf(demo)
  await page.setViewportSize({ width: 320, height: 453 })
  await page.addInitScript(() => (MediaStreamTrack.prototype.getCapabilities = () => ({ torch: true }) as object))
  await beginOrder(demo, page)
  await expect(button(page, '打开手电筒')).toBeInViewport({ ratio: 1 })
})

test('scanned goods are added to the order with their unit, price and quantity', async ({ demo, page }) => {
  const { boxed, weighed } = goodsOf(demo)
  await beginOrder(demo, page)
  await expect(sheet(page)).toContainText(boxed.title)
  // The phone goes to sleep, which stops the camera. It takes a while to start again.
  const camera = page.locator('video')
  await camera.evaluate((video: HTMLVideoElement) => {
    const fall = (hidden: boolean) => {
      Object.defineProperty(document, 'hidden', { value: hidden, configurable: true })
      document.dispatchEvent(new Event('visibilitychange', { bubbles: true }))
    }
    fall(true)
    for (const track of (video.srcObject as MediaStream).getTracks()) track.stop()
    const devices = navigator.mediaDevices
    const open = devices.getUserMedia.bind(devices)
    devices.getUserMedia = (wanted) => new Promise((resolve) => setTimeout(() => resolve(open(wanted)), 1600))
    setTimeout(fall, 100, false)
  })
  await button(page, '添加并继续扫码').dblclick()
  await expect(lines(page)).toHaveCount(1)
  await expect.poll(() => camera.evaluate((video: HTMLVideoElement) => (video.srcObject as MediaStream).active)).toBe(true)

  // The first code is still in view, but counts only once.
  await expect(page.getByText('再扫同一条码，请先移开片刻')).toBeVisible()
  await add(page, weighed.item_sn, '添加并继续扫码')
  await add(page, weighed.item_sn, '添加')
  const [first, second] = [lines(page).nth(0), lines(page).nth(1)]
  await expect(first.getByLabel('数量')).toHaveValue('1')
  await expect(second.getByLabel('数量')).toHaveValue('2')
  await expect(second).toContainText('25kg')

  await first.getByRole('button', { name: boxed.unit_name, exact: true }).tap()
  await page.getByRole('button', { name: '箱(12' }).tap()
  await expect(first).toContainText('￥55.00/箱')
  await expect(page.getByText('合计: 175.00 元')).toBeVisible()

  await first.getByRole('button', { name: '￥' }).tap()
  await page.getByPlaceholder('请输入价格').fill('.')
  await expect(button(page, '确定')).toBeDisabled()
  await page.getByPlaceholder('请输入价格').fill('0')
  await page.getByPlaceholder('请输入价格').press('Enter')
  await expect(page.getByText('合计: 120.00 元')).toBeVisible()

  await button(page, '保存修改').tap()
  await expect(page.getByText('共 2 种3 件商品')).toBeVisible()
  await expect(page.getByText('x25kg(2筐)')).toBeVisible()
  await expect(page.getByText('合计: ¥ 120.00')).toBeVisible()
})

test('the barcode of a box selects its specification and its unit', async ({ demo, page }) => {
  const goods = demo.shop.goods.find((row) => row.unit_type === 1 && skusOf(row).length > 3)!
  // Add more specifications than one page of a list holds.
  const [first] = goods.sku
  for (let number = 0; number < 12; number++)
    goods.sku.unshift({
      ...first,
      item_sku_id: 9_000_000 + number,
      sku_sn: `N${number}`,
      barcode: '',
      unit1_barcode: '',
      unit2_barcode: '',
    })
  const { unit1_barcode, sku_sn } = goods.sku.at(-1)!
  await withoutCamera(page)
  await beginOrder(demo, page)
  await typeCode(page, unit1_barcode!)
  await expect(sheet(page).getByRole('button', { pressed: true })).toContainText(sku_sn)
  await button(page, '添加').tap()
  await expect(lines(page)).toContainText(sku_sn)
  await expect(lines(page)).toContainText(`/${goods.assist1_unit_name}`)

  // The code belongs to the goods and not to one specification, so the user has to choose.
  await button(page, '继续 扫码').tap()
  await typeCode(page, goods.item_sn)
  await expect(sheet(page).getByText('规格:')).toHaveCount(goods.sku.length)
  const field = page.getByPlaceholder('也可在此输入条码')
  await sheet(page).getByText(sku_sn).tap()
  await expect(field).toBeFocused()
  // A scanner that types doesn't wait for the user.
  await page.keyboard.type('6901234567892\n')
  await expect(toastOf(page)).toContainText('条码6901234567892未录入')
  await button(page, '添加并继续扫码').tap()
  await expect(field).toBeFocused()

  // The on-screen keyboard is open, which makes the viewport lower. It closes, because it would cover the specifications.
  await page.evaluate(() => Object.defineProperty(visualViewport, 'height', { value: 420 }))
  await typeCode(page, goods.item_sn)
  await sheet(page).getByText(sku_sn).tap()
  await expect(field).not.toBeFocused()
  await button(page, '添加并继续扫码').tap()
  await expect(field).toBeFocused()
})

test('scanned goods survive a reload, and leaving without saving doesn’t change the order', async ({ demo, page }) => {
  const { boxed, weighed } = goodsOf(demo)
  await withoutCamera(page)
  await beginOrder(demo, page)
  await typeCode(page, 'nothing has this code')
  await expect(toastOf(page)).toHaveText('未找到该商品')

  await button(page, '继续 扫码').tap()
  await page.route('**/wholesaler/itemPrice*', (route) => route.abort())
  await typeCode(page, boxed.item_sn)
  await expect(toastOf(page)).toContainText('网络连接失败')
  await page.unrouteAll()
  await button(page, '继续 扫码').tap()
  await add(page, boxed.item_sn, '添加')

  await page.reload()
  await expect(page.getByPlaceholder('请输入客户名称')).toHaveValue(CUSTOMER)
  await expect(page.getByText('共 1 种1 件商品')).toBeVisible()

  await button(page, '扫码添加').tap()
  await add(page, boxed.item_sn, '添加并继续扫码')
  await add(page, weighed.item_sn, '添加并继续扫码')
  await expect(lines(page)).toHaveCount(2)
  // The first Back only closes the scanner.
  await page.goBack()
  await expect(button(page, '继续 扫码')).toBeVisible()
  await page.goBack()
  await button(page, '不保存').tap()
  await expect(page.getByText('共 1 种1 件商品')).toBeVisible()
})

test('scanning goods of a stored order raises the quantity of their line, and a gift gets its own line', async ({ demo, page }) => {
  const { boxed } = goodsOf(demo)
  boxed.is_gift = 1
  const order = demo.shop.orders.findLast((row) => row.status === 10)!
  const [{ item_sku_id, sku_sn }] = skusOf(boxed)
  const held = {
    ...order.lines[0],
    item_id: boxed.item_id,
    item_sku_id,
    sku_sn,
    item_title: boxed.title,
    is_gift: -1,
    is_bargain: -1,
  } as const
  const stored = {
    type_unit: 2,
    unit_name: '箱',
    total: quantity(5),
    unit_total: quantity(60),
    price: money(50),
    total_fee: money(250),
    remark: '轻放',
  }
  order.lines = [{ ...held, ...stored }]

  await withoutCamera(page)
  await demo.open(`pages/order/order-detail/order-goods-edit?order_id=${order.order_id}&wholesaler_id=${order.wholesaler_id}`, 'clerk')
  await button(page, '扫码添加商品').tap()
  await add(page, sku_sn, '添加并继续扫码')
  await add(page, sku_sn, '添加')
  await expect(lines(page)).toContainText('￥50.00/箱')
  await expect(lines(page).getByLabel('数量')).toHaveValue('6')
  await button(page, '保存修改').tap()

  await page.getByRole('switch', { name: '赠品' }).tap()
  await button(page, '扫码添加赠品').tap()
  await add(page, sku_sn, '添加')
  await expect(page.getByText('合计: 0.00 元')).toBeVisible()
  await button(page, '保存修改').tap()
  await expect(page.getByText('已选赠品清单')).toBeVisible()
  const saving = page.waitForRequest('**/order/orderEdit')
  await button(page, '保存修改').tap()

  const [line, gift] = JSON.parse((await saving).postDataJSON().item_info)
  expect(line).toMatchObject({
    order_item_id: held.order_item_id,
    type_unit: 2,
    total: 6,
    unit_total: 72,
    price: 50,
    total_fee: 300,
    remark: '轻放',
  })
  expect(gift).toMatchObject({ is_gift: 1, type_unit: 1, total: 1 })
  expect(gift.order_item_id).toBeUndefined()
  await expect.poll(() => order.lines.map((row) => row.total_fee)).toEqual([300, 0])
})
