import type { Page } from '@playwright/test'
import { add, isZero, money, plain, quantity } from '@/common/money'
import { audit } from '../demo/audit'
import { sumKeysOf, unpaidOf } from '../demo/ledger/money'
import { stockAt } from '../demo/ledger/stock'
import { putPurchaseIn, unitSize } from '../demo/purchase/arrivals'
import { purchaseHandlers } from '../demo/purchase/purchases'
import type { Call } from '../demo/handlers'
import { localTime } from '../demo/world'
import { agree, button, expect, loseAnswer, test, toastOf, top, type Demo } from './fixture'

test('a purchase is entered, approved and put into stock, and survives a reload', async ({ page, demo }) => {
  await demo.open('pages/stock/procurement-list/index')
  await expect(top(page).locator('article').first()).toBeVisible()
  await button(page, '新增采购单').tap()
  await button(page, '手动添加商品').tap()
  await expect(toastOf(page)).toHaveText('请选择供应商!')
  await top(page).getByRole('button', { name: '供应商' }).tap()
  await top(page).locator('article').first().tap()
  await button(page, '手动添加商品').tap()
  const first = top(page).locator('article').first()
  const second = await top(page).locator('article').nth(1).innerText()
  await first.getByLabel('数量').fill('3')
  // The on-screen keyboard stays open while the user scrolls the list.
  await top(page)
    .locator('main')
    .evaluate((list) => list.scrollTo(0, 1000))
  await expect(top(page).locator('article').nth(1)).not.toHaveText(second, { useInnerText: true })
  await expect(first.getByLabel('数量')).toBeFocused()
  await first.getByLabel('数量').blur()
  await button(page, '已选好').tap()
  await top(page).getByRole('switch').tap()
  await button(page, '手动添加赠品').tap()
  const gift = top(page).locator('article').nth(1)
  await gift.getByLabel('数量').fill('1')
  await gift.getByLabel('数量').blur()
  await button(page, '已选好').tap()
  await page.reload()
  await expect(top(page).getByText('已选赠品清单')).toBeVisible()
  await button(page, '修改').first().tap()
  await expect(page.getByRole('heading', { name: '新增采购单' })).toBeHidden()
  await page.goBack()
  await button(page, '保存').tap()
  await expect(top(page).getByText('批量操作')).toBeVisible()
  const made = demo.shop.purchases.at(-1)!
  expect(made.lines.map((line) => Number(line.total))).toEqual([3, 1])
  await top(page).getByText(made.purchase_sn).tap()
  await button(page, '审核').tap()
  await agree(page)
  await expect(top(page).getByText('待入库')).toBeVisible()
  await button(page, '入库').tap()
  await expect(top(page).getByText('采购单入库')).toBeVisible()
  await expect(top(page).getByText('入库单价').first()).toBeVisible()
  const [{ item_sku_id }] = made.lines
  const place = { warehouse_id: demo.shop.warehouses[0].warehouse_id, item_sku_id }
  const before = Number(stockAt(demo.shop, place)?.stock ?? 0)
  await button(page, '全部入库').tap()
  await expect(top(page).getByText('入库单号')).toBeVisible()
  await page.goBack()
  await expect(top(page).getByText('已完成')).toBeVisible()
  expect(Number(stockAt(demo.shop, place)!.stock)).toBe(before + 3)
  await top(page).getByText('操作记录').tap()
  expect(audit(demo.shop)).toEqual([])
})

test('lines and gifts of an unapproved purchase can be changed', async ({ page, demo }) => {
  const waits = demo.shop.purchases.find((row) => row.status === 1)!
  waits.accounting_date = '2020-01-02'
  const [bought] = waits.lines
  waits.lines = [bought, { ...bought, is_gift: 1 }]
  await demo.open(`pages/stock/procurement-list/procurement-detail/index?purchase_sn=${waits.purchase_sn}`)
  await button(page, '修改').first().tap()
  await expect(top(page).getByText('最近一次采购价').first()).toBeVisible()
  // At least one bought line has to stay, but all gifts can be deleted.
  await button(page, '删除商品').last().tap()
  await agree(page)
  await expect(top(page).locator('article')).toHaveCount(1)
  await top(page).getByLabel('数量').first().fill('77')
  await top(page).getByLabel('数量').first().blur()
  await loseAnswer(page, '/purchase/purchaseEdit')
  await button(page, '保存修改').tap()
  await expect(top(page).getByText('x77')).toBeVisible()
  await button(page, '复制').last().tap()
  await expect(top(page).getByText('新增采购单')).toBeVisible()
  await expect(top(page).getByRole('button', { name: '交货日期' })).toContainText(localTime().slice(0, 10))
  const goods = demo.shop.goods.find((row) => row.sku.some((sku) => sku.item_sku_id === bought.item_sku_id))!
  goods.is_deleted = true
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText(`${goods.title}已删除，不能采购`)
})

test('a purchase is received in parts with extra costs, and paid from the deposit with the supplier', async ({ page, demo }) => {
  const { shop } = demo
  const made = shop.purchases.find((row) => row.status === 2 && row.lines.filter((line) => line.is_gift !== 1).length > 1)!
  const partner = { kind: 'supplier', id: made.supplier_id } as const
  shop.postings.push({
    partner,
    account: 'advance',
    cause: 'top-up',
    amount: money(9999),
    date: made.accounting_date,
    created: made.created,
  })
  for (const key of sumKeysOf(shop.postings.at(-1)!)) shop.sums[key] = add(shop.sums[key], money(9999))
  demo.delay = 200
  await demo.open(`pages/stock/procurement-list/procurement-detail/putin?purchase_sn=${made.purchase_sn}`)
  await top(page).getByLabel('数量').nth(1).fill('0')
  await top(page).getByLabel('小计').first().fill('100')
  await top(page).getByText('费用分摊').tap()
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('第1项：供应商结算方的分摊金额不能为0')
  await top(page).getByText('内部').tap()
  await top(page).getByPlaceholder('请输入金额').fill('36.5')
  await page.goBack()
  await page.getByRole('alertdialog').getByRole('button', { name: '保存', exact: true }).tap()
  await expect(top(page).getByText('1项 ￥36.50')).toBeVisible()
  await page.reload()
  await expect(top(page).getByText('1项 ￥36.50')).toBeVisible()
  await expect(button(page, '设置批次').first()).toBeVisible()
  await button(page, '部分入库').tap()
  await expect(toastOf(page)).toHaveText('入库成功')
  const [arrival] = made.arrivals
  expect([made.status, Number(arrival.invoiced) >= 100, arrival.costs.length]).toEqual([3, true, 1])
  await top(page).getByText('已入库', { exact: true }).first().tap()
  await top(page).getByText('采购费用记录').tap()
  await expect(top(page).getByText('￥36.50')).toBeVisible()

  const open = unpaidOf(shop, { kind: 'purchase', id: made.purchase_id })
  await demo.open(`pages/stock/procurement-list/procurement-detail/pay?purchase_sn=${made.purchase_sn}`)
  await button(page, '添加付款').tap()
  await top(page).getByText('预存款支付').locator('..').locator('input').fill(plain(open))
  await button(page, '保存').tap()
  await expect(top(page).getByText('付款记录').first()).toBeVisible()
  await expect(top(page).getByText('预存款账户')).toBeVisible()
  expect(audit(shop)).toEqual([])
})

/** Creates an approved purchase of ten boxes each of two goods, or of the same goods twice, and opens the page to put them in. */
async function delivery(demo: Demo, isSame = false) {
  const { world, shop } = demo
  const call: Call = { world, shop, staff: shop.staff[0], token: '', now: localTime() }
  const [one, other] = shop.goods.filter((row) => row.sku.length === 1 && row.assist1_unit_name)
  const [{ warehouse_id }] = shop.warehouses
  const basic = { buyer_id: call.staff.manage_id, supplier_id: shop.suppliers[0].supplier_id, warehouse_id, remark: '' }
  const item_info = [one, isSame ? one : other].map(({ item_id, sku: [{ item_sku_id }] }) => ({
    item_id,
    item_sku_id,
    type_unit: 2,
    total: quantity(10),
    price: money(2),
    total_fee: money(20),
    is_gift: -1 as const,
  }))
  purchaseHandlers.purchaseCreate(
    { basic: { ...basic, accounting_date: '2027-01-05', total_money: money(40) }, image: [], item_info },
    call,
  )
  const made = shop.purchases.at(-1)!
  const { purchase_sn } = made
  purchaseHandlers.purchaseExamine({ purchase_sn, status: '2' }, call)
  await demo.open(`pages/stock/procurement-list/procurement-detail/putin?purchase_sn=${purchase_sn}`)
  return {
    made,
    goods: one,
    arrived: () => made.lines.map((line) => Number(line.arrived) / Number(unitSize(shop, line))),
    /** A colleague changes the first line to 12 boxes at 1 yuan each, instead of 10 at 2. */
    colleagueCorrects() {
      purchaseHandlers.purchaseExamine({ purchase_sn, status: '1' }, call)
      const lines = item_info.map((line, index) => ({ ...line, purchase_item_id: made.lines[index].purchase_item_id }))
      Object.assign(lines[0], { total: quantity(12), price: money(1), total_fee: money(12) })
      purchaseHandlers.purchaseEdit(
        { purchase_sn, basic: { ...basic, delivery_time: '2027-01-05', total_money: money(32) }, item_info: lines },
        call,
      )
      purchaseHandlers.purchaseExamine({ purchase_sn, status: '2' }, call)
    },
    colleaguePutsIn(count: number) {
      const [{ purchase_item_id }] = made.lines
      const [price, total_fee] = [money(2), money(2 * count)]
      const line = { purchase_item_id, wait_total: quantity(count), price, total_fee, original_price: price, original_total_fee: total_fee }
      putPurchaseIn(call, made, { warehouse_id, status: 3, item_info: [line], fee_allocation: [] })
    },
  }
}
const count = (page: Page, line: number) => top(page).getByLabel('数量').nth(line)

test('two users who receive the same delivery don’t book any goods twice', async ({ page, demo }) => {
  const { made, goods, arrived, colleaguePutsIn } = await delivery(demo)
  await expect(top(page).getByText(`采购数量:10${goods.assist1_unit_name}`, { exact: true }).first()).toBeVisible()
  await count(page, 1).fill('3')
  colleaguePutsIn(7)
  await button(page, '部分入库').tap()
  await expect(page.getByRole('alertdialog')).toContainText(`他人刚入库：${goods.title} 7${goods.assist1_unit_name}，请核对后再入库`)
  expect(made.arrivals).toHaveLength(1)
  await agree(page)
  await expect(top(page).getByText('已入库: 7')).toBeVisible()
  await expect(count(page, 0)).toHaveValue('0')
  await expect(count(page, 1)).toHaveValue('3')
  await button(page, '部分入库').tap()
  await expect(toastOf(page)).toHaveText('入库成功')
  // The button is gone, so that a second tap can't put in the rest as well.
  await expect(button(page, '部分入库')).toBeHidden()
  expect(arrived()).toEqual([7, 3])
  expect(audit(demo.shop)).toEqual([])
})

test('the user is told if a colleague changes or receives the purchase at the same time', async ({ page, demo }) => {
  const { made, goods, arrived, colleagueCorrects, colleaguePutsIn } = await delivery(demo)
  await count(page, 0).fill('7')
  await count(page, 1).fill('6')
  colleagueCorrects()
  await button(page, '部分入库').tap()
  const unit = goods.assist1_unit_name
  await expect(page.getByRole('alertdialog')).toContainText(`采购单已修改：${goods.title} 12${unit} ￥1.00，请核对后再入库`)
  expect(made.arrivals).toHaveLength(0)
  await agree(page)
  await expect(top(page).getByLabel('小计').first()).toHaveValue('7.00')
  await expect(count(page, 0)).toHaveValue('7')
  await expect(count(page, 1)).toHaveValue('6')

  await page.route('**/purchase/stockItem', (route) => {
    colleaguePutsIn(7)
    return route.continue()
  })
  await button(page, '部分入库').tap()
  await expect(page.getByRole('alertdialog')).toContainText(`他人同时入库了：${goods.title} 7${unit}，请核对`)
  expect(arrived()).toEqual([14, 6])
  expect(audit(demo.shop)).toEqual([])
})

for (const [next, look] of [
  ['the user reloads the page', (page: Page) => button(page, '点击重试').tap()],
  ['the app restarts', (page: Page) => page.reload()],
] as const)
  test(`more goods arrive than ordered, the reply is lost, and ${next}`, async ({ page, demo }) => {
    let isOff = false
    await page.route('**/purchase/purchaseInfo*', (route) => (isOff ? route.abort() : route.continue()))
    await page.route('**/purchase/stockItem', async (route) => {
      await route.fetch()
      isOff = true
      await route.abort()
    })
    const { made, arrived } = await delivery(demo)
    await count(page, 0).fill('12')
    await count(page, 1).fill('5')
    await button(page, '部分入库').tap()
    await expect(button(page, '点击重试')).toBeVisible()
    isOff = false
    await look(page)
    await expect(top(page).getByText('入库单号')).toBeVisible()
    // No unsaved input is left, so Back asks nothing.
    await page.goBack()
    await expect(top(page).getByText('采购单入库')).toBeHidden()
    expect([made.arrivals.length, ...arrived()]).toEqual([1, 12, 5])
  })

test('quantities typed for a delivery stay after changing the warehouse and after a restart', async ({ page, demo }) => {
  const { made, arrived } = await delivery(demo, true)
  const [, { name, warehouse_id }] = demo.shop.warehouses
  const warehouse = top(page).getByPlaceholder('请输入仓库名称')
  await count(page, 1).fill('4')
  await top(page).getByLabel('入库单价').nth(1).fill('2.5')
  await warehouse.fill(name)
  await button(page, name).tap()
  await expect(top(page).getByLabel('小计').nth(1)).toHaveValue('10.00')
  await page.reload()
  await expect(warehouse).toHaveValue(name)
  await expect(count(page, 0)).toHaveValue('10')
  await expect(count(page, 1)).toHaveValue('4')
  await page.goBack()
  await expect(page.getByRole('alertdialog')).toContainText('填写的内容还没有保存，确定离开吗？')
  await page.getByRole('alertdialog').getByRole('button', { name: '取消' }).tap()
  await button(page, '全部入库').tap()
  await expect(page.getByRole('alertdialog')).toContainText(/以下商品未到齐，确定后不再入库.*缺6/s)
  await agree(page)
  await expect(top(page).getByText('入库单号')).toBeVisible()
  expect([made.status, made.lines[1].lastArrival!.warehouse_id, ...arrived()]).toEqual([4, warehouse_id, 10, 4])
})

test('goods of a purchase are returned to the supplier and refunded', async ({ page, demo }) => {
  const { shop } = demo
  const bought = shop.purchases.find((row) => row.status === 4 && isZero(unpaidOf(shop, { kind: 'purchase', id: row.purchase_id })))!
  const { supplier_name } = shop.suppliers.find((row) => row.supplier_id === bought.supplier_id)!
  await demo.open('pages/stock/purchase-return-list/index')
  await button(page, '新增采购退货单').tap()
  await top(page).getByText('供应商:').tap()
  await top(page).getByText(supplier_name, { exact: true }).tap()
  await top(page).getByRole('switch', { name: '关联采购单' }).tap()
  await top(page).getByText('选择关联采购单').tap()
  await top(page).getByText(bought.purchase_sn).tap()
  await expect(top(page).getByText('可退货数量').first()).toBeVisible()
  await expect(top(page).getByText(shop.suppliers[0].contact_name).or(top(page).getByText('收货信息')).first()).toBeVisible()
  await button(page, '修改').first().tap()
  await button(page, '数量清零').tap()
  await button(page, '保存修改').tap()
  await expect(toastOf(page)).toHaveText('请至少保留一个商品')
  await top(page).getByLabel('数量').first().fill('1')
  await top(page).getByLabel('数量').first().blur()
  // Empty batches aren't offered for goods that go out.
  const held = shop.batches.find((row) => row.item_sku_id === bought.lines[0].item_sku_id && Number(row.stock) > 0)!
  shop.batches.push({ ...held, inventory_batch_id: 1, stock_batch_sn: '已空', maturity_time: '2027-02-01', stock: quantity(0) })
  await button(page, '选择批次').first().tap()
  await expect(page.getByText(`批次编号：${held.stock_batch_sn}`)).toBeVisible()
  await expect(page.getByText('批次编号：已空')).toBeHidden()
  await button(page, '确定').tap()
  // "保存修改" appears under the finger and ignores taps for a moment.
  await expect(button(page, '确定')).toBeHidden()
  await button(page, '保存修改').tap()
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('新增成功')
  const made = shop.purchaseReturns.at(-1)!
  expect(made.lines.map((line) => Number(line.total))).toEqual([1])
  await top(page).getByText(made.purchase_return_sn).tap()
  await button(page, '出库').tap()
  await agree(page)
  await expect(top(page).getByText('已出库')).toBeVisible()
  await top(page).getByText('退款信息').tap()
  await button(page, '添加退款').tap()
  await top(page)
    .getByText('支付金额')
    .locator('..')
    .locator('input')
    .fill(plain(unpaidOf(shop, { kind: 'purchaseReturn', id: made.purchase_return_id })).slice(1))
  await button(page, '保存').tap()
  await expect(top(page).getByText('现金收款')).toBeVisible()
  expect(audit(shop)).toEqual([])
})

test('a purchase offers the goods of its supplier at that supplier’s prices', async ({ page, demo }) => {
  const { shop } = demo
  shop.info.purchase_price_type = 1
  await demo.open('pages/stock/stock-supplier/index')
  await button(page, '新增供应商').tap()
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('请输入供应商名称！')
  await top(page).getByPlaceholder('请输入供应商名称').fill('湘江水产')
  await top(page).getByPlaceholder('请输入联系人').fill('罗大江')
  await button(page, '保存').tap()
  await expect(top(page).getByText('联营总数')).toBeVisible()
  await top(page).getByPlaceholder('搜索供应商名称').fill('湘江')
  await top(page).getByPlaceholder('搜索供应商名称').press('Enter')
  await expect(top(page).locator('article')).toHaveCount(1)
  await button(page, '供应商品').tap()
  await button(page, '关联商品').tap()
  await button(page, '选择').first().tap()
  await page.getByPlaceholder('请输入供应价格').fill('7.35')
  await button(page, '确定').tap()
  await expect(button(page, '取消').first()).toBeVisible()
  const made = shop.suppliers.at(-1)!
  await demo.open('pages/stock/procurement-list/procurement-add/index')
  await top(page).getByRole('button', { name: '供应商' }).tap()
  await top(page).getByText('湘江水产').tap()
  await button(page, '手动添加商品').tap()
  await expect(top(page).locator('article')).toHaveCount(1)
  await expect(top(page).getByPlaceholder('单价')).toHaveValue('7.35')
  expect(made.password).toBe('')
})

test('a joint-operation supplier is saved with the chosen shipping warehouse', async ({ page, demo }) => {
  const warehouse = demo.shop.warehouses[1]
  await demo.open('pages/stock/stock-supplier/supplier-add-or-edit/index')
  await page.getByPlaceholder('请输入供应商名称').fill('湘江水产')
  await page.getByPlaceholder('请输入联系人').fill('罗大江')
  await page.getByRole('switch', { name: '供应商联营' }).tap()
  await page.getByPlaceholder('请输入供应商登录账号').fill('xiangjiang')
  await page.getByPlaceholder('请输入登录密码').fill('abc123456')
  await page.getByText('请选择发货仓库').tap()
  await page.getByRole('dialog').getByText(warehouse.name, { exact: true }).tap()
  await expect(page.getByRole('dialog')).toBeHidden()
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('新增成功')
  expect(demo.shop.suppliers.at(-1)).toMatchObject({ supplier_name: '湘江水产', warehouse_id: warehouse.warehouse_id })
})

test('an unfinished purchase is offered when a new one is started from the workbench', async ({ page, demo }) => {
  await demo.open('pages/stock/procurement-list/index')
  const begin = async () => {
    await top(page).getByRole('button', { name: '供应商' }).tap()
    await top(page).locator('article').first().tap()
    await button(page, '手动添加商品').tap()
    const first = top(page).locator('article').first()
    await first.getByLabel('数量').fill('3')
    await first.getByLabel('数量').blur()
    await button(page, '已选好').tap()
  }
  await button(page, '新增采购单').tap()
  await begin()
  await page.getByRole('button', { name: '返回' }).last().tap()
  await page.getByText('保留，下次继续填写').tap()
  await demo.open('pages/application/application/index')
  await page.getByText('新增采购单').first().tap()
  await expect(top(page).getByText('手动添加商品')).toBeVisible()
  await page.waitForTimeout(1000)
  expect(await page.getByText('未完成的采购单').count()).toBe(1)

  // Another purchase comes first. The unfinished one is kept.
  await button(page, '新建').tap()
  await page.goBack()
  await page.getByText('新增采购单').first().tap()
  await button(page, '继续填写').tap()
  await expect(top(page).getByText('共 1 种商品 3 件')).toBeVisible()
  // It can be discarded without changing it first.
  await page.goBack()
  await expect(page.getByText('确定关闭正在编辑的采购单')).toBeVisible()
})
