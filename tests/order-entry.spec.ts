import type { Page } from '@playwright/test'
import { money, quantity } from '../src/common/money'
import { goodsOf, skusOf } from '../demo/goods/records'
import type { StoredLine } from '../demo/order/tables'
import { hide } from '../demo/price/shields'
import { setSpecial } from '../demo/price/special'
import { agree, button, expect, test, toastOf, top, type Demo } from './fixture'

const [FUMAN, LAOZHANG, SHUNFA] = ['福满果蔬批发(朝阳店)', '老张火锅食材', '顺发便利(解放路)']

const customer = (demo: Demo, name: string) => demo.shop.customers.find((row) => row.name === name)!
const box = (page: Page) => page.getByPlaceholder('请输入客户名称')
const total = (page: Page) => page.getByText(/^\s*合计:/)
const back = (page: Page) => page.getByRole('button', { name: '返回' }).tap()

/** Sets a special price for all customers with the same level as this one. */
const priceFor = (demo: Demo, name: string, { item_sku_id }: { item_sku_id: number }, value: number) =>
  setSpecial(demo, goodsOf(demo.shop, item_sku_id)!, item_sku_id, { type: 1, of: customer(demo, name).level_id }, { price: money(value) })

async function choose(page: Page, name: string) {
  await box(page).fill(name.slice(0, 3))
  await button(page, name).tap()
  await expect(box(page)).not.toBeFocused()
}

/** Replaces the lines of the customer's newest order by different goods, all with one unit and one specification. */
function pastOrder(demo: Demo, name: string, lines: Partial<StoredLine>[]) {
  const order = demo.shop.orders.findLast((row) => row.name === name)!
  const plain = demo.shop.goods.filter((row) => row.unit_type === -1 && skusOf(row).length === 1)
  order.lines = lines.map((line, index) => {
    const goods = plain[index]
    const sku = skusOf(goods)[0]
    return {
      ...order.lines[0],
      order_item_id: index + 1,
      item_id: goods.item_id,
      item_sku_id: sku.item_sku_id,
      item_title: goods.title,
      sku_name: '',
      sku_sn: sku.sku_sn,
      type_unit: 1,
      unit_name: goods.unit_name,
      is_gift: -1,
      is_bargain: -1,
      field_list: {},
      total: quantity(2),
      unit_total: quantity(2),
      price: money(5),
      total_fee: money(10),
      ...line,
    }
  })
  return order.lines
}

/** Starts an order and copies the goods of an earlier one into it. */
async function begin(demo: Demo, page: Page, name: string, lines: Partial<StoredLine>[], query = '?keepPrice=1') {
  pastOrder(demo, name, lines)
  await demo.open(`pages/order/order-add/index${query}`, 'clerk')
  await choose(page, name)
  await button(page, '历史订单').tap()
  await button(page, '复制订单').first().tap()
  await expect(page.getByText('已选商品清单')).toBeVisible()
}

/** Holds back all requests to one endpoint until the returned function is called. */
async function hold(page: Page, path: string) {
  let letGo = () => {}
  const gate = new Promise<void>((resolve) => (letGo = resolve))
  await page.route(path, async (route) => {
    await gate
    await route.continue()
  })
  return letGo
}

test('an unfinished order survives a reload, can be kept as a draft, and is deleted when discarded', async ({ demo, page }) => {
  await begin(demo, page, FUMAN, [{ total_fee: money('1234567.89') }, { total: quantity(3), total_fee: money(15) }], '')
  await button(page, '保留原价').tap()
  await expect(total(page)).toContainText('¥ 1234582.89')
  await expect(page.getByText('共 2 种5 件商品')).toBeVisible()

  await page.reload()
  await expect(box(page)).toHaveValue(FUMAN)
  await expect(total(page)).toContainText('¥ 1234582.89')

  await back(page)
  await button(page, '取消').tap()
  await back(page)
  await button(page, '保存到草稿箱').dblclick()
  await button(page, '草稿箱').tap()
  await expect(page.getByText('¥ 1234582.89 (2种商品)')).toBeVisible()
  // The customer's debts must not be stored on the phone, because others may find it.
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('credit_money')
  await top(page).getByText(FUMAN).tap()
  await page.getByRole('contentinfo').getByRole('button', { name: '下单' }).tap()
  await expect(page.getByText('已选商品清单')).toBeVisible()
  await button(page, '保留原价').tap()

  // A draft that was only opened stays. Once it has been changed, discarding the order also deletes the draft.
  await page.goBack()
  await expect(page.getByText('¥ 1234582.89 (2种商品)')).toBeAttached()
  await page.getByRole('contentinfo').getByRole('button', { name: '下单' }).tap()
  await button(page, '保留原价').tap()
  await button(page, '修改').tap()
  await page.getByPlaceholder('输入备注').first().fill('切片')
  await button(page, '保存修改').tap()
  await agree(page)
  await page.goBack()
  await button(page, '确定').tap()
  await expect(page.getByText('暂无草稿～')).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('heading', { name: '工作台' })).toBeVisible()
})

test('placing an order deletes its draft, and Back then skips the entry page', async ({ demo, page }) => {
  Object.assign(demo.shop, { orderFields: [] })
  demo.shop.info.order_merge_status = -1
  await begin(demo, page, FUMAN, [{}])
  const before = demo.shop.orders.length
  await button(page, '结算').tap()
  await button(page, '下单').tap()
  await expect.poll(() => demo.shop.orders.length).toBe(before + 1)
  await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('heading', { name: '订单详情' })).toBeHidden()
  await button(page, '工作台').tap()
  await button(page, '草稿箱').tap()
  await expect(page.getByText('暂无草稿～')).toBeVisible()
})

test('an order always has the prices of its current customer, even if replies arrive late', async ({ demo, page }) => {
  demo.shop.info.order_edit_price = -1
  const [line] = pastOrder(demo, FUMAN, [{}])
  demo.shop.specialPrices = []
  priceFor(demo, FUMAN, line, 10)
  priceFor(demo, LAOZHANG, line, 20)
  priceFor(demo, SHUNFA, line, 30)
  await begin(demo, page, FUMAN, [{}])
  await expect(total(page)).toContainText('¥ 20.00')

  const letGo = await hold(page, `**/wholesaler/info?wholesaler_id=${customer(demo, LAOZHANG).wholesaler_id}`)
  await choose(page, LAOZHANG)
  await expect(total(page)).toContainText('计算中')
  await page.reload()
  await expect(box(page)).toHaveValue(FUMAN)
  await expect(total(page)).toContainText('¥ 20.00')

  await choose(page, LAOZHANG)
  await choose(page, SHUNFA)
  await expect(total(page)).toContainText('¥ 60.00')
  const late = page.waitForResponse((reply) => reply.url().includes(`wholesaler_id=${customer(demo, LAOZHANG).wholesaler_id}`))
  letGo()
  await late
  await page.reload()
  await expect(box(page)).toHaveValue(SHUNFA)
  await expect(total(page)).toContainText('¥ 60.00')
})

test('goods can be in an order at the normal and the special price, and unavailable goods are named', async ({ demo, page }) => {
  demo.shop.info.order_edit_price = -1
  const bargain = demo.shop.bargains.find((row) => row.type_unit === 1)!
  const goods = demo.shop.goods.find((row) => row.sku.some((sku) => sku.item_sku_id === bargain.item_sku_id))!
  Object.assign(bargain, { price: money(1), one_number: 0 })
  demo.shop.specialPrices = []
  priceFor(demo, FUMAN, bargain, 7)
  const same = { item_id: goods.item_id, item_sku_id: bargain.item_sku_id, item_title: goods.title }
  const lines = pastOrder(demo, FUMAN, [{}, {}, {}])
  let requests = 0
  page.on('request', (request) => request.url().endsWith('/order/orderPrice') && requests++)
  await begin(demo, page, FUMAN, [same, { ...same, is_bargain: 1, bargain_item_id: bargain.bargain_item_id }, {}])
  await expect(page.getByText('小计: ￥14.00')).toBeVisible()
  await expect(page.getByText('小计: ￥2.00')).toBeVisible()
  expect(requests).toBe(1)

  const gone = demo.shop.goods.find((row) => row.item_id === lines[2].item_id)!
  gone.sku.forEach((sku) => (sku.del_status = 2))
  demo.shop.bargains = []
  await page.reload()
  for (const { title } of [gone, goods]) await expect(page.getByRole('alertdialog')).toContainText(title)
  await button(page, '确定').tap()
  await expect(total(page)).toContainText('¥ 14.00')
})

test('copying an order leaves out goods and gifts that the customer can no longer order', async ({ demo, page }) => {
  const inNoUnit = { type_unit: 3 }
  const gift: Partial<StoredLine> = { is_gift: 1, total_fee: money(0) }
  const [hidden, unsold, hiddenGift] = pastOrder(demo, FUMAN, [{}, inNoUnit, gift, {}])
  hide(demo.shop, 1, customer(demo, FUMAN).wholesaler_id, [hidden.item_id, hiddenGift.item_id])
  const letGo = await hold(page, '**/order/orderPrice')
  await begin(demo, page, FUMAN, [{}, inNoUnit, gift, { price: money(1), total_fee: money(2) }])
  await button(page, '修改').first().tap()
  const late = page.waitForResponse('**/order/orderPrice')
  letGo()
  await late
  await page.getByPlaceholder('价格').last().fill('3')
  await button(page, '保存修改').tap()
  for (const { item_title } of [hidden, unsold, hiddenGift]) await expect(page.getByRole('alertdialog')).toContainText(item_title)
  await agree(page)
  await expect(total(page)).toContainText('¥ 6.00')
  await expect(page.getByText('已选赠品清单')).toBeHidden()
})

test('a price typed by the user replaces the one from the server, and survives a reload', async ({ demo, page }) => {
  const [{ item_sku_id }] = pastOrder(demo, FUMAN, [{}])
  demo.shop.specialPrices = []
  priceFor(demo, FUMAN, { item_sku_id }, 7)
  await page.route('**/order/orderPrice', (route) => route.abort(), { times: 1 })
  await begin(demo, page, FUMAN, [{}], '?keepPrice=0')
  await expect(total(page)).toContainText('点击重新计算')
  await button(page, '修改').tap()
  const price = page.getByPlaceholder('价格')
  await expect(price).toHaveValue('7')
  await price.fill('2')
  await button(page, '保存修改').tap()
  await expect(total(page)).toContainText('¥ 4.00')
  await page.reload()
  await expect(total(page)).toContainText('¥ 4.00')
  await expect(page.getByText('单价: ￥2')).toBeVisible()
})

test('copying an order with old prices asks once whether to use the current ones', async ({ demo, page }) => {
  const lines = pastOrder(demo, FUMAN, [{}, {}])
  demo.shop.specialPrices = []
  priceFor(demo, FUMAN, lines[0], 5)
  priceFor(demo, FUMAN, lines[1], 7)
  await begin(demo, page, FUMAN, [{}, {}], '')
  await expect(total(page)).toContainText('¥ 20.00')
  await expect(page.getByRole('alertdialog')).toContainText('部分商品的单价与当前售价不同')
  await button(page, '按当前售价').tap()
  await expect(total(page)).toContainText('¥ 24.00')
  priceFor(demo, FUMAN, lines[0], 6)
  await page.reload()
  await button(page, '结算').tap()
  await expect(page.getByRole('heading', { name: '结算' })).toBeVisible()
  await expect(page.getByText('￥24.00').first()).toBeVisible()
})

test('a price typed by the user isn’t treated as an outdated one', async ({ demo, page }) => {
  const lines = pastOrder(demo, FUMAN, [{}, {}])
  demo.shop.specialPrices = []
  for (const line of lines) priceFor(demo, FUMAN, line, 5)
  await begin(demo, page, FUMAN, [{}, {}], '')
  await button(page, '修改').tap()
  await page.getByPlaceholder('价格').first().fill('3')
  await button(page, '保存修改').tap()
  await page.reload()
  await button(page, '结算').tap()
  await expect(page.getByText('￥16.00').first()).toBeVisible()

  priceFor(demo, FUMAN, lines[1], 6)
  await back(page)
  await page.reload()
  await button(page, '按当前售价').tap()
  await expect(total(page)).toContainText('¥ 18.00')
})

test('customers who have exceeded their credit limit can’t be chosen for an order', async ({ demo, page }) => {
  await begin(demo, page, FUMAN, [{}])
  demo.shop.moneyInfo = { is_credit_money: 1, finance_period_status: 1, out_finance_period_order: -1 }
  const limits = { credit_money: money(100), use_credit_money: money(0), finance_period: 0 }
  demo.shop.customers.forEach((row) => Object.assign(row, limits))

  customer(demo, LAOZHANG).use_credit_money = money(100)
  await choose(page, LAOZHANG)
  await expect(toastOf(page)).toHaveText(`${LAOZHANG}的信用额度已超出，无法下单，请选择其它客户`)
  await expect(box(page)).toHaveValue(FUMAN)

  // The order's own customer reaches the credit limit while the order is still a draft.
  customer(demo, FUMAN).use_credit_money = money(130)
  await page.reload()
  await expect(toastOf(page)).toHaveText(`${FUMAN}的信用额度已超出，无法下单，请选择其它客户`)
  await expect(box(page)).toHaveValue('')
  await button(page, '结算').tap()
  await expect(toastOf(page)).toHaveText('请选择客户!')
  // The user taps "选择商品" while the customer is still being checked. The customer is refused, so the tap has no effect.
  const letGo = await hold(page, '**/wholesaler/info?*')
  await choose(page, LAOZHANG)
  await button(page, '选择商品').tap()
  letGo()
  await expect(toastOf(page)).toHaveText(`${LAOZHANG}的信用额度已超出，无法下单，请选择其它客户`)
  // For a customer who may order, the tap opens the goods without waiting for the gifts.
  const loadGifts = await hold(page, '**/order/getGiftItem')
  demo.delay = 300
  await choose(page, SHUNFA)
  await button(page, '选择商品').tap()
  await expect(page.getByRole('heading', { name: '选择商品' })).toBeVisible()
  loadGifts()
  await back(page)
  await expect(total(page)).toContainText('¥')
  await page.reload()
  await expect(box(page)).toHaveValue(SHUNFA)
})

test('the question about outdated prices still comes after another customer was refused', async ({ demo, page }) => {
  const [line] = pastOrder(demo, FUMAN, [{}])
  demo.shop.specialPrices = []
  priceFor(demo, FUMAN, line, 7)
  demo.shop.moneyInfo = { is_credit_money: 1, finance_period_status: 1, out_finance_period_order: -1 }
  Object.assign(customer(demo, FUMAN), { credit_money: money(0), finance_period: 0 })
  Object.assign(customer(demo, LAOZHANG), { credit_money: money(100), use_credit_money: money(100) })
  const letGo = await hold(page, '**/order/orderPrice')
  await begin(demo, page, FUMAN, [{}], '')
  await choose(page, LAOZHANG)
  await expect(toastOf(page)).toContainText(LAOZHANG)
  letGo()
  await button(page, '结算').tap()
  await button(page, '按当前售价').tap()
  await expect(page.getByRole('heading', { name: '结算' })).toBeVisible()
  await expect(top(page).getByText('￥14.00').first()).toBeVisible()
})

test('a long customer name is fully visible, also in large type and in older browsers', async ({ demo, page }) => {
  await page.addInitScript(() => {
    CSS.supports = () => false
    document.addEventListener('DOMContentLoaded', () => {
      const textContent = 'html { text-size-adjust: 130% !important } textarea { field-sizing: fixed !important }'
      document.head.append(Object.assign(document.createElement('style'), { textContent }))
    })
  })
  const name = '湖南省长沙市岳麓区麓山南路大学城第三学生食堂（二楼风味餐厅）'
  customer(demo, FUMAN).name = name
  await demo.open('pages/order/order-add/index')
  await choose(page, name)
  await expect(box(page)).toHaveValue(name)
  expect(await box(page).evaluate((field) => field.scrollHeight - field.clientHeight)).toBe(0)
})

test('choosing another customer removes the goods, but leaving the picker without a choice doesn’t', async ({ demo, page }) => {
  await begin(demo, page, FUMAN, [{}])
  await button(page, '打开选择页').tap()
  await expect(page.getByRole('alertdialog')).toHaveText(/客户改变后, 商品需要重新选择，确定修改客户\?/)
  await button(page, '确定').tap()
  await page.getByPlaceholder('搜索客户名称').waitFor()
  await page.goBack()
  await expect(page.getByText('已选商品清单')).toBeVisible()

  await button(page, '打开选择页').tap()
  await button(page, '确定').tap()
  await page.getByPlaceholder('搜索客户名称').fill('顺发')
  await page.getByText(SHUNFA).tap()
  await expect(box(page)).toHaveValue(SHUNFA)
  await expect(page.getByText('已选商品清单')).toBeHidden()
})

test('settling an order names the missing customer, goods or required field', async ({ demo, page }) => {
  const [required] = demo.shop.orderItemFields
  Object.assign(required, { is_required: 1, field_type: 1 })
  const [, { item_title }] = pastOrder(
    demo,
    FUMAN,
    ['切片', '0'].map((value) => ({ field_list: { [required.field_key]: value } })),
  )
  await demo.open('pages/order/order-add/index?keepPrice=1', 'clerk')
  const settle = async (problem: string) => {
    await button(page, '结算').tap()
    await expect(toastOf(page)).toHaveText(problem)
  }
  await button(page, '选择商品').tap()
  await expect(toastOf(page)).toHaveText('请先选择客户')
  await settle('请选择客户!')
  await choose(page, FUMAN)
  await settle('请选择商品!')
  await button(page, '历史订单').tap()
  await button(page, '复制订单').first().tap()
  await settle(`${item_title} ${required.field_name}(自定义)不能为空`)
})

test('a total that failed to load says so, and settling the order loads it again', async ({ demo, page }) => {
  demo.shop.info.order_edit_price = -1
  await page.route('**/order/orderPrice', (route) => route.abort(), { times: 1 })
  await begin(demo, page, FUMAN, [{}])
  await expect(total(page)).toContainText('点击重新计算')
  await button(page, '结算').tap()
  await expect(page.getByRole('heading', { name: '结算' })).toBeVisible()
})

test('gifts are added and removed together with the goods that earn them', async ({ demo, page }) => {
  const [rule] = demo.shop.orderSettings.gifts
  const goods = demo.shop.goods.find((row) => row.sku.some((sku) => sku.item_sku_id === rule.item_sku_id))!
  const gift = demo.shop.goods.find((row) => row.sku.some((sku) => sku.item_sku_id === rule.gift_sku_id))!
  const earning = { item_id: goods.item_id, item_sku_id: rule.item_sku_id, item_title: goods.title, total: rule.buy, unit_total: rule.buy }
  await begin(demo, page, FUMAN, [earning])
  await expect(page.getByText('已选赠品清单')).toBeVisible()
  await expect(page.getByText(gift.title)).toBeVisible()
  await expect(page.getByText('x1kg(0.08箱)')).toBeVisible()
  await expect(page.getByRole('switch')).toBeHidden()

  pastOrder(demo, FUMAN, [{}])
  await button(page, '历史订单').tap()
  await page.getByText('下单金额').first().tap()
  await page.getByRole('contentinfo').getByRole('button', { name: '复制订单' }).tap()
  await agree(page)
  await button(page, '保留原价').tap()
  await expect(page.getByText('已选赠品清单')).toBeHidden()
  await expect(page.getByRole('switch')).toBeVisible()
})

test('special prices are always the current ones, and each copied order asks about its own old prices', async ({ demo, page }) => {
  const [bargain] = demo.shop.bargains
  Object.assign(bargain, { price: money(1), one_number: 0 })
  const { type_unit, item_sku_id, bargain_item_id } = bargain
  const goods = goodsOf(demo.shop, item_sku_id)!
  const special = { item_id: goods.item_id, item_sku_id, item_title: goods.title, type_unit, is_bargain: 1 as const, bargain_item_id }
  demo.shop.specialPrices = []
  const lines = pastOrder(demo, FUMAN, [{}, {}])
  priceFor(demo, FUMAN, lines[1], 7)
  await begin(demo, page, FUMAN, [special, {}], '')
  await button(page, '按当前售价').tap()
  await expect(total(page)).toContainText('¥ 16.00')
  await button(page, '结算').tap()
  await expect(page.getByRole('heading', { name: '结算' })).toBeVisible()
  bargain.price = money(2)
  await back(page)
  await expect(total(page)).toContainText('¥ 18.00')

  await button(page, '历史订单').tap()
  await button(page, '复制订单').first().tap()
  await agree(page)
  await expect(page.getByRole('alertdialog')).toContainText('部分商品的单价与当前售价不同')
  await button(page, '保留原价').tap()
  await expect(total(page)).toContainText('¥ 14.00')
})
