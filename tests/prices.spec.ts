import type { Page } from '@playwright/test'
import { money, quantity } from '../src/common/money'
import { skusOf } from '../demo/goods/records'
import type { StoredGoods } from '../demo/goods/tables'
import { hide } from '../demo/price/shields'
import { agree, button, expect, loseAnswer, test, toastOf, top, type Demo } from './fixture'

const LIST = 'pages/goods/goods-price-manage/index'
const row = (page: Page, goods: StoredGoods) => top(page).getByRole('article').filter({ hasText: goods.item_sn })
const sheet = (page: Page) => page.getByRole('dialog').filter({ visible: true })

async function find(page: Page, goods: StoredGoods) {
  await top(page).getByPlaceholder('商品名称').fill(goods.item_sn)
  await expect(top(page).getByRole('article')).toHaveCount(1)
}

test('prices are edited in the list, separately for each unit', async ({ page, demo }) => {
  const goods = demo.shop.goods.find(
    (row) => row.unit_price_type === 1 && !row.sku_attr.length && row.assist1_unit_id && !row.assist2_unit_id,
  )!
  await demo.open(LIST)
  await find(page, goods)
  await button(page, '改订货价').tap()
  const [base, box] = [0, 1].map((index) => sheet(page).getByPlaceholder('请输入价格').nth(index))
  await base.fill('.5')
  await box.fill('')
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('只能输入整数或最多两位的小数')
  await box.fill('5.25')
  await button(page, '确定').tap()
  await expect(row(page, goods)).toContainText('￥0.50')
  expect([goods.purchase_price, goods.unit1_price, goods.sku[0].purchase_price].map(Number)).toEqual([0.5, 5.25, 0.5])

  const cost = goods.cost_price
  await button(page, '修改建议零售价').tap()
  await sheet(page).getByPlaceholder('请输入价格').fill('8')
  await button(page, '确定').tap()
  await expect(row(page, goods)).toContainText('￥8.00')
  expect([goods.cost_price, goods.unit1_price].map(Number)).toEqual([Number(cost), 5.25])
})

test('a price that a colleague has just changed is overwritten only after a confirmation', async ({ page, demo }) => {
  const goods = demo.shop.goods.find((row) => row.unit_price_type === 1 && !row.sku_attr.length && row.assist1_unit_id)!
  const prices = () => [goods.purchase_price, goods.unit1_price].map(Number)
  await demo.open(LIST)
  await find(page, goods)
  await button(page, '改订货价').tap()
  goods.unit1_price = money(77)
  const base = sheet(page).getByPlaceholder('请输入价格').first()
  await base.fill('5')
  await button(page, '确定').tap()
  await expect(sheet(page)).toBeHidden()
  expect(prices()).toEqual([5, 77])

  await button(page, '改订货价').tap()
  goods.purchase_price = money(6)
  await base.fill('7')
  await button(page, '确定').tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '取消' }).tap()
  expect(prices()).toEqual([6, 77])
  await button(page, '确定').tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '保存' }).tap()
  await expect(sheet(page)).toBeHidden()
  expect(prices()).toEqual([7, 77])
})

test('each specification keeps the prices that were set for it', async ({ page, demo }) => {
  const goods = demo.shop.goods.find((row) => row.sku_price_type === 1 && row.assist1_unit_id && skusOf(row).length > 1)!
  goods.unit_price_type = 1
  const [first, second] = skusOf(goods)
  await demo.open(LIST)
  await find(page, goods)
  await button(page, '选择规格改价').tap()
  const change = async (index: number, price: string) => {
    await button(page, '改订货价').nth(index).tap()
    await sheet(page).getByPlaceholder('请输入价格').first().fill(price)
    await button(page, '确定').tap()
    await expect(sheet(page)).toBeHidden()
  }
  await change(0, '3')
  await change(1, '4')
  await page.reload()
  await button(page, '改订货价').first().tap()
  await expect(sheet(page).getByPlaceholder('请输入价格').first()).toHaveValue('3')
  await sheet(page).getByPlaceholder('请输入价格').nth(1).fill('30')
  await button(page, '确定').tap()
  await expect(sheet(page)).toBeHidden()
  expect([first.purchase_price, first.unit1_price, second.purchase_price].map(Number)).toEqual([3, 30, 4])
  await page.goBack()
  await find(page, goods)
  await button(page, '选择规格改价').tap()
  await button(page, '改订货价').nth(1).tap()
  await expect(sheet(page).getByPlaceholder('请输入价格').first()).toHaveValue('4')
})

test('a customer’s special price with quantity steps can be set, changed and deleted', async ({ page, demo }) => {
  const goods = demo.shop.goods.find(
    (row) => row.unit_price_type === -1 && row.unit_type === 1 && !row.sku_attr.length && !row.assist2_unit_id,
  )!
  const customer = demo.shop.customers[1]
  demo.shop.specialPrices = []
  await demo.open(LIST)
  await find(page, goods)
  await button(page, '设置').tap()
  await top(page).getByRole('tab', { name: '指定客户' }).tap()
  const search = page.getByPlaceholder('客户名称/联系人')
  await search.pressSequentially(customer.name)
  await expect(search).toHaveValue(customer.name)
  await top(page).getByRole('button', { name: customer.name }).tap()
  const prices = sheet(page).getByPlaceholder('请输入价格')
  await prices.first().fill('10')
  await expect(prices.nth(1)).toHaveValue((Number(goods.assist1_bsoperation) * 10).toFixed(2))
  await prices.first().fill('')
  await expect(prices.nth(1)).toHaveValue('')
  await prices.first().fill('9.9')
  await button(page, '确定').tap()
  await expect(sheet(page)).toBeHidden()
  await button(page, `阶梯价${customer.name}`).tap()
  await expect(prices.first()).toHaveValue('9.9')
  const totals = sheet(page).getByPlaceholder('请输入数量')
  await totals.nth(1).fill('1.001')
  await prices.nth(1).fill('9')
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('输入数量必须大于上一层设置！')
  await totals.nth(1).fill('20')
  await button(page, '确定').tap()
  await expect(sheet(page)).toBeHidden()
  expect(demo.shop.specialPrices).toMatchObject([
    {
      type: 3,
      of: customer.wholesaler_id,
      price: 9.9,
      steps: [{ total: 1 }, { total: 20, price: 9 }],
    },
  ])
  await top(page).getByRole('button', { name: customer.name }).first().tap()
  await prices.first().fill('8')
  await button(page, '确定').tap()
  await expect(sheet(page)).toBeHidden()
  await button(page, `阶梯价${customer.name}`).tap()
  await expect(prices.first()).toHaveValue('8')
  await expect(prices.nth(1)).toHaveValue('9')
  await page.goBack()
  await button(page, `清除${customer.name}`).tap()
  await agree(page)
  await expect(button(page, `清除${customer.name}`)).toBeHidden()
  expect(demo.shop.specialPrices).toEqual([])
})

test('a price formula changes only the ticked goods on show, and asks before it runs again', async ({ page, demo }) => {
  const [first, second] = demo.shop.goods
  const before = Number(second.purchase_price)
  await demo.open(LIST)
  await button(page, '批量操作').tap()
  await row(page, first).tap()
  await find(page, second)
  await button(page, '用公式批量改价').tap()
  await expect(toastOf(page)).toHaveText('请选择商品')
  await row(page, second).tap()
  await button(page, '用公式批量改价').tap()
  await expect(page.getByRole('heading', { name: '用公式批量改价（1）' })).toBeVisible()
  await button(page, '×').tap()
  await button(page, '确定改价').tap()
  await expect(toastOf(page)).toHaveText('请输入数值')
  await page.getByPlaceholder('只支持小数或整数').fill('2')

  await loseAnswer(page, '/item/itemPrice')
  await page.route('**/item/show?*', (route) => route.abort(), { times: 1 })
  await button(page, '确定改价').tap()
  await expect(toastOf(page)).toContainText('网络连接失败')
  await button(page, '确定改价').tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '取消' }).tap()
  expect(Number(second.purchase_price)).toBe(before * 2)
  await loseAnswer(page, '/item/itemPrice')
  await button(page, '确定改价').tap()
  await button(page, '再次改价').tap()
  await expect(button(page, '批量操作')).toBeVisible()
  await expect(row(page, second)).toContainText(`￥${(before * 4).toFixed(2)}`)
  await page.goBack()
  await expect(page.getByRole('heading', { name: '工作台' })).toBeVisible()
})

test('a formula names all goods that lack the price it starts from', async ({ page, demo }) => {
  const goods = demo.shop.goods.slice(0, 3)
  for (const row of goods.slice(1)) row.cost_price = undefined
  await demo.open(LIST)
  await button(page, '批量操作').tap()
  for (const one of goods) await row(page, one).tap()
  await button(page, '用公式批量改价').tap()
  await top(page).getByRole('button', { name: '改价公式' }).tap()
  await sheet(page).getByRole('button', { name: '成本价', exact: true }).tap()
  await page.getByPlaceholder('只支持小数或整数').fill('2')
  await button(page, '确定改价').tap()
  await expect(page.getByRole('alertdialog')).toContainText(`无法按公式改价：\n${goods[1].title}\n${goods[2].title}`)
})

test('all special prices of one kind are deleted only after typing 确定清除', async ({ page, demo }) => {
  const kinds = () => [...new Set(demo.shop.specialPrices.map((row) => row.type))].sort()
  expect(kinds()).toEqual([1, 2, 3])
  await demo.open(LIST)
  await button(page, '清除价格').tap()
  await button(page, '清除区域价').tap()
  await page.getByPlaceholder("请输入'确定清除'").fill('确定清除 ')
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('请输入"确定清除"')
  await page.getByPlaceholder("请输入'确定清除'").fill('确定清除')
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('清除成功')
  expect(kinds()).toEqual([1, 3])
})

// ——— hidden goods ———

const shieldsOf = (demo: Demo, { item_id }: StoredGoods) =>
  demo.shop.shields
    .filter((row) => row.item_id === item_id)
    .map(({ type, of }) => [type, of])
    .sort()

test('goods can be hidden from more customers, levels and areas without losing the earlier choice', async ({ page, demo }) => {
  const goods = demo.shop.goods[0]
  const far = demo.shop.customers[40]
  const [near, other] = demo.shop.customers
  demo.shop.shields = []
  for (const { wholesaler_id } of [far, near]) hide(demo.shop, 1, wholesaler_id, [goods.item_id])
  await demo.open(`pages/goods/goods-shield/isGood/shield?item_id=${goods.item_id}`)
  await top(page).getByRole('tab', { name: '指定客户' }).tap()
  await button(page, '选择指定客户屏蔽').tap()
  await top(page).getByRole('article').filter({ hasText: other.mobile }).tap()
  await expect(top(page).getByText('已选3个客户')).toBeVisible()
  await button(page, '确定').tap()

  await button(page, `删除${near.name}`).tap()
  await expect(button(page, `删除${near.name}`)).toBeHidden()
  expect(shieldsOf(demo, goods)).toHaveLength(2)

  await top(page).getByRole('tab', { name: '客户等级' }).tap()
  await button(page, '选择客户等级屏蔽').tap()
  await top(page).getByText('金牌客户').tap()
  await button(page, '确定').tap()
  await top(page).getByRole('tab', { name: '客户区域' }).tap()
  await button(page, '选择客户区域屏蔽').tap()
  await top(page).getByRole('checkbox', { name: '株潭片区' }).tap()
  await button(page, '确定').tap()
  await expect(top(page).getByText('株潭片区')).toBeVisible()
  await loseAnswer(page, '/item/createShield')
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('保存成功')
  expect(shieldsOf(demo, goods)).toEqual(
    [
      [1, far.wholesaler_id],
      [1, other.wholesaler_id],
      [2, 3],
      [3, 5],
    ].sort(),
  )
})

test('hiding more goods from a customer keeps those that are already hidden', async ({ page, demo }) => {
  const customer = demo.shop.customers[3]
  const onSale = demo.shop.goods.filter((row) => row.status === 1)
  const [fresh] = onSale
  const hidden = onSale.slice(20, 45)
  const last = hidden.at(-1)!
  demo.shop.shields = []
  hide(
    demo.shop,
    1,
    customer.wholesaler_id,
    hidden.map((row) => row.item_id),
  )
  await demo.open(`pages/goods/goods-shield/isCustomer/shield?wholesaler_id=${customer.wholesaler_id}`)
  await expect(top(page).getByText(`客户名称：${customer.name}`)).toBeVisible()
  await button(page, '选择屏蔽商品').tap()
  await expect(top(page).getByText('已选25项')).toBeVisible()
  // Meanwhile, a colleague makes one of them visible again.
  demo.shop.shields = demo.shop.shields.filter((shield) => shield.item_id !== hidden[0].item_id)
  await row(page, fresh).tap()
  await find(page, last)
  await row(page, last).tap()
  const set = page.waitForRequest('**/setWholesalerShieldItem')
  await button(page, '保存').tap()
  await expect(row(page, fresh)).toBeVisible()
  // The request contains all hidden goods, because some servers replace the whole list with it.
  expect((await set).postDataJSON().item_id).toHaveLength(24)
  expect(demo.shop.shields.map((shield) => shield.item_id).sort()).toEqual(
    [fresh, ...hidden.slice(1, -1)].map((goods) => goods.item_id).sort(),
  )

  // The customer can't order hidden goods (`source` 1), but can still return them (3).
  const offered = async (source: 1 | 3) => {
    const params = { wholesaler_id: customer.wholesaler_id, name: fresh.item_sn, source }
    const reply = await page.request.get(`${demo.url}/v3/manageApp/wholesaler/itemPrice`, {
      params,
      headers: { Authorization: `test-${demo.shop.staff[0].manage_id}` },
    })
    return ((await reply.json()) as { data: { count: number } }).data.count
  }
  expect(await offered(1)).toBe(0)
  expect(await offered(3)).toBe(skusOf(fresh).length)
})

/** Adds goods to a new order of a customer. */
async function order(page: Page, name: string, goods: StoredGoods, total: string) {
  await page.getByPlaceholder('请输入客户名称').fill(name)
  await button(page, name).tap()
  await button(page, '选择商品').tap()
  await find(page, goods)
  const count = top(page).getByRole('article').getByLabel('数量').first()
  await count.fill(total)
  await count.blur()
  await button(page, '已选好').tap()
}
const sum = (page: Page) => top(page).getByText(/^\s*合计:/)

test('special prices with quantity steps apply if the server sets the prices', async ({ page, demo }) => {
  const shop = demo.world.shops[1]
  const special = shop.specialPrices.find((row) => row.type === 3)!
  const goods = shop.goods.find((row) => row.item_id === special.item_id)!
  Object.assign(goods, { quantity: quantity(0), total_multiple: quantity(0) })
  Object.assign(special, { price: money(9), steps: [{ total: quantity(10), price: money(8) }] })
  await demo.open('pages/order/order-add/index', 'yuanji')
  await order(page, shop.customers[0].name, goods, '10')
  await expect(sum(page)).toContainText('¥ 80.00')
})

test('an unfinished order loses goods that its customer may no longer see', async ({ page, demo }) => {
  const goods = demo.shop.goods.find((row) => row.unit_type === -1 && !row.sku_attr.length && !Number(row.quantity))!
  const customer = demo.shop.customers[1]
  await demo.open('pages/order/order-add/index')
  await order(page, customer.name, goods, '6')
  await expect(sum(page)).not.toContainText('¥ 0.00')
  hide(demo.shop, 2, customer.level_id, [goods.item_id])
  await page.reload()
  await expect(page.getByRole('alertdialog')).toContainText(goods.title)
  await agree(page)
  await expect(sum(page)).toContainText('¥ 0.00')
})
