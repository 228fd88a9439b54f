import type { Locator, Page } from '@playwright/test'
import { localTime } from '../demo/world'
import { expect, holdAnswers, test, toastOf } from './fixture'

const GOODS = 'pages/goods/goods/index'
const CUSTOMERS = 'pages/customer/customer/index'

const drawer = (page: Page) => page.getByRole('dialog').filter({ hasText: '更多筛选' })
const chooser = (page: Page) => page.getByRole('dialog').filter({ hasNotText: '更多筛选' }).filter({ visible: true })
/** Finds a row of the drawer or of a chooser by its label. The chosen value follows the label, so only the start has to match. */
const row = (popup: Locator, name: string) => popup.getByRole('button', { name: new RegExp(`^${name}`) })
const confirm = (popup: Locator) => popup.getByRole('button', { name: '确定' }).tap()

/** Runs `act` and returns the query of the request that it causes. */
const asked = async (page: Page, path: string, act: () => Promise<void>) => {
  const request = page.waitForRequest((sent) => sent.url().includes(path))
  await act()
  return Object.fromEntries(new URL((await request).url()).searchParams)
}

test('goods are filtered by the bar and the drawer, and a reset shows all of them again', async ({ page, demo }) => {
  const { goods, categories, brands, labels } = demo.shop
  const below = (id: number) => categories.filter((row) => row.parent_id === id)
  const leaf = categories.find((row) => row.category_level === 2 && !below(row.category_id).length)!
  const top = categories.find((row) => row.category_id === leaf.parent_id)!
  await demo.open(GOODS)

  await page.getByRole('button', { name: '商品分类' }).tap()
  await page.getByRole('button', { name: top.name, exact: true }).tap()
  const byCategory = await asked(page, '/item/index', () => page.getByRole('button', { name: leaf.name, exact: true }).tap())
  expect(byCategory.category_id).toBe(String(leaf.category_id))
  await expect(page.getByRole('button', { name: leaf.name, exact: true })).toBeVisible()
  await expect(page.getByText(goods.find((row) => row.category_id === leaf.category_id)!.title).first()).toBeVisible()

  await page.getByRole('button', { name: '筛选' }).tap()
  await row(drawer(page), '商品品牌').tap()
  await row(chooser(page), brands[0].name).tap()
  await row(drawer(page), '商品标签').tap()
  for (const label of [labels[1], labels[0]]) await row(chooser(page), label.name).tap()
  await confirm(chooser(page))
  await expect(row(drawer(page), '商品标签')).toContainText(`${labels[0].name},${labels[1].name}`)
  const narrowed = await asked(page, '/item/index', () => confirm(drawer(page)))
  expect(narrowed).toMatchObject({
    category_id: String(leaf.category_id),
    brand_id: String(brands[0].brand_id),
    labes: JSON.stringify([labels[0].item_label_id, labels[1].item_label_id]),
    page: '1',
  })

  await page.getByRole('button', { name: '筛选' }).tap()
  const all = await asked(page, '/item/index', () => page.getByRole('button', { name: '重置' }).tap())
  expect(all).toEqual({ search: '', page: '1', limit: '10' })
  await expect(page.getByRole('button', { name: '商品分类' })).toBeVisible()
})

test('Back closes the chooser, the drawer and the panel before it leaves the page', async ({ page, demo }) => {
  await demo.open(CUSTOMERS)
  await page.getByRole('button', { name: '筛选' }).tap()
  await row(drawer(page), '客户标签').tap()
  await expect(page.getByText('需冷链')).toBeVisible()
  await page.goBack()
  await expect(page.getByText('需冷链')).toBeHidden()
  await expect(row(drawer(page), '客户标签')).toBeFocused()
  await page.goBack()
  await expect(page.getByText('更多筛选')).toBeHidden()
  const kind = page.getByRole('button', { name: '客户类型' })
  for (const close of [() => page.goBack(), () => kind.tap()]) {
    await kind.tap()
    await expect(page.getByRole('button', { name: '批发商' })).toBeVisible()
    await close()
    await expect(page.getByRole('button', { name: '批发商' })).toBeHidden()
  }
  await expect(page.getByText('客户数量')).toBeVisible()
})

test('a choice made on a picker page goes to the filter that opened it', async ({ page, demo }) => {
  const { staff, customers } = demo.shop
  const salesman = staff.find((row) => row.true_name === '周婷')!
  await demo.open(CUSTOMERS)
  await page.getByRole('button', { name: '筛选' }).tap()
  await row(drawer(page), '业务员').tap()
  await page.locator('[data-route*=selectManage]').getByText(salesman.true_name).tap()
  await expect(row(drawer(page), '业务员')).toContainText(salesman.true_name)

  await test.step('after the kind of recommender, the recommender is chosen', async () => {
    await row(drawer(page), '推荐人').tap()
    await row(chooser(page), '客户').tap()
    await page.locator('[data-route*=select-customer]').getByText(customers[0].name).tap()
    await expect(row(drawer(page), '推荐客户')).toContainText(customers[0].name)
    await row(drawer(page), '推荐人').tap()
    await row(chooser(page), '员工').tap()
    await page.locator('[data-route*=selectManage]').getByText(salesman.true_name).tap()
    await expect(row(drawer(page), '推荐员工')).toContainText(salesman.true_name)
    await expect(row(drawer(page), '推荐客户')).toBeHidden()
  })

  const manage_id = String(salesman.manage_id)
  const query = await asked(page, '/wholesaler/index', () => confirm(drawer(page)))
  expect(query).toMatchObject({ manage_id, recommend_type: '2', recommend_id: manage_id })

  await test.step('clearing a filter reloads the list at once, and also clears the filter that depends on it', async () => {
    await page.getByRole('button', { name: '筛选' }).tap()
    const cleared = await asked(page, '/wholesaler/index', () => page.getByRole('button', { name: '清除推荐人' }).tap())
    expect(cleared).toMatchObject({ manage_id, recommend_type: '', recommend_id: '' })
    await expect(row(drawer(page), '推荐员工')).toBeHidden()
  })
})

test('a date range is chosen on a calendar, a range with times on wheels', async ({ page, demo }) => {
  await page.clock.setFixedTime('2026-05-20T04:00:00Z')
  await page.setViewportSize({ width: 360, height: 560 })
  await demo.open('pages/stock/stock-putin/putin-index/index')
  const confirm = () => page.getByRole('button', { name: '确定' }).tap()
  const release = await holdAnswers(page, '/assets/RangeCalendar')
  await page.getByRole('button', { name: '近30天' }).tap()
  await page.getByRole('button', { name: '自定义时间段' }).tap()
  const height = () => page.getByRole('dialog', { name: '自定义时间段' }).evaluate((popup) => popup.clientHeight)
  const empty = await height()
  release()
  for (const day of ['4', '12']) await page.getByRole('gridcell', { name: day, exact: true }).tap()
  expect(await height()).toBe(empty)
  const signs = page.locator('.van-calendar__header-action i')
  // May has a sixth week, which must be visible, too.
  await signs.nth(2).tap()
  await expect(page.getByRole('gridcell', { name: '31', exact: true })).toBeInViewport({ ratio: 1 })
  // The arrows to the previous and next year and month use the app's own icons.
  expect(await signs.evaluateAll((all) => all.filter((sign) => getComputedStyle(sign, '::before').content !== 'none').length)).toBe(4)
  expect(await asked(page, '/stock/stockList', confirm)).toMatchObject({
    start_time: '2026-04-04 00:00:00',
    end_time: '2026-04-12 23:59:59',
  })
  await expect(page.getByRole('button', { name: '4/4~4/12' })).toBeVisible()

  await page.goto('about:blank')
  await demo.open('pages/order/order/index')
  await page.getByRole('button', { name: '近30天' }).tap()
  await page.getByRole('button', { name: '自定义时间段' }).tap()
  await page.getByRole('button', { name: '结束时间' }).tap()
  const years = page.locator('.van-picker-column').first()
  await years.getByText('2025年').tap()
  await confirm()
  await expect(toastOf(page)).toHaveText('结束时间不能早于开始时间')
  await page.getByRole('button', { name: '开始时间' }).tap()
  await years.getByText('2024年').tap()
  // The wheel still turns when the user confirms.
  await confirm()
  await expect(toastOf(page)).toHaveText('不能超过366天')
})

test('a list limited to this month says so, and offers to show the last three months', async ({ page, demo }) => {
  const [recent, ...older] = demo.shop.returns
  recent.created = localTime()
  for (const row of older) row.created = localTime(new Date(Date.now() - 60 * 86_400_000))
  await demo.open('pages/chargeback/chargeback/index')
  await expect(page.getByRole('button', { name: '本月', exact: true })).toHaveClass(/text-brand/)
  await expect(page.getByText('本月没有更多了')).toBeVisible()
  recent.created = older[0].created
  await page.reload()
  await expect(page.getByText('本月暂无数据')).toBeVisible()
  const release = await holdAnswers(page, '/returnOrder/index')
  await page.getByRole('button', { name: '查看近3个月' }).tap()
  // While the quarter is loading, the sum of the month must not look like that of the quarter.
  await expect(page.locator('[inert]').getByText('退单笔数: 0')).toBeVisible()
  release()
  await expect(page.getByRole('article').first()).toBeVisible()
  await expect(page.getByText('没有更多了', { exact: true })).toBeVisible()
})

test('without a network the list keeps its rows until the filter changes', async ({ page, demo, context }) => {
  await demo.open(GOODS)
  const rows = page.getByRole('button', { name: '分享' })
  await expect(rows.first()).toBeVisible()
  await context.setOffline(true)
  const touch = await context.newCDPSession(page)
  for (const y of [200, 300, 450]) {
    await touch.send('Input.dispatchTouchEvent', { type: y === 200 ? 'touchStart' : 'touchMove', touchPoints: [{ x: 200, y }] })
  }
  await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await expect(toastOf(page)).toContainText('网络连接失败')
  await expect(rows.first()).toBeVisible()

  await page.getByRole('button', { name: '上下架' }).tap()
  await page.getByRole('button', { name: '下架', exact: true }).tap()
  await expect(rows).toHaveCount(0)
  await context.setOffline(false)
  await expect(rows.first()).toBeVisible()
})
