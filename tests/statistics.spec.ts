import type { Page } from '@playwright/test'
import { money } from '../src/common/money'
import { expect, test, toastOf, top } from './fixture'

const GROSS_PROFIT = 'pages/home/home/gross-profit'

/** Opens an entry of the filter bar and taps these options. */
async function choose(page: Page, entry: string | RegExp, ...options: string[]) {
  const bar = top(page).getByRole('button', { name: entry })
  await bar.first().tap()
  for (const option of options) await top(page).getByRole('button', { name: option, exact: true }).last().tap()
}

test('the first tab shows the cards of the user’s role, and tapping a figure opens its details', async ({ page, demo }) => {
  await page.route('**/home/indexAppData', async (route) => {
    const reply = await (await route.fetch()).json()
    await route.fulfill({ json: { ...reply, data: { current_month: null, ...reply.data } } })
  })
  await demo.open('pages/home/home/index', 'clerk')
  const card = top(page).locator('section').filter({ hasText: '营业数据' })
  await expect(card).toBeVisible()
  await expect(top(page).getByText('今日概况')).toHaveCount(0)
  const own = card.getByRole('button', { name: /本月个人业绩/ })
  const amount = await own.locator('b').textContent()
  await own.tap()
  await expect(top(page).getByRole('heading', { name: '个人业绩' })).toBeVisible()
  await expect(top(page).locator('dl').first()).toContainText(`金额小计${amount}`)

  demo.shop.roles.find((role) => role.name === '业务员')!.home_data = []
  await page.goto('about:blank')
  await demo.open('pages/home/home/index', 'clerk')
  await expect(top(page).getByText('暂无数据权限')).toBeVisible()
})

test('a late reply doesn’t change the rows of another view of the gross profit', async ({ page, demo }) => {
  await demo.open(GROSS_PROFIT)
  const rows = top(page).locator('article')
  await expect(rows.first()).toContainText('商品编码')
  await top(page).getByPlaceholder('搜索商品名称').fill('金穗')
  await page.keyboard.press('Enter')
  await expect(rows.first()).toContainText('金穗')

  // The reply for customers is still on its way when the user switches to salesmen.
  await page.route('**/statistics/profitWholesaler*', async (route) => {
    const response = await route.fetch()
    await new Promise((resolve) => setTimeout(resolve, 900))
    await route.fulfill({ response })
  })
  const late = page.waitForResponse('**/statistics/profitWholesaler*')
  await top(page).getByRole('tab', { name: '按客户' }).tap()
  await top(page).getByRole('tab', { name: '按业务员' }).tap()
  await expect(top(page).getByRole('searchbox').or(top(page).getByPlaceholder(/^搜索/))).toHaveCount(0)
  await expect(rows.filter({ hasText: '赵一鸣' })).toHaveCount(1)
  const best = (await rows.first().textContent())!
  await (await late).finished()
  await expect(rows.first()).toHaveText(best)
  await top(page).getByRole('tab', { name: '按商品' }).tap()
  await expect(rows.first()).toContainText('金穗')
})

test('the gross profit can be filtered by order source, and a loss leaves the chart empty', async ({ page, demo }) => {
  for (const order of demo.shop.orders) if (order.type === 3) order.total_payed = money(0.01)
  await demo.open(GROSS_PROFIT)
  const arc = top(page).locator('[data-name=毛利率]')
  await expect(arc).not.toHaveAttribute('stroke-dasharray', '0 100')
  const asked = page.waitForRequest(/profitItem.*order_type=/)
  await choose(page, '本月', '近3个月')
  await choose(page, '下单方式', '手机端', '确定')
  expect(new URL((await asked).url()).searchParams.get('order_type')).toBe('[3]')
  await expect(top(page).locator('figcaption')).toContainText('-')
  await expect(arc).toHaveAttribute('stroke-dasharray', '0 100')
})

test('receivables can’t be queried for more than a year', async ({ page, demo }) => {
  await demo.open('pages/home/home/financial-data')
  const first = top(page).locator('main p', { hasText: '.' })
  await expect(first.first()).toBeVisible()
  await choose(page, '本月', '近一年')
  await expect(toastOf(page)).toHaveText('查询时间跨度不能超过一年')
  await expect(top(page).locator('figcaption')).toContainText('0.00')
  await top(page).getByRole('tab', { name: '应付账款' }).tap()
  await choose(page, '近一年', '近3个月')
  await expect(top(page).locator('figcaption')).not.toContainText(/应付账款0\.00/)
  await choose(page, '近3个月')
  await expect(top(page).getByRole('button', { name: '采购时间' })).toBeVisible()
})

test('opening a customer in the report keeps the salesman that it was filtered by', async ({ page, demo }) => {
  await demo.open('pages/home/home/customers-data')
  await choose(page, '本月', '近3个月')
  const order = demo.shop.orders.findLast((row) => row.status === 50 && row.manage_name === '李敏')!
  await top(page).getByRole('button', { name: '业务员' }).tap()
  await top(page).locator('article').filter({ hasText: '李敏' }).first().tap()
  await expect(top(page).getByRole('button', { name: '李敏' })).toBeVisible()
  await top(page).getByPlaceholder('搜索客户名称').fill(order.name.slice(0, 3))
  const row = top(page).locator('article').filter({ hasText: order.name }).first()
  await row.tap()
  await expect(top(page).getByText(`客户名称：${order.name}`)).toBeVisible()
  await expect(top(page).locator('article').first()).toBeVisible()
  const [all] = await Promise.all([page.waitForRequest(/wholesalerInfoSearch/), page.reload()])
  expect(new URL(all.url()).searchParams.get('manage_id')).toBe(String(order.manage_id))
  await expect(top(page).locator('article').first()).toBeVisible()
})

test('tapping a point of the chart shows the figures of that day', async ({ page, demo }) => {
  demo.frugal = true
  await demo.open('pages/home/home/order-data')
  await choose(page, '本月', '上周')
  await choose(page, '订单数', '订货金额')
  await expect(top(page).getByText('累计订货金额(元):')).toBeVisible()
  const chart = top(page).locator('figure svg')
  const { width } = (await chart.boundingBox())!
  await chart.tap({ position: { x: width - 15, y: 60 } })
  const [day, amount] = (await top(page)
    .locator('main p')
    .filter({ hasText: /^\d{4}-/ })
    .first()
    .locator('span')
    .allTextContents()) as [string, string]
  await expect(top(page).locator('figcaption')).toContainText(day.slice(5).replace('-', '/'))
  await expect(top(page).locator('figcaption')).toContainText(amount)

  await expect(top(page).getByText('没有更多了')).toBeVisible()
  await choose(page, '上周', '近3个月')
  await expect(top(page).getByText('仅显示最近31天')).toBeVisible()
})

test('the search covers orders, goods and customers, and remembers earlier search terms', async ({ page, demo }) => {
  await demo.open('pages/home/search/index')
  const [customer] = demo.shop.customers
  const input = top(page).getByRole('searchbox')
  await input.fill('金穗')
  await page.keyboard.press('Enter')
  await expect(top(page).getByText('暂无数据')).toBeVisible()
  await input.tap()
  await page.keyboard.type('米')
  await expect(input).toHaveValue('米')
  await top(page).getByRole('button', { name: '订单' }).tap()
  await page.getByRole('dialog').getByRole('button', { name: '客户' }).tap()
  await expect(input).toHaveValue('')
  await input.fill(customer.name)
  await page.keyboard.press('Enter')
  await top(page).locator('article').first().getByRole('button', { name: '下单' }).tap()
  await expect(top(page).getByRole('heading', { name: '销售单' })).toBeVisible()
  await expect(top(page).getByPlaceholder('请输入客户名称')).toHaveValue(customer.name)

  await page.goto('about:blank')
  await demo.open('pages/home/search/index')
  await top(page).getByRole('button', { name: '订单' }).tap()
  await page.getByRole('dialog').getByRole('button', { name: '商品' }).tap()
  await top(page).getByRole('button', { name: '金穗', exact: true }).tap()
  await expect(top(page).locator('article').first()).toContainText('金穗')
})
