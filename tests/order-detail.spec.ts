import type { Page } from '@playwright/test'
import { yuan } from '../src/common/money'
import { audit } from '../demo/audit'
import { expect, test, toastOf, type Demo } from './fixture'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const agree = (page: Page) => page.getByRole('alertdialog').getByRole('button', { name: '确定' }).tap()

async function openOrder(demo: Demo, page: Page, status: number) {
  const order = demo.shop.orders.findLast((row) => row.status === status && row.order_type === 1 && row.ship_mode === 1)!
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)
  await expect(page.getByText(order.order_sn)).toBeVisible()
  return order
}

test('an order is reviewed, sent back, voided and deleted, and the list follows', async ({ demo, page }) => {
  const order = await openOrder(demo, page, 10)
  await button(page, '审核').tap()
  await agree(page)
  await button(page, '财务审核').tap()
  await agree(page)
  await expect(page.getByText('待出库')).toBeVisible()
  expect(order.status).toBe(30)

  await button(page, '退回').tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '取消' }).tap()
  expect(order.status).toBe(30)
  await button(page, '退回').tap()
  await agree(page)
  await button(page, '作废').tap()
  await agree(page)
  await button(page, '删除').tap()
  await agree(page)

  await expect(page.getByRole('heading', { name: '订单列表' })).toBeVisible()
  await expect(page.getByText(order.order_sn)).toBeHidden()
  expect(demo.shop.orders).not.toContain(order)
  expect(audit(demo.shop)).toEqual([])
})

test('freight and discount change what the customer owes', async ({ demo, page }) => {
  const order = await openOrder(demo, page, 10)
  const due = () => page.getByText('待收金额:').locator('..')
  for (const [what, amount] of [['运费', '12.35'], ['优惠', '0.1']]) {
    await button(page, `修改${what}`).tap()
    await page.getByPlaceholder(`请输入${what}`).fill(amount)
    await button(page, '确定').tap()
    await expect(page.getByPlaceholder(`请输入${what}`)).toBeHidden()
  }
  expect(order).toMatchObject({ ship_money: 12.35, discount_money: 0.1 })
  await expect(due()).toContainText(yuan(order.total_payed))
  expect(audit(demo.shop)).toEqual([])
})

test('a colleague was faster: the server says so and the order shows as it is', async ({ demo, page }) => {
  const order = await openOrder(demo, page, 20)
  order.status = 30
  await button(page, '财务审核').tap()
  await agree(page)
  await expect(toastOf(page)).toBeVisible()
  expect(order.status).toBe(30)
})

test('an order is repeated for its customer, with its goods and gifts', async ({ demo, page }) => {
  const order = await openOrder(demo, page, 50)
  await button(page, '再来一单').tap()
  await button(page, '复制本订单').tap()
  await expect(page.getByRole('heading', { name: '销售单' })).toBeVisible()
  await expect(page.locator('.page-layer:not(.covered)').getByText(order.lines[0].item_title)).toBeVisible()
})

test('Back leads to the list, wherever the order was opened', async ({ demo, page }) => {
  await openOrder(demo, page, 30)
  await page.goBack()
  await expect(page.getByRole('heading', { name: '订单列表' })).toBeVisible()
})
