import type { Page } from '@playwright/test'
import { agree, button, expect, test, toastOf, top } from './fixture'

/** The server does what it is asked, but its answer gets lost. */
const loseAnswer = (page: Page, path: string) =>
  page.route(`**${path}`, async (route) => {
    await route.fetch()
    await route.abort()
  }, { times: 1 })

test('an action whose answer got lost shows what the server has, and offers only that', async ({ demo, page }) => {
  const order = demo.shop.orders.findLast((row) => row.status === 10)!
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)
  await loseAnswer(page, '/order/orderCheck')
  await button(page, '审核').tap()
  await agree(page)
  await expect(button(page, '财务审核')).toBeEnabled()
  await expect(button(page, '审核')).toBeHidden()
})

test('a colleague has changed the order while another page lay above it', async ({ demo, page }) => {
  const order = demo.shop.orders.findLast((row) => row.status === 20)!
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)
  await button(page, '操作日志').tap()
  await expect(top(page).getByText('新增订单')).toBeVisible()
  order.status = 30
  await page.goBack()
  await expect(button(page, '出库')).toBeVisible()
})

test('notes and vouchers are added once, whatever becomes of the answer', async ({ demo, page }) => {
  const order = demo.shop.orders.findLast((row) => row.status === 10 && row.pay_voucher_status === -1)!
  const rows = top(page).getByRole('article')
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)
  await button(page, '内部沟通').tap()
  await button(page, '添加内部备注').tap()
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('请填写备注')
  await page.getByPlaceholder('请输入内部备注信息').fill('先发冷冻品')
  await page.route('**/order/addCommunicationLog', (route) => route.abort(), { times: 1 })
  await button(page, '确定').tap()
  await expect(toastOf(page)).toContainText('网络连接失败')
  await expect(page.getByPlaceholder('请输入内部备注信息')).toHaveValue('先发冷冻品')
  await loseAnswer(page, '/order/addCommunicationLog')
  await button(page, '确定').tap()
  await expect(rows.filter({ hasText: '先发冷冻品' })).toHaveCount(1)
  await expect(page.getByPlaceholder('请输入内部备注信息')).toBeHidden()
  await page.goBack()

  await button(page, '交易凭证').tap()
  await button(page, '添加交易凭证').tap()
  const photo = await page.screenshot()
  await button(page, '添加图片').tap()
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.getByText('从相册中选择').tap()])
  await chooser.setFiles(['a.png', 'b.png'].map((name) => ({ name, mimeType: 'image/png', buffer: photo })))
  await expect(page.getByRole('button', { name: '删除图片' })).toHaveCount(2)
  await page.getByLabel('备注信息').fill('定金截图')
  await button(page, '保存').tap()
  await expect(rows.filter({ hasText: '定金截图' }).locator('img')).toHaveCount(2)
  await button(page, '添加交易凭证').tap()
  await expect(page.getByLabel('备注信息')).toHaveValue('')
})
