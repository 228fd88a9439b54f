import type { Page } from '@playwright/test'
import { button, expect, holdAnswers, test, top } from './fixture'

const GOODS = 'pages/goods/goods/index'
const rows = (page: Page) => top(page).locator('article')

/** Records which pages of an endpoint are requested. */
function pagesAsked(page: Page, path: string): string[] {
  const asked: string[] = []
  page.on('request', (request) => request.url().includes(path) && asked.push(new URL(request.url()).searchParams.get('page')!))
  return asked
}

test('a list that is scrolled fast to its end loads the next rows without jumping', async ({ demo, page }) => {
  await demo.open(GOODS)
  await expect(rows(page).first()).toBeVisible()
  const asked = pagesAsked(page, '/item/')
  demo.delay = 300
  const main = top(page).locator('main')
  const bottom = () => main.evaluate((scroller) => scroller.scrollHeight - scroller.scrollTop - scroller.clientHeight)
  const touch = await page.context().newCDPSession(page)
  await touch.send('Input.synthesizeScrollGesture', { x: 195, y: 600, yDistance: -6000, speed: 8000, gestureSourceType: 'touch' })
  await expect.poll(bottom).toBeGreaterThan(600)
  const { length } = asked
  demo.delay = 0
  await button(page, '筛选').tap()
  await expect(page.getByText('更多筛选')).toBeVisible()
  expect(asked).toHaveLength(length)
  expect(length).toBeLessThan(4)
})

test('rows of the previous search can’t be tapped while a new search is loading', async ({ demo, page }) => {
  const wanted = demo.shop.customers.filter((row) => row.status === 1)[5]
  await demo.open('pages/order/order-customer-select/index')
  const first = rows(page).first()
  await expect(first).toBeVisible()
  await expect(first).not.toContainText(wanted.name)
  let answer = () => {}
  const wait = new Promise<void>((resolve) => (answer = resolve))
  await page.route(/wholesaler\/index\?.*search=[^&]/, async (route) => {
    await wait
    await route.continue()
  })
  const { x, y } = (await first.boundingBox())!
  const tapRow = () => page.touchscreen.tap(x + 60, y + 15)
  await page.getByRole('textbox').first().fill(wanted.name)
  // Taps once before the search is sent, and once while the list waits for the reply.
  await tapRow()
  await expect(page.getByText('加载中')).toBeVisible()
  await tapRow()
  answer()
  await expect(first).toContainText(wanted.name)
  await expect(page).toHaveURL(/order-customer-select/)
})

test('scrolling closes the on-screen keyboard of the search box, so that the rows don’t move under the next tap', async ({
  demo,
  page,
}) => {
  await demo.open(GOODS)
  await expect(rows(page).first()).toBeVisible()
  const search = top(page).getByLabel('搜索', { exact: true })
  await search.tap()
  await page.evaluate(() => Object.defineProperty(visualViewport, 'height', { value: 420 }))
  const touch = await page.context().newCDPSession(page)
  const drag = async (from: number) => {
    const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...ys: number[]) =>
      touch.send('Input.dispatchTouchEvent', { type, touchPoints: ys.map((y) => ({ x: 195, y })) })
    await send('touchStart', from)
    for (const distance of [20, 30, 40]) await send('touchMove', from - distance)
    await send('touchEnd')
  }
  // In the search box itself, it only moves the text.
  await drag(66)
  await expect(search).toBeFocused()
  await drag(600)
  await expect(search).not.toBeFocused()
})

test('the search key finds the word, too, that Android’s keyboards keep open until a blank follows', async ({ demo, page }) => {
  const keyboard = await page.context().newCDPSession(page)
  const search = async (text: string) => {
    await keyboard.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
    await page.keyboard.press('Enter')
  }
  const [{ name, mobile }] = demo.shop.customers
  await demo.open('pages/order/order-add/index')
  const customer = top(page).getByPlaceholder('请输入客户名称')
  await customer.tap()
  await search(mobile)
  await button(page, name).tap()
  await expect(customer).toHaveValue(name)

  await demo.open(GOODS)
  await expect(rows(page).first()).toBeVisible()
  await page.evaluate(() => Object.defineProperty(visualViewport, 'height', { value: 420 }))
  const box = top(page).getByLabel('搜索', { exact: true })
  await box.tap()
  await search('SP00003')
  await expect(rows(page)).toHaveCount(1)
  // The key also closes the keyboard, which would cover what was found.
  await expect(box).not.toBeFocused()
})

test('a list reloads when it is shown again, also if the last reload failed', async ({ demo, page }) => {
  const heading = page.getByRole('heading', { name: '新增仓库' })
  await demo.open('pages/stock/warehouse/index')
  await button(page, '新增仓库').tap()
  await expect(heading).toBeVisible()
  const lost = page.waitForEvent('requestfailed')
  await page.route('**/warehouse/index?*', (route) => route.abort())
  await page.goBack()
  await lost
  await button(page, '新增仓库').tap()
  await expect(heading).toBeVisible()
  demo.shop.warehouses[1].name = '同事改过的仓库'
  await page.unroute('**/warehouse/index?*')
  await page.goBack()
  await expect(top(page).getByText('同事改过的仓库')).toBeVisible()
})

test('a list that is scrolled to its end while it refreshes shows what has changed', async ({ demo, page }) => {
  await demo.open('pages/finance/fundGatheringReceipt/index')
  await rows(page).first().tap()
  await expect(page.getByRole('heading', { name: '收款单详情' })).toBeVisible()
  const [newest] = demo.shop.bills.filter(({ partner, way }) => partner.kind === 'customer' && way === 'in').slice(-1)
  newest.remark = '同事刚写的备注'
  const asked = pagesAsked(page, '/receipt/receiptBillList')
  demo.delay = 500
  await page.goBack()
  await expect.poll(() => asked).toEqual(['1'])
  const main = top(page).locator('main')
  await main.evaluate((scroller) => scroller.scrollTo({ top: scroller.scrollHeight }))
  await expect.poll(() => asked).toEqual(['1', '2'])
  await main.evaluate((scroller) => scroller.scrollTo({ top: 0 }))
  await expect(rows(page).first()).toContainText('同事刚写的备注')
})

test('rows that a colleague removes or adds above leave no gap, and the visible ones stay in place', async ({ demo, page }) => {
  const { goods } = demo.shop
  const row = (at: number) => rows(page).filter({ hasText: goods[at].title })
  goods[4].title = '两行才放得下的商品名称'.repeat(3)
  await demo.open(GOODS)
  await expect(row(0)).toBeVisible()
  const answer = await holdAnswers(page, '/item/index')
  demo.shop.goods = goods.slice(2)
  await top(page)
    .locator('main')
    .evaluate((scroller) => scroller.scrollTo({ top: scroller.scrollHeight }))
  await expect(row(7)).toBeInViewport({ ratio: 1 })
  const place = await row(7).boundingBox()
  answer()
  await expect(row(10)).toBeAttached()
  expect(await row(7).boundingBox()).toEqual(place)

  demo.shop.goods = goods
  goods[8].title = '同事刚改的名称'
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange', { bubbles: true })))
  await expect(row(8)).toBeAttached()
  expect(await row(7).boundingBox()).toEqual(place)
})
