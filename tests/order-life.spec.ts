import type { Page } from '@playwright/test'
import { add, money, multiply, quantity, roundMoney, subtract, sum, yuan, type Money } from '../src/common/money'
import { audit } from '../demo/audit'
import * as steps from '../demo/order/steps'
import { skusOf } from '../demo/goods/records'
import type { StoredGoods } from '../demo/goods/tables'
import { priceLine } from '../demo/order/prices'
import { localTime } from '../demo/world'
import { agree, button, expect, test, toastOf, top, typeCode, withoutCamera, type Demo } from './fixture'

test.use({ permissions: ['camera'] })
test.beforeEach(({ page }) => withoutCamera(page))
test.afterEach(({ demo }) => expect(audit(demo.shop)).toEqual([]))

const total = (page: Page, amount: Money) =>
  expect(
    top(page)
      .getByText(/^\s*合计:/)
      .last(),
  ).toContainText(`¥ ${yuan(amount)}`)
const line = (page: Page, goods: StoredGoods) => top(page).getByRole('article').filter({ hasText: goods.title })
const goodsAmount = (lines: { is_gift: number; total_fee: Money }[]) =>
  sum(
    lines.filter((row) => row.is_gift !== 1),
    (row) => row.total_fee,
  )

/** Returns goods of every kind with fixed prices, and an earlier order of other goods, whose customer has no unreviewed order. */
function prepare({ shop }: Demo) {
  Object.assign(shop, { specialPrices: [] })
  Object.assign(shop.orderSettings, { gifts: [], reductions: [] })
  shop.moneyInfo.out_finance_period_order = 1
  const stocked = shop.goods.filter(
    (row) =>
      skusOf(row).length === 1 &&
      !Number(row.quantity) &&
      shop.stock.some((stock) => stock.item_sku_id === row.sku[0].item_sku_id && Number(stock.stock) > 100),
  )
  const [boxed, weighed] = ([1, 2] as const).map((type) => stocked.find((row) => row.unit_type === type)!)
  const [special, gift] = stocked.filter((row) => row.unit_type === -1)
  const units = { total_multiple: quantity(1), unit1_total_multiple: quantity(1) }
  Object.assign(boxed, {
    ...units,
    purchase_price: money(5),
    unit1_price: money(55),
    unit_price_type: 1,
    assist1_unit_name: '箱',
    assist1_bsoperation: quantity(12),
  })
  Object.assign(weighed, { purchase_price: money(4.8), unit_name: 'kg', assist_unit_name: '筐', assist_bsoperation: quantity(12.5) })
  Object.assign(gift, units, { is_gift: 1 })
  Object.assign(special, units)
  const { item_sku_id } = special.sku[0]
  shop.bargains = [{ ...shop.bargains[0], item_sku_id, type_unit: 1, price: money(1.11), one_number: 0 }]

  const used = [boxed, weighed, special, gift].map((row) => row.item_id)
  const earlier = shop.orders.findLast(
    ({ status, lines, name }) =>
      status === 50 &&
      lines.length === 2 &&
      lines.every((row) => row.is_gift !== 1 && !used.includes(row.item_id)) &&
      !shop.orders.some((other) => other.name === name && other.status === 10),
  )!
  return { boxed, weighed, special, gift, earlier }
}

async function chooseCustomer(page: Page, name: string) {
  await page.getByPlaceholder('请输入客户名称').fill(name)
  await button(page, name).tap()
}

/** Opens the line editor from an order's detail page. */
const editGoods = (page: Page) =>
  top(page).locator('.card').filter({ hasText: '商品/赠品清单' }).getByRole('button', { name: '修改' }).tap()

async function pick(page: Page, way: string, goods: StoredGoods, ...totals: string[]) {
  await button(page, way).tap()
  await top(page).getByPlaceholder('搜索商品名称').fill(goods.title)
  await expect(top(page).getByRole('article')).toHaveCount(1)
  for (const [index, count] of totals.entries()) await line(page, goods).getByLabel('数量').nth(index).fill(count)
  await button(page, '已选好').tap()
  // Tap somewhere else first, because a second tap in the same place would count as a double tap.
  await page.getByRole('heading', { name: '销售单' }).tap()
}

async function chooseStyle(page: Page) {
  await page.getByRole('button', { name: /^配送方式/ }).tap()
  await button(page, '物流托运').tap()
  await expect(page.getByLabel('运费')).toHaveValue('35')
}

async function place(page: Page) {
  await button(page, '送达时段').tap()
  await button(page, '下午').tap()
  await button(page, '下单').last().tap()
}

test('an order is entered, settled, shared, edited, reviewed, voided, copied and deleted', async ({ demo, page }) => {
  test.slow()
  const { boxed, weighed, special, gift, earlier } = prepare(demo)
  const { orders } = demo.shop
  let goods = goodsAmount(earlier.lines)

  await test.step('goods come from an earlier order, the picker, a typed code and the special offers, and a gift is added', async () => {
    await demo.open('', 'clerk')
    await button(page, '新增销售单').tap()
    await chooseCustomer(page, earlier.name)
    await button(page, '历史订单').tap()
    await page.getByRole('article').filter({ hasText: earlier.order_sn }).getByRole('button', { name: '复制订单' }).tap()
    await total(page, goods)

    await pick(page, '选择商品', boxed, '3', '2')
    await button(page, '扫码添加').tap()
    await typeCode(page, weighed.item_sn)
    await button(page, '添加').tap()
    await line(page, weighed).getByLabel('数量').fill('2')
    await button(page, '保存修改').tap()
    await pick(page, '选择特价商品', special, '3')
    await page.getByRole('switch').tap()
    await pick(page, '选择赠品', gift, '1')
    // 3 × 5 + 2 × 55 + 25 kg × 4.8 + 3 × 1.11
    await total(page, (goods = add(goods, money(248.33))))
  })

  await test.step('quantity and price are changed, and the order survives a reload', async () => {
    await button(page, '修改').first().tap()
    await line(page, boxed)
      .filter({ hasText: `单位 ${boxed.unit_name}` })
      .getByLabel('数量')
      .fill('4')
    await line(page, boxed).filter({ hasText: '单位 箱' }).getByPlaceholder('价格').fill('49.9')
    await button(page, '保存修改').tap()
    await total(page, (goods = subtract(goods, money(5.2))))
    await page.reload()
    await expect(page.getByPlaceholder('请输入客户名称')).toHaveValue(earlier.name)
    await total(page, goods)
  })

  const order = await test.step('it is settled with freight, discount, invoice and custom fields', async () => {
    await button(page, '结算').tap()
    await page.getByLabel('订单优惠').fill('0.33')
    await chooseStyle(page)
    await page.getByLabel('运费').fill('12.35')
    await page.getByRole('switch').tap()
    await page.getByRole('button', { name: /^发票信息/ }).tap()
    await page.getByText('个人', { exact: true }).tap()
    await page.getByLabel('发票抬头:').fill('周掌柜')
    await page.getByText('确认', { exact: true }).tap()
    const due = add(goods, roundMoney(multiply(goods, 0.03)), money(12.02))
    await total(page, due)
    await place(page)
    await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible()
    const stored = orders.at(-1)!
    expect(stored).toMatchObject({
      name: earlier.name,
      status: 10,
      total_payed: due,
      invoice: { finances_name: '周掌柜' },
      field_list: { order_field_2: 2 },
    })
    expect(stored.lines.map((row) => row.is_gift + row.is_bargain).sort()).toEqual([-2, -2, -2, -2, -2, 0, 0])
    await expect(page.getByText(stored.order_sn)).toBeVisible()
    return stored
  })
  const due = () => expect(top(page).getByText('待收金额:').locator('..')).toContainText(yuan(order.unpaid_money))

  await test.step('it is sent to the customer', async () => {
    await due()
    await button(page, '分享').tap()
    await page.getByText('公众号分享').tap()
    await page.getByText('邀请客户支付').tap()
    await button(page, '分享给客户').tap()
    await button(page, '更多').tap()
    await expect(toastOf(page)).toHaveText('已复制，可粘贴到聊天中发送')
    await page.goBack()
    await expect(button(page, '分享给客户')).toBeHidden()
  })

  await test.step('it is found in the list by search, code and status, and edited', async () => {
    await page.goBack()
    await page.getByPlaceholder('搜索客户/订单单号').fill(order.name)
    await expect(top(page).getByRole('article').first()).toContainText(order.order_sn)
    await button(page, '扫码').tap()
    await typeCode(page, order.order_sn)
    await expect(page.getByText('订单笔数: 1', { exact: true })).toBeVisible()
    await button(page, '状态').tap()
    await button(page, '已完成').tap()
    await expect(page.getByText('订单笔数: 0', { exact: true })).toBeVisible()
    await button(page, '已完成').tap()
    await button(page, '待审核').tap()
    await top(page).getByText(order.order_sn).tap()

    await editGoods(page)
    await line(page, boxed).filter({ hasText: '单位 箱' }).getByLabel('数量').fill('3')
    await button(page, '保存修改').tap()
    await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible()
    goods = add(goods, money(49.9))
    await expect(top(page).getByText(/^合计/)).toContainText(yuan(goods))
    expect(goodsAmount(order.lines)).toEqual(goods)
    await due()
    await page.goBack()
    await top(page)
      .getByText(`￥${yuan(order.total_payed)}`)
      .tap()
  })

  await test.step('it is reviewed, sent back and voided', async () => {
    for (const [action, state] of [
      ['审核', '待财务审核'],
      ['财务审核', '待出库'],
      ['退回', '待审核'],
      ['作废', '已作废'],
    ]) {
      await button(page, action).tap()
      await agree(page)
      await expect(top(page).getByText(state, { exact: true })).toBeVisible()
    }
    await due()
  })

  await test.step('its copy becomes a new order, and it is deleted', async () => {
    await button(page, '再来一单').tap()
    await button(page, '复制本订单').tap()
    await button(page, '保留原价').tap()
    await total(page, goods)
    await button(page, '结算').tap()
    await chooseStyle(page)
    await place(page)
    await expect.poll(() => orders.at(-1)).not.toBe(order)
    expect(goodsAmount(orders.at(-1)!.lines)).toEqual(goods)
    expect(orders.at(-1)!.lines).toHaveLength(order.lines.length)

    await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible()
    await page.goBack()
    await button(page, '待审核').tap()
    await button(page, '已作废').tap()
    await top(page).getByText(order.order_sn).tap()
    await button(page, '删除').tap()
    await agree(page)
    await expect(page.getByText('订单笔数: 0', { exact: true })).toBeVisible()
    expect(demo.shop.orders).not.toContain(order)
  })
})

test('a new order can be merged into an open order of the same customer', async ({ demo, page }) => {
  const { boxed } = prepare(demo)
  const open = demo.shop.orders.findLast((row) => row.status === 10 && row.ship_mode === 1 && row.order_type === 1)!
  const before = { count: demo.shop.orders.length, due: open.total_payed }
  await demo.open('pages/order/order-add/index', 'clerk')
  await chooseCustomer(page, open.name)
  await pick(page, '选择商品', boxed, '0', '2')
  await button(page, '结算').tap()
  await chooseStyle(page)
  await place(page)
  await page.getByText(`合并至订单: ${open.order_sn}`).waitFor()
  await button(page, '确定合并').tap()
  await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible()
  await expect(top(page).getByText(open.order_sn)).toBeVisible()
  expect(demo.shop.orders).toHaveLength(before.count)
  await expect(top(page).getByText('待收金额:').locator('..')).toContainText(yuan(add(before.due, money(110))))
})

test('everything typed stays if an order is refused due to a colleague’s change, short stock or a frozen customer', async ({
  demo,
  page,
}) => {
  const { boxed, earlier } = prepare(demo)
  const { shop, world } = demo
  const order = shop.orders.findLast((row) => row.status === 10 && row.order_type === 1)!
  const customer = shop.customers.find((row) => row.name === earlier.name)!
  const count = top(page).getByLabel('数量').first()

  await test.step('the goods of a stored order', async () => {
    await demo.open(`pages/order/order-detail/index?id=${order.order_id}`, 'clerk')
    await editGoods(page)
    await count.fill('7')
    const colleague = { world, shop, staff: shop.staff[0], now: localTime() }
    const lines = [priceLine(shop, customer, { item_sku_id: boxed.sku[0].item_sku_id, type_unit: 1, total: quantity(6) })]
    steps.editLines(colleague, order, lines)
    await button(page, '保存修改').tap()
    await expect(page.getByRole('alertdialog')).toContainText('商品已被他人修改')
    await button(page, '取消').tap()
    await expect(count).toHaveValue('7')
    await button(page, '保存修改').tap()
    await button(page, '保存').tap()
    await expect(page.getByRole('heading', { name: '订单详情' })).toBeVisible()
    expect(order.lines[0]).toMatchObject({ total: 7 })
  })

  await test.step('goods that have sold out', async () => {
    shop.info.exceed_inventory_stockout = -1
    await editGoods(page)
    await count.fill('99999')
    await button(page, '保存修改').tap()
    await expect(page.getByText('库存不足，仅剩')).toBeVisible()
    await page.goBack()
    await expect(count).toHaveValue('99999')
    await page.goBack()
    await button(page, '不保存').tap()
  })

  await test.step('a customer who has been frozen', async () => {
    await page.goBack()
    await button(page, '新增销售单').tap()
    await chooseCustomer(page, customer.name)
    await pick(page, '选择商品', boxed, '3')
    await button(page, '结算').tap()
    await page.getByLabel('订单优惠').fill('1.5')
    await chooseStyle(page)
    customer.status = -1
    await place(page)
    await expect(toastOf(page)).toContainText('已被冻结')
    await expect(page.getByLabel('订单优惠')).toHaveValue('1.5')
    await expect(page.getByRole('button', { name: /^送达时段/ })).toContainText('下午')
  })
})
