import { readFileSync } from 'node:fs'
import { audit } from '../demo/audit'
import * as steps from '../demo/order/steps'
import { adjustAccount } from '../demo/ledger/money'
import { localTime } from '../demo/world'
import { money, subtract, yuan } from '../src/common/money'
import { agree, button, expect, loseAnswer, test, toastOf, top } from './fixture'

test('after a lost reply, an order shows its new status and only the actions for it', async ({ demo, page }) => {
  const order = demo.shop.orders.findLast((row) => row.status === 10)!
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)
  await loseAnswer(page, '/order/orderCheck')
  await button(page, '审核').tap()
  await agree(page)
  await expect(button(page, '财务审核')).toBeEnabled()
  await expect(button(page, '审核')).toBeHidden()
})

test('an order shows a colleague’s change when the user comes back to it', async ({ demo, page }) => {
  const order = demo.shop.orders.findLast((row) => row.status === 20)!
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)
  await button(page, '操作日志').tap()
  await expect(top(page).getByText('新增订单')).toBeVisible()
  order.status = 30
  await page.goBack()
  await expect(button(page, '出库')).toBeVisible()
})

test('Back from a notification’s page leads to the half-filled form, whose input is kept if it closes beneath', async ({ demo, page }) => {
  const [{ order_id }] = demo.shop.orders
  const [{ warehouse_id }] = demo.shop.warehouses
  const name = top(page).getByRole('textbox').first()
  const heading = (title: string) => top(page).getByRole('heading', { name: title })
  /** The app starts to listen for notifications when it is idle, so the event is repeated until it works. */
  const tapNotice = (data: object, title: string) =>
    expect(async () => {
      await page.evaluate((data) => void navigator.serviceWorker.dispatchEvent(new MessageEvent('message', { data })), data)
      await expect(heading(title)).toBeVisible({ timeout: 3000 })
    }).toPass()
  const shortage = { type: 'inventory_warning', data: { warehouse_id } }

  await demo.open('pages/stock/warehouse/warehouse-add')
  await name.fill('三号冷库')
  await tapNotice({ type: 'payment', data: { order_id } }, '订单详情')
  await page.goBack()
  await expect(name).toHaveValue('三号冷库')
  await tapNotice(shortage, '库存现状')
  await page.goBack()
  await expect(name).toHaveValue('三号冷库')

  // Back from the details opens a new list, and from there the workbench.
  await tapNotice(shortage, '库存现状')
  await top(page).getByRole('article').first().tap()
  await expect(heading('库存详情')).toBeVisible()
  await page.goBack()
  await expect(heading('库存现状')).toBeVisible()
  await page.goBack()
  await expect(heading('工作台')).toBeVisible()
  await demo.open('pages/stock/warehouse/warehouse-add')
  await button(page, '继续编辑').tap()
  await expect(name).toHaveValue('三号冷库')
})

test('a lost reply doesn’t add a note twice, and the photos of a voucher survive a restart', async ({ demo, page }) => {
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
  await button(page, '添加内部备注').tap()
  await page.getByPlaceholder('请输入内部备注信息').fill('周一再送')
  await button(page, '关闭').tap()
  await page.goBack()
  await button(page, '离开').tap()

  await button(page, '交易凭证').tap()
  await button(page, '添加交易凭证').tap()
  const photo = await page.screenshot()
  await button(page, '添加图片').tap()
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.getByText('从相册中选择').tap()])
  await chooser.setFiles(['a.png', 'b.png'].map((name) => ({ name, mimeType: 'image/png', buffer: photo })))
  await expect(page.getByRole('button', { name: '删除图片' })).toHaveCount(2)
  await page.getByLabel('备注信息').fill('定金截图')
  // The phone may kill the app while the camera is open.
  await page.reload()
  await expect(page.getByRole('button', { name: '删除图片' })).toHaveCount(2)
  await button(page, '保存').tap()
  await expect(rows.filter({ hasText: '定金截图' }).locator('img')).toHaveCount(2)
  await button(page, '添加交易凭证').tap()
  await expect(page.getByLabel('备注信息')).toHaveValue('')
})

test('reviewing several orders lists each failure, stops at a lost reply, and leaves the remaining orders ticked', async ({
  demo,
  page,
}) => {
  const orders = demo.shop.orders
    .filter((row) => row.status === 10)
    .slice(-5)
    .reverse()
  demo.shop.orders = [...orders].reverse()
  await demo.open('pages/order/order/index')
  await button(page, '批量操作').tap()
  await button(page, '审核').tap()
  await expect(toastOf(page)).toHaveText('请选择订单')
  for (const { order_sn } of orders) await top(page).getByText(order_sn).tap()
  orders[1].status = 20
  let sent = 0
  await page.route('**/order/orderCheck', (route) => (++sent === 4 ? route.abort() : route.continue()))
  await button(page, '审核').tap()
  await agree(page)
  await expect(page.getByText('共操作5笔订单 (成功2笔，失败2笔)')).toBeVisible()
  await expect(page.getByText(`${orders[1].order_sn}失败原因：订单状态已变更，请刷新后重试`)).toBeVisible()
  await expect(page.getByText(`${orders[3].order_sn}失败原因：未收到结果，请核对`)).toBeVisible()
  expect(orders.map((row) => row.status)).toEqual([20, 20, 20, 10, 10])
  await button(page, '关闭').tap()
  await expect(top(page).getByText('待财务审核')).toHaveCount(3)
  await expect(page.getByText('已选1')).toBeVisible()
  await page.goBack()
  await expect(button(page, '批量操作')).toBeVisible()
  await expect(top(page).getByRole('heading', { name: '订单列表' })).toBeVisible()
})

test('ticked orders stay ticked while new orders push them further down the list', async ({ demo, page }) => {
  const { orders } = demo.shop
  const later = orders.splice(-25)
  const ticked = orders.slice(-3)
  const comeBack = () => page.evaluate(() => dispatchEvent(new Event('visibilitychange')))
  await demo.open('pages/order/order/index')
  await button(page, '批量操作').tap()
  for (const { order_sn } of ticked) await top(page).getByText(order_sn).tap()
  let size = 0
  page.on('request', (request) => (size = Math.max(size, Number(new URL(request.url()).searchParams.get('limit')))))
  for (const arrived of [later.slice(0, 12), later.slice(12, 24), later.slice(24)]) {
    orders.push(...arrived)
    await comeBack()
    await expect(top(page).getByText(arrived.at(-1)!.order_sn)).toBeVisible()
    await expect(page.getByText('已选3')).toBeVisible()
  }
  // Even if the list stays open all day, it only requests its first rows and the new ones.
  expect(size).toBe(10 + later.length)
  // Once nothing is ticked, the list no longer keeps all these rows.
  await page.goBack()
  await button(page, '工作台').tap()
  await expect(top(page).getByText('订单相关')).toBeVisible()
  size = 0
  await button(page, '订单').tap()
  await expect.poll(() => size).toBe(30)
})

test('collecting payment for several orders reports failures, and keeps the form as it was filled in', async ({ demo, page }) => {
  const all = demo.shop.orders
  const [paid, owing] = (demo.shop.orders = all.filter((row) => row.status > 10 && row.finance_status === 1).slice(-2))
  await demo.open('pages/order/order/index')
  await button(page, '批量操作').tap()
  for (const { order_sn } of [paid, owing]) await top(page).getByText(order_sn).tap()
  await button(page, '更多').tap()
  await button(page, '收款').last().tap()
  const collect = page.getByRole('dialog', { name: '批量收款' }).getByRole('button', { name: '收款', exact: true })
  await collect.tap()
  await expect(toastOf(page)).toHaveText('请选择支付方式!')
  await page.getByRole('button', { name: '支付方式' }).tap()
  await button(page, '现金收款').tap()
  await expect(page.getByText('门店现金')).toBeVisible()
  steps.receivePayment({ world: demo.world, shop: demo.shop, staff: demo.shop.staff[0], now: localTime() }, paid, paid.unpaid_money, 3)
  await collect.tap()
  await expect(page.getByText('共操作2笔订单 (成功1笔，失败1笔)')).toBeVisible()
  await button(page, '关闭').last().tap()
  await expect(page.getByText('门店现金')).toBeVisible()
  expect(owing.finance_status).toBe(3)
  demo.shop.orders = all
  expect(audit(demo.shop)).toEqual([])
})

test('an order can be paid in several ways at once, and a lost reply doesn’t pay it twice', async ({ demo, page }) => {
  const { shop } = demo
  const order = shop.orders.findLast((row) => row.status > 10 && row.finance_status === 1)!
  const customer = shop.customers.find((row) => row.wholesaler_id === order.wholesaler_id)!
  const context = { world: demo.world, shop, staff: shop.staff[0], now: localTime() }
  adjustAccount(context, { kind: 'customer', id: customer.wholesaler_id }, 'advance', money(500), {
    entered: { deposit_id: 1, add_time: context.now, remark: '', image: [] },
  })
  const { advance } = customer
  const owed = order.unpaid_money
  const amount = (label: string) => top(page).getByLabel(label)
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)
  await page.getByRole('button', { name: '收款记录' }).tap()
  await page.getByText('线上二维码收款').tap()
  const [saved] = await Promise.all([page.waitForEvent('download'), button(page, '下载二维码').tap()])
  expect(readFileSync(await saved.path()).toString('latin1', 1, 4)).toBe('PNG')
  await page.goBack()
  await button(page, '添加收款').tap()
  await expect(top(page).getByText('门店现金')).toBeVisible()
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('请填写付款金额')

  await amount('支付金额').fill(yuan(owed))
  await amount('预存款支付').fill('0.3')
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('收款金额不能大于待收金额')
  await amount('支付金额').fill('0.6')
  await amount('现金折扣').fill('1')
  await expect(top(page).getByText('1.9', { exact: true })).toBeVisible()
  await loseAnswer(page, '/finance/addReceipt')
  await button(page, '保存').tap()

  await expect(page.getByRole('heading', { name: '收款记录' })).toBeVisible()
  await expect(top(page).getByText('已收款')).toHaveCount(3)
  await expect(top(page).getByText(yuan(subtract(owed, money(1.9))), { exact: true })).toBeVisible()
  expect(customer.advance).toEqual(subtract(advance, money(0.3)))
  await button(page, '添加收款').tap()
  await page.getByRole('button', { name: '支付方式' }).tap()
  await button(page, '银行转账').tap()
  await amount('支付金额').fill(yuan(subtract(owed, money(1.9))))
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('请选择付款账户')
  await page.getByRole('button', { name: '收款账户' }).tap()
  await button(page, '农业银行 尾号0917').tap()
  await button(page, '保存').tap()
  await expect(page.getByRole('heading', { name: '收款记录' })).toBeVisible()
  await expect(top(page).getByText('农业银行 尾号0917')).toBeVisible()
  await expect(button(page, '添加收款')).toBeHidden()
  await page.goBack()
  await expect(page.getByRole('button', { name: '收款记录' })).toContainText('已收款')
  expect(audit(shop)).toEqual([])
})

test('the records of a retail store’s order are shown, but none can be added', async ({ demo, page }) => {
  const entry = { created: '2026-01-02 10:00:00', true_name: '店员', wholesaler_name: '一号店', remark: '门店记录', image: [] }
  const paid = {
    paid_price: 12,
    log_type: 2,
    status: 1,
    created: entry.created,
    payment_method_name: '现金收款',
    account_account_name: '',
    receipt_order_sn: 'SK-1',
    manage_name: '店员',
  }
  const replies: Record<string, unknown> = {
    orderShow: { unpaid_money: 5, total_payed: 17, paid_money: 12, finance_status: 2, status: 40 },
    payLog: [paid],
    orderEditLog: [entry],
    payVoucherLog: [entry],
  }
  await page.route('**/retailOrder/*', (route) => {
    const url = new URL(route.request().url())
    return route.fulfill({
      json: { code: url.search === '?retail_order_id=7' ? 0 : 500, msg: '', data: replies[url.pathname.split('/').at(-1)!] },
    })
  })
  const open = async (address: string) => {
    await page.goto('about:blank')
    await demo.open(address)
  }
  await open('pages/order/order-operating/index?id=7&isShop=true')
  await expect(page.getByText('门店记录')).toBeVisible()
  await open('pages/order/order-voucher/index?id=7&isShop=true&shopOrder=1')
  await expect(page.getByText('一号店')).toBeVisible()
  await expect(button(page, '添加交易凭证')).toBeHidden()
  await open('pages/order/order-collection/index?id=7&isNoShop=true&shopOrder=1')
  await expect(page.getByText('￥12.00退')).toBeVisible()
  await expect(button(page, '添加收款')).toBeHidden()
  await expect(page.getByText('线上二维码收款')).toBeHidden()
})
