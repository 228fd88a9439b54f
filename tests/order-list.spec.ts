import { expect, test } from './fixture'

test('the list is searched, narrowed and told what the workbench waits for', async ({ demo, page }) => {
  await demo.open()
  await page.getByText('待发货订单').tap()
  await expect(page.getByRole('button', { name: '待发货', exact: true })).toBeVisible()
  const rows = page.locator('.page-layer:not(.covered) article')
  await expect(rows.first()).toContainText(/待发货|部分发货/)

  // A repeated search for one order leaves only that one, whatever status was chosen before.
  const order = demo.shop.orders.findLast((row) => row.status === 50)!
  await page.getByRole('button', { name: '待发货', exact: true }).tap()
  await page.getByRole('button', { name: '已完成' }).tap()
  await page.getByPlaceholder('搜索客户/订单单号').fill(order.order_sn)
  await expect(page.getByText('订单笔数: 1', { exact: true })).toBeVisible()
  await expect(rows).toHaveCount(1)
  await expect(rows).toContainText(order.order_sn)
})

test('by accounting date the range has no time of day', async ({ demo, page }) => {
  await demo.open('pages/order/order/index')
  const asked = page.waitForRequest((request) => request.url().includes('/order/index') && request.url().includes('time_type=2'))
  await page.getByRole('button', { name: '近30天' }).tap()
  await page.getByRole('button', { name: '记账日期' }).tap()
  const query = new URL((await asked).url()).searchParams
  expect(query.get('start')).toMatch(/^\d{4}-\d\d-\d\d$/)
  await page.getByRole('button', { name: '今日' }).tap()
  await expect(page.getByText(/^订单笔数: \d+$/)).toBeVisible()
})

test('staff without the right are told so and see no orders', async ({ demo, page }) => {
  await demo.open('pages/order/order/index', 'norole')
  await expect(page.getByRole('alert')).toHaveText('没有权限')
  await expect(page.getByText('加载失败')).toBeVisible()
})
