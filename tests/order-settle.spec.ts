import type { Page } from '@playwright/test'
import { money } from '@/common/money'
import { audit } from '../demo/audit'
import { customerOf } from '../demo/customer/records'
import { skusOf } from '../demo/goods/records'
import { skuRow } from '../demo/goods/rows'
import { setCharge } from '../demo/ledger/money'
import { customerRef, orderRef } from '../demo/order/refs'
import { localTime } from '../demo/world'
import { agree, button, expect, holdAnswers, loseAnswer, swipe, test, toastOf, type Demo } from './fixture'

/** Finds a row of the form by its label, whatever value it has. */
const field = (page: Page, name: string) => page.getByRole('button', { name: new RegExp(`^${name}`) })
const total = (page: Page) => page.getByText(/^\s*合计:/)
const place = (page: Page) => button(page, '下单').tap()

/** Goods sold by one unit, with plenty in stock. */
const goodsOf = (demo: Demo) =>
  demo.shop.goods.filter(
    (row) =>
      row.unit_type === -1 &&
      skusOf(row).length === 1 &&
      demo.shop.stock.some((stock) => stock.item_sku_id === row.sku[0].item_sku_id && Number(stock.stock) > 100),
  )

/** A customer in the city who owes nothing and has no order yet. */
function newcomer(demo: Demo) {
  const { customers, orders, customerAddresses } = demo.shop
  const customer = customers.find(
    (row) =>
      row.status === 1 && row.city_id === 4301 && !row.owed_since && !orders.some((order) => order.wholesaler_id === row.wholesaler_id),
  )!
  Object.assign(customer, { contact_name: '周掌柜', mobile: '13700001234' })
  return { customer, addresses: customerAddresses.filter((row) => row.wholesaler_id === customer.wholesaler_id) }
}

/** Opens the settlement of an unfinished order: 3 and 2 of two goods at 10.05. */
async function settle(demo: Demo, page: Page, amount = '¥') {
  const { customer } = newcomer(demo)
  const staff = demo.shop.staff.find((row) => row.username === 'clerk')!
  const goodsList = goodsOf(demo)
    .slice(0, 2)
    .map((goods, index) => ({
      ...skuRow(demo.shop, goods, goods.sku[0]),
      type_unit: 1,
      is_bargain: -1,
      total: 3 - index,
      unit_total: 3 - index,
      price: 10.05,
      total_fee: (10.05 * (3 - index)).toFixed(2),
    }))
  const call = { world: demo.world, shop: demo.shop, staff, token: '', now: localTime() }
  const draft = { created: 7, head: { customer: customerOf(customer, call) }, goods: goodsList, gifts: [] }
  const key = `adminMobile:${demo.shop.info.shop_id}:${staff.manage_id}:order-draft-7`
  await page.addInitScript(
    ([name, value]) => sessionStorage.laid ?? (localStorage.setItem(name, value), (sessionStorage.laid = '1')),
    [key, JSON.stringify(draft)],
  )
  await demo.open('pages/order/order-add/index?draft=7&keepPrice=1', 'clerk')
  await button(page, '结算').tap()
  await page.getByRole('heading', { name: '结算' }).waitFor()
  await expect(total(page).last()).toContainText(amount)
  return customer
}

const fillField = async (page: Page) => {
  await page.locator('label').getByText('送达时段').tap()
  await button(page, '下午').tap()
}

const drafts = (page: Page) => page.evaluate(() => Object.keys(localStorage).filter((key) => key.includes('draft')))

test.afterEach(({ demo }) => expect(demo.world.shops.flatMap(audit)).toEqual([]))

test('discount, freight, invoice, remark and custom fields are stored as they are shown', async ({ demo, page }) => {
  const customer = await settle(demo, page)
  const before = demo.shop.orders.length
  await page.getByLabel('订单优惠').fill('1.255')
  await page.getByLabel('运费').fill('8')
  await page.getByRole('switch').tap()
  await expect(page.getByText('增值税普通发票(3.00%)')).toBeVisible()
  await field(page, '发票信息').tap()
  await page.getByText('确认', { exact: true }).tap()
  await expect(page.getByText('请添加纳税人识别码').last()).toBeVisible()
  await page.getByText('个人', { exact: true }).tap()
  await page.getByLabel('发票抬头:').fill('周掌柜')
  await page.getByText('确认', { exact: true }).tap()
  // 50.25 - 1.25 + 8 + 1.51
  await expect(total(page).last()).toContainText('¥ 58.51')
  // The total is still the same after going back to the goods, even if the tax rate only loads on the second try.
  await page.goBack()
  await page.route('**/shop/getInvoiceInfo', (route) => route.abort(), { times: 1 })
  await button(page, '结算').tap()
  await page.getByText('点击重新计算').last().tap()
  await expect(total(page).last()).toContainText('¥ 58.51')
  await button(page, '修改').last().tap()
  await page.getByPlaceholder('请输入备注信息').fill('<b>尽快</b>')
  await button(page, '确定').tap()

  await place(page)
  await expect(toastOf(page)).toHaveText('送达时段不能为空')
  await fillField(page)
  await button(page, '下单').dblclick()
  await expect.poll(() => demo.shop.orders.length).toBe(before + 1)
  expect(demo.shop.orders.at(-1)).toMatchObject({
    wholesaler_id: customer.wholesaler_id,
    status: 10,
    total_payed: 58.51,
    discount_money: 1.25,
    ship_money: 8,
    receiver_remark: '<b>尽快</b>',
    invoice: { header_type: 1, finances_name: '周掌柜', finances_bank: '' },
    field_list: { order_field_2: 2 },
  })
  await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible()
  expect(await drafts(page)).toEqual([])
  await button(page, '再来一单').tap()
  await button(page, '复制本订单').tap()
  await expect.poll(() => drafts(page)).toHaveLength(1)
})

test('an order can still be placed after the shop has changed its settings', async ({ demo, page }) => {
  await settle(demo, page)
  await page.getByLabel('订单优惠').fill('5')
  await fillField(page)
  Object.assign(demo.shop.info, { is_discount: -1, order_edit_price: -1 })
  demo.shop.orderFields.push({ field_key: 'order_field_9', field_name: '收货暗号', field_type: 1, is_required: 1, is_edit: 1 })
  await place(page)
  await expect(toastOf(page)).toContainText('价格已变动，请返回重新确认')
  await expect(page.getByLabel('订单优惠')).toBeHidden()
  await page.getByLabel('收货暗号').fill('芝麻')
  await page.goBack()
  await button(page, '结算').tap()
  await expect(page.getByRole('heading', { name: '结算' })).toBeVisible()
  await expect(total(page).last()).toContainText('¥')
  const shown = (await total(page).last().textContent())!.replace(/[^\d.]/g, '')
  await place(page)
  await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible()
  expect(demo.shop.orders.at(-1)).toMatchObject({ total_payed: money(shown), field_list: { order_field_9: '芝麻' } })
})

test('the typed freight and the chosen delivery method stay when the delivery methods load late', async ({ demo, page }) => {
  let answer = await holdAnswers(page, '/shop/deliveryStyle')
  await settle(demo, page, '计算中')
  await page.getByLabel('运费').fill('88')
  answer()
  await expect(total(page).last()).toContainText('¥ 138.25')
  await expect(field(page, '配送方式')).toContainText('市内配送')

  answer = await holdAnswers(page, '/shop/deliveryStyle')
  await button(page, '修改').first().tap()
  await button(page, '保存').tap()
  await field(page, '配送方式').tap()
  await button(page, '物流托运').tap()
  answer()
  await expect(total(page).last()).toContainText('¥ 85.25')
  await expect(field(page, '配送方式')).toContainText('物流托运')

  // No delivery method serves the address. Looking for one must not change the agreed freight.
  demo.shop.orderSettings.styles = []
  await button(page, '修改').first().tap()
  await button(page, '保存').tap()
  await expect(total(page).last()).toContainText('¥ 50.25')
  await page.getByLabel('运费').fill('20')
  await field(page, '配送方式').tap()
  await expect(toastOf(page)).toHaveText('该地址暂无可选的配送方式')
  await expect(total(page).last()).toContainText('¥ 70.25')
})

test('a pick-up order needs a pick-up point and a phone number, and has no freight', async ({ demo, page }) => {
  await settle(demo, page)
  await expect(total(page).last()).toContainText('¥ 60.25')
  await field(page, '配送类型').tap()
  await button(page, '自提模式').tap()
  await expect(total(page).last()).toContainText('¥ 50.25')
  await fillField(page)
  await place(page)
  await expect(toastOf(page)).toHaveText('请选择自提点')
  await button(page, '选择自提点').tap()
  await page.getByText('四方坪自提点').tap()
  await button(page, '修改').nth(1).tap()
  await page.getByPlaceholder('请填写提货人电话').fill('')
  await button(page, '确定').tap()
  await place(page)
  await expect(toastOf(page)).toHaveText('请填写提货人电话')
  await button(page, '修改').nth(1).tap()
  await page.getByPlaceholder('请填写提货人电话').fill('+86 139-1111-2222')
  await button(page, '确定').tap()
  await place(page)
  await expect
    .poll(() => demo.shop.orders.at(-1))
    .toMatchObject({ ship_mode: 2, carry_name: '四方坪自提点', consignee_mobile: '13911112222', total_payed: 50.25, ship_money: 0 })
})

test('the delivery types and the rule that an order needs an address are waited for', async ({ demo, page }) => {
  const { customer, addresses } = newcomer(demo)
  customer.address = ''
  demo.shop.customerAddresses = demo.shop.customerAddresses.filter((row) => !addresses.includes(row))
  const answer = await holdAnswers(page, '/shop/shipMoney')
  await settle(demo, page)
  await fillField(page)
  const before = demo.shop.orders.length
  await place(page)
  await expect(page.locator('.van-button--loading')).toBeVisible()
  await field(page, '配送类型').tap()
  answer()
  await expect(toastOf(page)).toHaveText('请选择收货地址')
  await expect(button(page, '自提模式')).toBeVisible()
  expect(demo.shop.orders).toHaveLength(before)
})

test('an order can be placed even if the request for the delivery types is refused', async ({ demo, page }) => {
  await page.route('**/shop/shipMoney', (route) => route.fulfill({ json: { code: 1, msg: '没有权限' } }))
  await settle(demo, page)
  await fillField(page)
  const before = demo.shop.orders.length
  await place(page)
  await expect.poll(() => demo.shop.orders.length).toBe(before + 1)
})

test('Back cancels the merge with an open order, and after a refused merge a new order can be placed', async ({ demo, page }) => {
  const customer = await settle(demo, page)
  await fillField(page)
  const open = demo.shop.orders.find((row) => row.status === 10 && row.ship_mode === 1)!
  const context = { world: demo.world, shop: demo.shop, staff: demo.shop.staff[0], now: open.created }
  setCharge(context, customerRef(open), orderRef(open), money(0))
  Object.assign(open, { wholesaler_id: customer.wholesaler_id, receiver_address: '人民路1号', receiver_remark: '别人的备注' })
  setCharge(context, customerRef(open), orderRef(open), open.total_payed)
  const before = demo.shop.orders.length

  await place(page)
  await expect(page.getByText(`合并至订单: ${open.order_sn}`)).toBeVisible()
  await expect(page.getByText(/^将送至：.*人民路1号/)).toBeVisible()
  await page.goBack()
  await expect(page.getByText('合并提示')).toBeHidden()
  expect(demo.shop.orders).toHaveLength(before)

  await place(page)
  await expect(page.getByText('合并提示')).toBeVisible()
  open.status = 20
  await button(page, '确定合并').tap()
  await expect(toastOf(page)).toHaveText('订单状态已变更，请刷新后重试')
  open.status = 10
  await place(page)
  await button(page, '不合并').tap()
  await expect.poll(() => demo.shop.orders.length).toBe(before + 1)
  expect(demo.shop.orders.at(-1)).toMatchObject({ receiver_remark: '', total_payed: 60.25 })
})

test('a lost reply doesn’t merge the same goods into an open order twice, even if the server returned no order id', async ({
  demo,
  page,
}) => {
  const customer = await settle(demo, page)
  await fillField(page)
  const open = demo.shop.orders.find((row) => row.status === 10 && row.ship_mode === 1)!
  const context = { world: demo.world, shop: demo.shop, staff: demo.shop.staff[0], now: open.created }
  setCharge(context, customerRef(open), orderRef(open), money(0))
  Object.assign(open, { wholesaler_id: customer.wholesaler_id, is_invoice: 1 })
  setCharge(context, customerRef(open), orderRef(open), open.total_payed)
  const lines = open.lines.length
  // A server may return only the number of the order, and no id.
  await page.route('**/order/checkMerge', async (route) => {
    const response = await route.fetch()
    const { order, ...json } = await response.json()
    await route.fulfill({ response, json: { ...json, order: { ...order, order_id: undefined } } })
  })
  open.is_invoice = 0
  // The request itself gets lost first, so nothing is merged yet.
  await page.route('**/order/merge', (route) => route.abort(), { times: 1 })
  await place(page)
  await button(page, '确定合并').tap()
  await expect(page.getByRole('alertdialog')).toContainText('没有收到下单结果')
  await button(page, '留在本页').tap()
  await loseAnswer(page, '/order/merge')
  await place(page)
  await button(page, '再次下单').tap()
  await button(page, '确定合并').tap()
  await expect(toastOf(page)).toHaveText('合并成功')
  await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible()
  expect(open.lines).toHaveLength(lines + 2)
})

for (const [what, prepare] of [
  ['an invoice', async (demo: Demo) => void (demo.shop.orders.findLast((row) => row.status === 10)!.is_invoice = 1)],
  ['agreed freight', (_: Demo, page: Page) => page.getByLabel('运费').fill('20')],
] as const)
  test(`an order with ${what} isn't merged into an open one`, async ({ demo, page }) => {
    const customer = await settle(demo, page)
    await fillField(page)
    const open = demo.shop.orders.findLast((row) => row.status === 10)!
    const context = { world: demo.world, shop: demo.shop, staff: demo.shop.staff[0], now: open.created }
    setCharge(context, customerRef(open), orderRef(open), money(0))
    Object.assign(open, { wholesaler_id: customer.wholesaler_id, ship_mode: 1 })
    setCharge(context, customerRef(open), orderRef(open), open.total_payed)
    await prepare(demo, page)
    const before = demo.shop.orders.length
    await place(page)
    await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible()
    expect(demo.shop.orders).toHaveLength(before + 1)
  })

test('if the reply to a new order got lost, the app asks before sending the order again', async ({ demo, page, context }) => {
  await settle(demo, page)
  const before = demo.shop.orders.length
  await fillField(page)
  await page.route('**/order/orderCreate', async (route) => {
    await route.fetch()
    await route.abort('timedout')
  })
  await place(page)
  await expect(page.getByRole('alertdialog')).toContainText('订单可能已经生成')
  await button(page, '留在本页').tap()
  await page.reload()
  await button(page, '结算').tap()
  await fillField(page)
  await place(page)
  await expect(page.getByRole('alertdialog')).toContainText('确定再次下单吗？')
  await button(page, '取消').tap()
  expect(demo.shop.orders).toHaveLength(before + 1)

  // If the retry fails because the phone is offline, the app still doesn't know whether the first request was booked.
  await context.setOffline(true)
  await place(page)
  await button(page, '再次下单').tap()
  await expect(toastOf(page)).toContainText('网络连接失败')
  await expect(page.locator('.van-button--loading')).toBeHidden()
  await context.setOffline(false)
  await page.unroute('**/order/orderCreate')
  await page.route('**/order/orderCreate', (route) => route.abort())
  await place(page)
  await button(page, '再次下单').tap()
  await button(page, '不合并').tap()
  await button(page, '查看订单').tap()
  await expect(page.getByText('订单笔数: 1')).toBeVisible()
  await expect(page.getByText(demo.shop.orders.at(-1)!.order_sn)).toBeVisible()
  expect(await drafts(page)).toHaveLength(1)
})

test('custom fields load once the network is back, and an unsent order can be placed without a question', async ({
  demo,
  page,
  context,
}) => {
  await page.route('**/order/fieldOrder', (route) => route.abort())
  await settle(demo, page)
  await expect(page.getByText('加载失败')).toBeVisible()
  await page.unroute('**/order/fieldOrder')
  await fillField(page)
  const before = demo.shop.orders.length
  await context.setOffline(true)
  await place(page)
  await expect(toastOf(page)).toContainText('网络连接失败')
  await expect(page.locator('.van-button--loading')).toBeHidden()
  await expect(page.getByRole('alertdialog')).toBeHidden()
  await context.setOffline(false)
  await place(page)
  await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible()
  expect(demo.shop.orders).toHaveLength(before + 1)
})

test('placing an order names the goods that have sold out, and everything typed stays', async ({ demo, page }) => {
  demo.shop.info.exceed_inventory_stockout = -1
  newcomer(demo).customer.field_list = { wholesaler_1: 1 }
  await settle(demo, page)
  await fillField(page)
  await expect(button(page, '客户类型')).toContainText('餐饮')
  await button(page, '客户类型').tap()
  await button(page, '食堂').tap()
  await page.getByLabel('订单优惠').fill('5')
  await button(page, '修改').last().tap()
  await page.getByPlaceholder('请输入备注信息').fill('放门卫处')
  await button(page, '确定').tap()
  const [goods] = goodsOf(demo)
  const rows = demo.shop.stock.filter((row) => row.item_sku_id === goods.sku[0].item_sku_id)
  const locked = rows.map((row) => row.locked)
  rows.forEach((row) => (row.locked = row.stock))
  await place(page)
  await expect(page.getByText('已售罄')).toBeVisible()
  await expect(toastOf(page)).toBeHidden()
  await page.goBack()
  await expect(page.getByText('已售罄')).toBeHidden()
  rows.forEach((row, index) => (row.locked = locked[index]))
  await expect(page.getByLabel('订单优惠')).toHaveValue('5')

  // Everything that was typed is still there after going back to the goods, and after a reload.
  await page.goBack()
  await button(page, '结算').tap()
  await expect(page.getByLabel('订单优惠')).toHaveValue('5')
  await page.reload()
  await button(page, '结算').tap()
  await expect(page.getByLabel('订单优惠')).toHaveValue('5')
  await expect(button(page, '送达时段')).toContainText('下午')
  await expect(button(page, '客户类型')).toContainText('食堂')
  await button(page, '修改').last().tap()
  await expect(page.getByPlaceholder('请输入备注信息')).toHaveValue('放门卫处')
})

test('a reload while settling leads back to the goods, and placing an order waits for its freight', async ({ demo, page }) => {
  await settle(demo, page)
  await page.reload()
  await expect(page.getByText('已选商品清单')).toBeVisible()
  await page.route('**/shop/freight', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 1000))
    await route.continue()
  })
  await button(page, '结算').tap()
  await fillField(page)
  await place(page)
  await expect.poll(() => demo.shop.orders.at(-1)).toMatchObject({ total_payed: 60.25, ship_money: 10 })
})

test('an order isn’t placed until its freight has loaded', async ({ demo, page }) => {
  await page.route('**/shop/freight', (route) => route.abort(), { times: 2 })
  await settle(demo, page, '点击重新计算')
  await fillField(page)
  await expect(toastOf(page)).toBeHidden()
  await place(page)
  await expect(toastOf(page)).toContainText('网络')
  await place(page)
  await expect.poll(() => demo.shop.orders.at(-1)).toMatchObject({ total_payed: 60.25, ship_money: 10 })
})

test('if the server refuses the freight of a delivery method, the order isn’t placed with that of the previous one', async ({
  demo,
  page,
}) => {
  await settle(demo, page)
  await expect(page.getByLabel('运费')).toHaveValue('10')
  const refuse = (msg: string) => page.route('**/shop/freight', (route) => route.fulfill({ json: { code: 1, msg } }))
  await refuse('该配送方式暂停服务')
  await field(page, '配送方式').tap()
  await page.getByRole('dialog').getByText('物流托运').tap()
  await expect(page.getByLabel('运费')).toHaveValue('')
  await expect(button(page, '点击重新计算')).toBeVisible()
  await fillField(page)
  // Another message, because the toast with the first one may still be shown.
  await refuse('该配送方式仍未恢复')
  await place(page)
  await expect(toastOf(page)).toHaveText('该配送方式仍未恢复')
  const orders = demo.shop.orders.length
  const answer = await holdAnswers(page, '/shop/freight')
  await place(page)
  await page.getByLabel('运费').fill('2')
  answer()
  await expect(page.locator('.van-button--loading')).toBeHidden()
  await expect(total(page).last()).toContainText('52.25')
  await page.getByLabel('运费').fill('25')
  await place(page)
  await expect.poll(() => demo.shop.orders.slice(orders)).toMatchObject([{ total_payed: 75.25, ship_money: 25 }])
})

test('an order isn’t placed with a half-typed freight while its custom fields are loading', async ({ demo, page }) => {
  demo.shop.orderFields = []
  let answer = () => {}
  const answered = new Promise<void>((resolve) => (answer = resolve))
  await page.route('**/order/fieldOrder', (route) => answered.then(() => route.continue()))
  await settle(demo, page)
  await expect(page.getByLabel('运费')).toHaveValue('10')
  const orders = demo.shop.orders.length
  await place(page)
  await page.getByLabel('运费').fill('2')
  answer()
  await expect(page.locator('.van-button--loading')).toBeHidden()
  await page.getByLabel('运费').fill('25')
  await place(page)
  await expect.poll(() => demo.shop.orders.slice(orders)).toMatchObject([{ total_payed: 75.25, ship_money: 25 }])
})

test('an order isn’t placed while the user is typing in a custom field', async ({ demo, page }) => {
  await settle(demo, page)
  await fillField(page)
  const answer = await holdAnswers(page, '/shop/freight')
  await field(page, '配送方式').tap()
  await page.getByRole('dialog').getByText('物流托运').tap()
  const orders = demo.shop.orders.length
  await place(page)
  await page.getByRole('textbox', { name: '结算备注' }).fill('月底')
  answer()
  await expect(page.locator('.van-button--loading')).toBeHidden()
  await page.getByRole('textbox', { name: '结算备注' }).fill('月底一起结')
  await place(page)
  await expect.poll(() => demo.shop.orders.slice(orders)).toMatchObject([{ field_list: { order_field_1: '月底一起结' } }])
})

test('the typed freight is kept if the delivery methods load only when the order is placed', async ({ demo, page }) => {
  await page.route('**/shop/deliveryStyle*', (route) => route.abort(), { times: 1 })
  await settle(demo, page, '点击重新计算')
  await page.getByLabel('运费').fill('20')
  await fillField(page)
  await place(page)
  await expect.poll(() => demo.shop.orders.at(-1)).toMatchObject({ total_payed: 70.25, ship_money: 20 })
})

test('an invoice that was switched off again stays off when its settings load late', async ({ demo, page }) => {
  await settle(demo, page)
  let letGo = () => {}
  const gate = new Promise<void>((resolve) => (letGo = resolve))
  await page.route('**/shop/getInvoiceInfo', async (route) => {
    await gate
    await route.continue()
  })
  await page.getByRole('switch').tap()
  await page.getByRole('switch').tap()
  const late = page.waitForResponse('**/shop/getInvoiceInfo')
  letGo()
  await late
  await expect(total(page).last()).toContainText('¥ 60.25')
  await expect(page.getByRole('switch')).toHaveAttribute('aria-checked', 'false')
  await expect(field(page, '发票类型')).toBeHidden()

  // The invoice settings fail to load while the order is being placed. It must not be placed without the invoice.
  await fillField(page)
  const before = demo.shop.orders.length
  const placed = new Promise<void>((resolve) => (letGo = resolve))
  await page.route('**/shop/getInvoiceInfo', async (route) => {
    await placed
    await route.abort()
  })
  await page.getByRole('switch').tap()
  await place(page)
  letGo()
  await expect(page.getByRole('switch')).toHaveAttribute('aria-checked', 'false')
  await expect(page.locator('.van-button--loading')).toBeHidden()
  expect(demo.shop.orders).toHaveLength(before)
})

test('a new address is read from pasted text and picked for the order', async ({ demo, page }) => {
  await settle(demo, page)
  await button(page, '常用收货地址').tap()
  await button(page, '新增收货地址').tap()
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('请填写收货人')
  await page.getByLabel('识别内容').fill('湖北省武汉市武昌区中南路9号 沈老板 139 2222 3333')
  await button(page, '智能识别').tap()
  await expect(page.getByText('湖北省 武汉市 武昌区')).toBeVisible()
  // The server stores the address, but its reply gets lost.
  await page.route('**/address/addAddress', async (route) => void (await route.fetch(), await route.abort()))
  await button(page, '保存').tap()
  await page.getByPlaceholder('搜索收货人姓名/电话').fill('沈老板')
  await expect(page.getByRole('article')).toHaveText([/沈老板/])
  await page.getByRole('article').tap()
  await expect(page.getByText('湖北省武汉市武昌区 中南路9号')).toBeVisible()
  // City delivery, the default, doesn't serve this address. So no delivery method is chosen.
  await expect(field(page, '配送方式')).toContainText('请选择')
  await fillField(page)
  await place(page)
  await expect(toastOf(page)).toHaveText('请选择配送方式')
})

test('a half-typed address survives a restart, and a second pasted message replaces the first completely', async ({ demo, page }) => {
  await settle(demo, page)
  const edit = () => page.locator('[name="receiver"]').tap()
  const [name, mobile] = [page.getByPlaceholder('请填写收货人'), page.getByPlaceholder('请填写收货电话')]
  const read = async (text: string) => {
    await page.getByLabel('识别内容').fill(text)
    await button(page, '智能识别').tap()
  }
  await edit()
  const before = await mobile.inputValue()
  await read('湖北省武汉市武昌区中南路9号 沈老板 139 2222 3333')
  await expect(mobile).toHaveValue('13922223333')
  await read('湖南省长沙市岳麓区麓山南路186号 李晓明')
  await expect(name).toHaveValue('李晓明')
  await expect(mobile).toHaveValue(before)
  await name.fill('李晓明（二楼）')
  await page.reload()
  await button(page, '结算').tap()
  await edit()
  await expect(name).toHaveValue('李晓明（二楼）')
})

test('an address is edited and deleted in the customer’s address book', async ({ demo, page }) => {
  const { customer, addresses } = newcomer(demo)
  await demo.open(`pages/order/order-address/index?wholesaler_id=${customer.wholesaler_id}`)
  const row = page.getByRole('article').last()
  await row.getByRole('button', { name: '修改收货地址' }).tap()
  await page.getByPlaceholder('请填写收货人').fill('沈掌柜')
  // A colleague corrects the phone number in the meantime, which must stay.
  addresses.at(-1)!.mobile = '13600000009'
  await loseAnswer(page, '/address/editAddress')
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('保存成功')
  await expect(row).toContainText('沈掌柜13600000009')
  await swipe(page, row)
  await button(page, '删除').last().tap()
  await agree(page)
  await expect(toastOf(page)).toHaveText('删除成功')
  const left = demo.shop.customerAddresses.filter((address) => address.wholesaler_id === customer.wholesaler_id)
  expect(left).toEqual(addresses.slice(0, -1))
})
