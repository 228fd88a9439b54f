import { expect, test, top } from './fixture'

test('a workbench tile opens the filtered order list, and searching a number finds only that order', async ({ demo, page }) => {
  await demo.open()
  await page.getByText('待发货订单').tap()
  await expect(page.getByRole('button', { name: '待发货', exact: true })).toBeVisible()
  const rows = top(page).getByRole('article')
  await expect(rows.first()).toContainText(/待发货|部分发货/)

  // Searching for an order number finds only this order, also after another status was chosen in the filter.
  const order = demo.shop.orders.findLast((row) => row.status === 50)!
  await page.getByRole('button', { name: '待发货', exact: true }).tap()
  await page.getByRole('button', { name: '已完成' }).tap()
  await page.getByPlaceholder('搜索客户/订单单号').fill(order.order_sn)
  await expect(page.getByText('订单笔数: 1', { exact: true })).toBeVisible()
  await expect(rows).toHaveCount(1)
  await expect(rows).toContainText(order.order_sn)
  await rows.getByRole('button', { name: order.name }).press('Enter')
  await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible()
})

test('a range by accounting date is sent without times, and moves on when a new day begins', async ({ demo, page }) => {
  await page.clock.setFixedTime('2026-02-28T15:00:00Z')
  await demo.open('pages/order/order/index')
  const asked = page.waitForRequest((request) => request.url().includes('/order/index') && request.url().includes('time_type=2'))
  await page.getByRole('button', { name: '近30天' }).tap()
  await page.getByRole('button', { name: '记账日期' }).tap()
  const query = new URL((await asked).url()).searchParams
  expect([query.get('start'), query.get('end')]).toEqual(['2026-01-29', '2026-02-28'])

  await page.clock.setFixedTime('2026-02-28T16:00:00Z')
  const next = page.waitForRequest((request) => request.url().includes('start=2026-01-30'))
  await page.evaluate(() => dispatchEvent(new Event('visibilitychange')))
  await next
  const other = page.waitForRequest((request) => request.url().includes('time_type=1'))
  await page.getByRole('button', { name: '下单时间' }).tap()
  const moved = new URL((await other).url()).searchParams
  expect([moved.get('start'), moved.get('end')]).toEqual(['2026-01-30 00:00:00', '2026-03-01 23:59:59'])
  await page.getByRole('button', { name: '记账日期' }).tap()
  await page.getByRole('button', { name: '今日' }).tap()
  await expect(page.getByText(/^订单笔数: \d+$/)).toBeVisible()
})

test('orders are filtered by delivery type, and a reset clears the status filter as well', async ({ demo, page }) => {
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const count = (rows: object[]) => expect(page.getByText(`订单笔数: ${rows.length}`, { exact: true })).toBeVisible()
  const recent = demo.shop.orders.filter((row) => Date.parse(row.created.replace(' ', 'T')) > Date.now() - 29 * 86_400_000)
  demo.shop.orders = recent
  await demo.open('pages/order/order/index')
  await count(recent)
  await button('筛选').tap()
  const choose = async (entry: string, ...choices: string[]) => {
    await page.getByRole('button', { name: new RegExp(`^${entry}`) }).tap()
    for (const choice of choices) await button(choice).last().tap()
  }
  await choose('配送类型', '配送模式')
  await choose('配送方式', '市内配送', '确定')
  await choose('配送类型', '自提模式')
  await button('确定').tap()
  await count(recent.filter((row) => row.ship_mode === 2))

  await button('状态').tap()
  await button('已完成').tap()
  await count(recent.filter((row) => row.ship_mode === 2 && row.status === 50))
  await button('筛选').tap()
  await button('重置').tap()
  await count(recent)
  await expect(button('状态')).toBeVisible()
})

test('staff without the right are told so and see no orders', async ({ demo, page }) => {
  await demo.open('pages/order/order/index', 'norole')
  await expect(page.getByRole('alert')).toHaveText('没有权限')
  await expect(page.getByText('没有权限，请联系管理员')).toBeVisible()
  for (const name of ['点击重试', '批量操作']) await expect(page.getByRole('button', { name })).toBeHidden()
})
