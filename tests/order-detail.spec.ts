import type { Page } from '@playwright/test'
import { money, quantity, yuan } from '../src/common/money'
import { audit } from '../demo/audit'
import { agree, button, expect, test, toastOf, top, type Demo } from './fixture'

async function openOrder(demo: Demo, page: Page, status: number) {
  const order = demo.shop.orders.findLast((row) => row.status === status && row.order_type === 1 && row.ship_mode === 1)!
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)
  await expect(page.getByText(order.order_sn)).toBeVisible()
  return order
}

test('an order is reviewed, sent back, voided and deleted, and disappears from the list', async ({ demo, page }) => {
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
  for (const [what, amount] of [
    ['运费', '12.35'],
    ['优惠', '0.1'],
  ]) {
    await button(page, `修改${what}`).tap()
    await page.getByPlaceholder(`请输入${what}`).fill(amount)
    await button(page, '确定').tap()
    await expect(page.getByPlaceholder(`请输入${what}`)).toBeHidden()
  }
  expect(order).toMatchObject({ ship_money: 12.35, discount_money: 0.1 })
  await expect(due()).toContainText(yuan(order.total_payed))
  expect(audit(demo.shop)).toEqual([])
})

test('an action on an order that a colleague has just changed is refused, and the new status is shown', async ({ demo, page }) => {
  const order = await openOrder(demo, page, 20)
  order.status = 30
  await button(page, '财务审核').tap()
  await agree(page)
  await expect(toastOf(page)).toHaveText('订单状态已变更，请刷新后重试')
  await expect(button(page, '出库')).toBeVisible()

  await button(page, '修改运费').tap()
  await page.getByPlaceholder('请输入运费').fill('12')
  order.status = 50
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('订单状态已变更，不能修改')
  await expect(button(page, '再来一单')).toBeVisible()
  await expect(page.getByPlaceholder('请输入运费')).toHaveValue('12')
})

test('creator, delivery method and custom fields of an unreviewed order can be changed', async ({ demo, page }) => {
  const order = await openOrder(demo, page, 10)
  const card = (title: string) => page.locator('.card').filter({ hasText: title }).last()
  const creator = demo.shop.staff.find((row) => row.username === 'sales2')!
  await button(page, '修改下单人').tap()
  await page.getByText(creator.true_name).first().tap()
  await agree(page)
  await expect(card('订单单号')).toContainText(creator.true_name)

  await page.getByRole('button', { name: /^配送方式/ }).tap()
  await button(page, '快递').tap()
  await expect(page.getByRole('alertdialog')).toContainText(`配送方式改为快递？\n原为：${order.ship_style_name}`)
  await agree(page)
  await expect(card('配送方式')).toContainText('快递')

  await card('结算备注').getByRole('button', { name: '修改' }).tap()
  await page.getByRole('button', { name: /^\*?送达时段/ }).tap()
  await button(page, '晚间').tap()
  await button(page, '保存').tap()
  await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible()
  await expect(card('结算备注')).toContainText('晚间')
  expect(order).toMatchObject({ create_manage_id: creator.manage_id, ship_style: 5, field_list: { order_field_2: 3 } })
  expect(demo.shop.logs.slice(-3).every((row) => row.doc.id === order.order_id)).toBe(true)
})

test('an order can be shared only once its link has loaded, and the link shows it to the customer', async ({ demo, page }) => {
  await page.route('**/order/orderShare*', (route) => route.abort())
  const { order_sn } = await openOrder(demo, page, 10)
  await button(page, '分享').tap()
  await page.getByText('公众号分享').tap()
  await button(page, '点击重试').waitFor()
  await expect(button(page, '分享给客户')).toBeDisabled()
  await page.unrouteAll()
  const reply = page.waitForResponse('**/order/orderShare*')
  await button(page, '点击重试').tap()
  await button(page, '分享给客户').tap()
  await expect(page.getByText(/的订单$/)).toBeVisible()
  await page.goto((await (await reply).json()).data.url)
  await expect(page.getByText(`订单号：${order_sn}`)).toBeVisible()
})

test('an order can be copied for the same customer, or only its goods for another one', async ({ demo, page }) => {
  const order = await openOrder(demo, page, 50)
  const entry = top(page)
  const isRepeatedFor = async (name: string) => {
    await expect(page.getByPlaceholder('请输入客户名称')).toHaveValue(name)
    await expect(entry.getByText(order.lines[0].item_title)).toBeVisible()
  }
  await button(page, '再来一单').tap()
  await button(page, '复制本订单').tap()
  await isRepeatedFor(order.name)
  await page.goBack()
  await button(page, '确定').tap()

  const other = demo.shop.customers.find((row) => row.status === 1 && row.name !== order.name)!
  await button(page, '再来一单').tap()
  await button(page, '仅复制订单商品').tap()
  await page.getByPlaceholder('搜索客户名称').fill(other.name)
  await expect(entry.getByRole('article')).toHaveCount(1)
  await entry.getByRole('article').getByText(other.name).tap()
  await button(page, '已选好').tap()
  await isRepeatedFor(other.name)
})

test('an order and its copy have their totals, and the copy a creator, even if the server sends neither', async ({ demo, page }) => {
  const order = demo.shop.orders.findLast((row) => row.status === 50 && row.order_type === 1)!
  order.lines = [{ ...order.lines[0], is_gift: -1, is_bargain: -1, total: quantity(2), price: money(1.5), total_fee: money(3) }]
  demo.frugal = true
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)
  await expect(page.getByText('合计: 3.00')).toBeVisible()
  await button(page, '再来一单').tap()
  await button(page, '复制本订单').tap()
  await button(page, '保留原价').tap()
  await expect(top(page).getByText('合计: ¥ 3.00')).toBeVisible()
  await button(page, '结算').tap()
  await expect(top(page).getByRole('button', { name: /^下单人/ })).toContainText(demo.shop.staff[0].true_name)
})

test('an order whose goods or status failed to load can be loaded again', async ({ demo, page }) => {
  const order = demo.shop.orders.findLast((row) => row.status === 10)!
  for (const path of ['order/orderItemShow', 'shop/orderConfig']) await page.route(`**/${path}*`, (route) => route.abort(), { times: 1 })
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)
  await button(page, '点击重试').tap()
  await expect(page.getByText(order.lines[0].item_title)).toBeVisible()
  await expect(button(page, '一键复制')).toBeVisible()

  // The order is reviewed, but loading its new status fails.
  let looks = 0
  await page.route('**/order/show*', (route) => (++looks === 2 ? route.abort() : route.continue()))
  await button(page, '审核').tap()
  await agree(page)
  await expect(button(page, '审核')).toBeDisabled()
  await button(page, '点击重试').tap()
  await expect(button(page, '财务审核')).toBeEnabled()
})

test('Back leads to the order list, even if the order was opened by its address', async ({ demo, page }) => {
  await openOrder(demo, page, 30)
  await page.goBack()
  await expect(page.getByRole('heading', { name: '订单列表' })).toBeVisible()
})

test('a choice made on a picker after a reload goes to the page that opened the picker, and to no other', async ({ demo, page }) => {
  const order = demo.shop.orders.findLast((row) => row.status === 10)!
  const [narrowing, maker] = demo.shop.staff.filter(
    (row) => row.status === 1 && ![order.create_manage_id, order.manage_id].includes(row.manage_id),
  )
  const pickAfterReload = async (name: string) => {
    await button(page, name).waitFor()
    await page.reload()
    await button(page, name).tap()
  }
  await demo.open('pages/order/order/index')
  await button(page, '筛选').tap()
  await button(page, '下单人').tap()
  await pickAfterReload(narrowing.true_name)
  await top(page).getByText(order.order_sn).tap()
  await button(page, '修改下单人').tap()
  await pickAfterReload(maker.true_name)
  await agree(page)
  await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible()
  await expect(top(page).getByText(maker.true_name)).toBeVisible()
  const changes = demo.shop.logs.filter(({ remark }) => remark.startsWith('修改下单人'))
  expect(changes.map(({ remark }) => remark)).toEqual([`修改下单人为${maker.true_name}`])
})
