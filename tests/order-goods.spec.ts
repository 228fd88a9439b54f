import type { Locator, Page } from '@playwright/test'
import { money, quantity } from '../src/common/money'
import { audit } from '../demo/audit'
import * as steps from '../demo/order/steps'
import type { StoredGoods } from '../demo/goods/tables'
import { priceLine, type SentOrderLine } from '../demo/order/prices'
import { localTime } from '../demo/world'
import { expect, test, toastOf, top, type Demo } from './fixture'

const CUSTOMER = '福满果蔬批发(朝阳店)'
const button = (page: Page, name: string) => top(page).getByRole('button', { name, exact: true })
const answer = (page: Page, name: string) => page.getByRole('alertdialog').getByRole('button', { name, exact: true }).tap()
const amount = (page: Page) => top(page).getByText(/^\s*合计:/)
const card = (page: Page, text: string) => top(page).getByRole('article').filter({ hasText: text })
const box = (card: Locator, index = 0) => card.getByLabel('数量').nth(index)

async function type(field: Locator, text: string) {
  await field.fill(text)
  await field.blur()
}

const find = (demo: Demo, wanted: (goods: StoredGoods) => unknown) =>
  demo.shop.goods.find((goods) => goods.sku.length === 1 && wanted(goods))!

/** Returns goods with the same price for any quantity: without special prices, minimum or multiple. */
function plainGoods(demo: Demo, price: number): StoredGoods {
  const goods = find(demo, (row) => row.unit_type === -1 && !Number(row.quantity) && !Number(row.total_multiple))
  demo.shop.specialPrices = []
  goods.purchase_price = goods.sku[0].purchase_price = money(price)
  return goods
}

async function beginOrder(demo: Demo, page: Page) {
  await demo.open('pages/order/order-add/index', 'clerk')
  await page.getByPlaceholder('请输入客户名称').fill(CUSTOMER)
  await button(page, CUSTOMER).tap()
}

/** Opens a goods picker by the name of its button, and finds the goods in it. */
async function look(page: Page, tool: string, goods: StoredGoods) {
  await button(page, tool).tap()
  await page.getByPlaceholder('搜索商品名称').fill(goods.item_sn)
  await expect(top(page).getByRole('article')).toHaveCount(1)
  return card(page, goods.item_sn)
}

/** Gives a stored order one line, and opens it in the line editor. */
async function openStored(demo: Demo, page: Page, goods: StoredGoods, line: SentOrderLine = {}) {
  const { world, shop } = demo
  const order = shop.orders.findLast((row) => row.status === 10 && row.order_type === 1)!
  const customer = shop.customers.find((row) => row.wholesaler_id === order.wholesaler_id)!
  const sent = { item_sku_id: goods.sku[0].item_sku_id, type_unit: 1, total: quantity(2), ...line }
  steps.editLines({ world, shop, staff: shop.staff[0], now: localTime() }, order, [priceLine(shop, customer, sent)])
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)
  await top(page).locator('section', { hasText: '商品/赠品清单' }).getByRole('button', { name: '修改' }).tap()
  await expect(page.getByRole('heading', { name: '商品修改' })).toBeVisible()
  return { order, line: card(page, goods.title) }
}

test('quantities follow the minimum and the multiple of the goods, in each unit', async ({ demo, page }) => {
  demo.shop.info.item_num_accuracy = 0
  const goods = find(demo, (row) => row.assist2_unit_name)
  Object.assign(goods, { quantity: 0, total_multiple: 6, unit1_total_multiple: 0, unit2_total_multiple: 0 })
  // As long as fits on one line.
  goods.title = '有机认证高山云雾绿茶礼盒装特级新品'
  const least = find(demo, (row) => row.unit_type === -1)
  Object.assign(least, { quantity: 5, total_multiple: 0 })
  await beginOrder(demo, page)
  const row = await look(page, '选择商品', goods)
  const [less, more] = ['减少', '增加'].map((name) => row.getByRole('button', { name }).first())
  const place = await more.boundingBox()
  await more.tap()
  await more.tap()
  await expect(box(row)).toHaveValue('12')
  expect(await more.boundingBox()).toEqual(place)
  await less.tap()
  await expect(box(row)).toHaveValue('6')
  await type(box(row), '10')
  await expect(box(row)).toHaveValue('6')
  await type(box(row, 1), '1.5')
  await expect(toastOf(page)).toHaveText('数量已按订货规则调整为2')
  await type(box(row, 2), '3')

  // The message that nothing was found is visible even above the on-screen keyboard of a small phone.
  await page.setViewportSize({ width: 360, height: 290 })
  await page.getByPlaceholder('搜索商品名称').fill('无此商品')
  await expect(top(page).getByText('暂无数据')).toBeInViewport()
  await page.setViewportSize({ width: 390, height: 844 })
  await page.getByPlaceholder('搜索商品名称').fill(least.item_sn)
  const other = card(page, least.item_sn)
  await other.getByRole('button', { name: '增加' }).tap()
  await expect(box(other)).toHaveValue('5')
  await other.getByRole('button', { name: '减少' }).tap()
  await expect(box(other)).toHaveValue('0')
  await type(box(other), '7')
  await expect(box(other)).toHaveValue('7')
  await type(box(other), '3')
  await expect(top(page).getByText('共选择3种商品')).toBeVisible()
  await button(page, '已选好').dblclick()
  for (const text of [`x6${goods.unit_name}`, `x2${goods.assist1_unit_name}`, `x3${goods.assist2_unit_name}`])
    await expect(top(page).getByText(text)).toBeVisible()
})

test('typing the weight of goods sold by the case fills in the number of cases, and vice versa', async ({ demo, page }) => {
  demo.shop.info.item_num_accuracy = 1
  const goods = find(demo, (row) => row.unit_type === 2)
  goods.assist_bsoperation = quantity(2.47)
  await beginOrder(demo, page)
  const row = await look(page, '选择商品', goods)
  await box(row).tap()
  await page.keyboard.type('20')
  await expect(box(row, 1)).toHaveValue('8.1')
  await type(box(row), '0.1')
  await expect(box(row, 1)).toHaveValue('0.1')
  await type(box(row, 1), '3')
  await expect(box(row)).toHaveValue('7.4')
  await type(box(row), '7.6')
  await expect(box(row, 1)).toHaveValue('3')
  await button(page, '已选好').tap()
  await expect(top(page).getByText(`x7.6${goods.unit_name}(3${goods.assist_unit_name})`)).toBeVisible()

  await button(page, '修改').tap()
  await type(box(card(page, goods.title), 1), '4')
  await expect(box(card(page, goods.title))).toHaveValue('9.9')
})

test('the same goods can be ordered at the normal and at the special price', async ({ demo, page }) => {
  const bargain = demo.shop.bargains.find((row) => row.type_unit === 1)!
  const goods = find(demo, (row) => row.sku[0].item_sku_id === bargain.item_sku_id)
  await beginOrder(demo, page)
  await type(box(await look(page, '选择特价商品', goods)), '6')
  await button(page, '已选好').tap()
  const row = await look(page, '选择商品', goods)
  await expect(box(row)).toHaveValue('0')
  await type(box(row), '12')
  await expect(top(page).getByText('共选择2种商品')).toBeVisible()
  await type(box(row), '0')
  await expect(top(page).getByText('共选择1种商品')).toBeVisible()
})

test('editing the lines of a new order updates its total', async ({ demo, page }) => {
  const goods = plainGoods(demo, 2.5)
  await beginOrder(demo, page)
  await type(box(await look(page, '选择商品', goods)), '4')
  await button(page, '已选好').tap()
  await button(page, '修改').tap()
  const line = card(page, goods.title)
  await type(line.getByPlaceholder('价格'), '2')
  await expect(line.getByPlaceholder('小计')).toHaveValue('8.00')
  await type(box(line), '3')
  await type(line.getByPlaceholder('小计'), '10')
  await expect(line.getByPlaceholder('价格')).toHaveValue('3.33')
  await expect(amount(page)).toContainText('10.00')
  await line.getByPlaceholder('输入备注').fill('轻放')
  await button(page, '修改商品自定义信息').tap()
  await button(page, '加工要求').tap()
  const [first] = demo.shop.orderItemFields[0].select_list!
  await page.getByRole('dialog').getByText(first.name).tap()
  await page.getByRole('dialog').getByText('保存').tap()
  await expect(page.getByRole('dialog')).toBeHidden()
  await button(page, '保存').tap()

  // The user typed 10 as the sum, but 3 × 3.33 is 9.99.
  await button(page, '保存修改').tap()
  await expect(page.getByRole('alertdialog')).toContainText(goods.title)
  await answer(page, '取消')
  await type(line.getByPlaceholder('价格'), '0.1')
  await button(page, '保存修改').tap()
  await expect(amount(page)).toContainText('0.30')

  await button(page, '修改').tap()
  await expect(line.getByPlaceholder('输入备注')).toHaveValue('轻放')
  await button(page, '修改商品自定义信息').tap()
  await expect(button(page, '加工要求')).toContainText(first.name)
})

test('if the server sets the prices, quick changes and saving don’t request them twice', async ({ demo, page }) => {
  demo.shop.info.order_edit_price = -1
  const goods = plainGoods(demo, 5)
  await beginOrder(demo, page)
  await type(box(await look(page, '选择商品', goods)), '1')
  await button(page, '已选好').tap()
  await expect(amount(page)).toContainText('5.00')
  let requests = 0
  let letGo = () => {}
  const late = new Promise<void>((resolve) => (letGo = resolve))
  await page.route('**/order/orderPrice', async (route) => {
    if (++requests === 1) return route.abort()
    if (requests === 3) await late
    await route.continue()
  })
  await button(page, '修改').tap()
  await expect(amount(page)).toContainText('5.00')
  const more = card(page, goods.title).getByRole('button', { name: '增加' })
  await more.tap()
  await more.tap()
  await expect(amount(page)).toContainText('计算中')
  await button(page, '点击重新计算').tap()
  await expect(amount(page)).toContainText('15.00')

  await more.tap()
  await expect.poll(() => requests).toBe(3)
  await button(page, '保存修改').tap()
  await expect(page.getByRole('heading', { name: '销售单' })).toBeVisible()
  await expect(amount(page)).toContainText('计算中')
  letGo()
  await expect(amount(page)).toContainText('20.00')
  expect(requests).toBe(3)
})

test('leaving with unsaved changes asks first, with the back arrow and with the browser’s Back', async ({ demo, page }) => {
  const goods = plainGoods(demo, 5)
  await beginOrder(demo, page)
  const more = card(page, goods.title).getByRole('button', { name: '增加' })
  const ways = [() => page.goBack(), () => button(page, '返回').tap()]
  for (const [index, leave] of ways.entries()) {
    await look(page, '选择商品', goods)
    await more.tap()
    await leave()
    await expect(page.getByRole('alertdialog')).toContainText('数据发生变化,是否保存？')
    await answer(page, index ? '保存' : '不保存')
    await expect(amount(page)).toContainText(index ? '5.00' : '0.00')
  }
  for (const [index, leave] of ways.entries()) {
    await button(page, '修改').tap()
    await box(card(page, goods.title)).fill('0')
    await leave()
    await expect(page.getByRole('alertdialog')).toContainText('确定删除该商品?')
    await answer(page, '取消')
    await more.tap()
    await leave()
    await page.goBack()
    await expect(page.getByRole('alertdialog')).toBeHidden()
    await expect(box(card(page, goods.title))).toHaveValue('2')
    await leave()
    await answer(page, index ? '保存' : '不保存')
    await expect(amount(page)).toContainText(index ? '10.00' : '5.00')
  }
})

test('adding gifts to a stored order keeps the unsaved changes of its lines', async ({ demo, page }) => {
  const goods = plainGoods(demo, 5)
  const gift = find(demo, (row) => row.is_gift && row !== goods && !Number(row.total_multiple) && !Number(row.quantity))
  const { order, line } = await openStored(demo, page, goods)
  await type(box(line), '3')
  await type(line.getByPlaceholder('价格'), '0.1')
  await line.getByPlaceholder('输入备注').fill('先发')
  await page.getByRole('switch', { name: '赠品' }).tap()
  await type(box(await look(page, '手动添加赠品', gift)), '2')
  await button(page, '已选好').tap()
  await expect(line.getByPlaceholder('输入备注')).toHaveValue('先发')
  await expect(amount(page)).toContainText('0.30')
  await button(page, '保存修改').dblclick()
  await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible()
  await expect(top(page).getByText(gift.title)).toBeVisible()
  expect(order.lines).toMatchObject([
    { total: 3, price: 0.1, total_fee: 0.3, remark: '先发', is_gift: -1 },
    { total: 2, total_fee: 0, is_gift: 1, item_id: gift.item_id },
  ])
  expect(audit(demo.shop)).toEqual([])
})

test('a typed quantity stays if saving is refused or the network is lost', async ({ demo, page }) => {
  await page.route('**/shop/orderConfig*', (route) => route.abort())
  const { order, line } = await openStored(demo, page, plainGoods(demo, 5))
  await expect(line).toBeVisible()
  await page.unroute('**/shop/orderConfig*')
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect(line.getByText('最近一次采购价')).toBeVisible()
  await type(box(line), '8')
  order.status = 20
  await button(page, '保存修改').tap()
  await expect(toastOf(page)).toContainText('订单状态已变更')
  await expect(box(line)).toHaveValue('8')

  order.status = 10
  await page.route('**/order/orderEdit', (route) => route.abort(), { times: 1 })
  await button(page, '保存修改').tap()
  await expect(toastOf(page)).toContainText('网络')
  await expect(box(line)).toHaveValue('8')
  // This time only the answer is lost.
  await page.route('**/order/orderEdit', async (route) => void (await route.fetch(), await route.abort()), { times: 1 })
  const { order_item_id } = order.lines[0]
  await button(page, '保存修改').tap()
  await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible()
  expect(order.lines).toMatchObject([{ order_item_id, total: 8 }])
})

test('a special-price line of a stored order can be deleted, but not changed', async ({ demo, page }) => {
  const bargain = demo.shop.bargains.find((row) => row.type_unit === 1)!
  const goods = find(demo, (row) => row.sku[0].item_sku_id === bargain.item_sku_id)
  const { line } = await openStored(demo, page, goods, { is_bargain: 1 })
  await expect(line).toContainText('x2')
  await expect(line.getByRole('textbox')).toHaveCount(1)
  await expect(box(await look(page, '选择特价商品', goods))).toBeDisabled()
  await page.goBack()
  await line.getByRole('button', { name: '删除' }).tap()
  await answer(page, '确定')
  await expect(line).toBeHidden()
  await button(page, '保存修改').tap()
  await expect(toastOf(page)).toHaveText('请选择商品')
})

test('custom fields of an order keep the typed text if saving is refused', async ({ demo, page }) => {
  const order = demo.shop.orders.findLast((row) => row.status === 10 && row.order_type === 1)!
  const [{ field_key, field_name }] = demo.shop.orderFields
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)
  await top(page).locator('section', { hasText: field_name }).getByRole('button', { name: '修改' }).tap()
  const field = top(page).getByLabel(field_name, { exact: true })
  await field.fill('月底一起结')
  order.status = 50
  await button(page, '保存').tap()
  await expect(toastOf(page)).toContainText('订单状态已变更')
  await expect(field).toHaveValue('月底一起结')
  order.status = 10
  await button(page, '保存').tap()
  await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible()
  await expect(top(page).getByText('月底一起结')).toBeVisible()
  expect(order.field_list).toMatchObject({ [field_key]: '月底一起结' })
})
