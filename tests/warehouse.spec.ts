import { today } from '@/common/dates'
import { compare, quantity, subtract } from '@/common/money'
import { audit } from '../demo/audit'
import { goodsOf, skusOf } from '../demo/goods/records'
import { batchesAt, moveNow, stockAt } from '../demo/ledger/stock'
import { createCount, reviewCount } from '../demo/stock/counts'
import { localTime } from '../demo/world'
import { agree, button, expect, holdAnswers, test, toastOf, top, typeCode, withoutCamera, type Demo } from './fixture'

test.afterEach(({ demo }) => expect(demo.world.shops.flatMap(audit)).toEqual([]))

const mainOf = ({ shop }: Demo) => shop.warehouses.find((row) => row.is_default === 1)!
const contextOf = ({ world, shop }: Demo) => ({ world, shop, staff: shop.staff[0], now: localTime() })

/** Returns goods with one specification, several batches in the main warehouse, and a name that no other goods contain. */
function stocked(demo: Demo, count: number) {
  const { warehouse_id } = mainOf(demo)
  return demo.shop.stock
    .filter(
      (row) =>
        row.warehouse_id === warehouse_id &&
        Number(row.stock) > 40 &&
        !Number(row.locked) &&
        batchesAt(demo.shop, row).filter((batch) => Number(batch.stock) > 5).length > 1,
    )
    .map((row) => ({ ...row, goods: goodsOf(demo.shop, row.item_sku_id)! }))
    .filter(({ goods }) => goods.sku.length === 1 && demo.shop.goods.filter((other) => other.title.includes(goods.title)).length === 1)
    .slice(0, count)
}

test('the stock list starts with the default warehouse or the one in the address, and a movement opens its document', async ({
  demo,
  page,
}) => {
  const [sold] = stocked(demo, 1)
  const [doc] = moveNow(contextOf(demo), 'out', [{ ...sold, total: quantity(7) }], { reason: 'damage' })
  await demo.open('pages/stock/stock-inventory/index')
  await expect(top(page).getByRole('button', { name: '主仓库' })).toBeVisible()
  await top(page).getByPlaceholder('搜索商品名称/商品编码').fill(sold.goods.item_sn)
  await expect(top(page).getByText('主仓库没有更多了')).toBeVisible()
  await top(page).getByRole('article').filter({ hasText: sold.goods.title }).tap()
  await top(page).getByRole('article').filter({ hasText: doc.stock_sn }).tap()
  await expect(top(page).getByText('报损出库')).toBeVisible()

  const cold = demo.shop.warehouses[1]
  const last = demo.shop.stock.find((row) => row.warehouse_id === cold.warehouse_id && compare(row.stock, 0) > 0)!
  goodsOf(demo.shop, last.item_sku_id)!.stock_safe = quantity(60)
  moveNow(contextOf(demo), 'out', [{ ...last, total: last.stock }], { reason: 'damage' })
  await page.goto('about:blank')
  await page.goto(`${demo.url}/#/pages/stock/stock-inventory/index?warehouse_id=${cold.warehouse_id}&inventory=S`)
  const low = demo.shop.stock.filter(
    (row) => row.warehouse_id === cold.warehouse_id && compare(row.stock, goodsOf(demo.shop, row.item_sku_id)!.stock_safe) < 0,
  )
  await expect(top(page).getByRole('button', { name: cold.name })).toBeVisible()
  await expect(top(page).getByRole('article')).toHaveCount(Math.min(low.length, 10))
  await top(page).getByRole('button', { name: '筛选' }).tap()
  await button(page, '重置').tap()
  await expect(top(page).getByRole('article').first()).toContainText(cold.name)
})

test('filtering by sold-out goods switches the in-stock filter off until the filter is removed', async ({ demo, page }) => {
  await demo.open('pages/stock/stock-inventory/index')
  await expect(top(page).getByRole('article').first()).toBeVisible()
  const only = page.getByRole('switch', { name: '只查看实际库存大于0的商品' })
  const filter = () => top(page).getByRole('button', { name: '筛选' }).tap()
  await filter()
  await button(page, '实际库存').tap()
  await page.getByText('缺货', { exact: true }).tap()
  await expect(only).not.toBeChecked()
  await button(page, '确定').tap()
  await filter()
  const asked = page.waitForRequest((request) => /[?&]stock=1/.test(request.url()))
  await button(page, '清除实际库存').tap()
  await expect(only).toBeChecked()
  await asked
})

test('a count of batches survives a restart, and its approval books only the counted difference', async ({ demo, page }) => {
  const [goods] = stocked(demo, 1)
  const place = { warehouse_id: goods.warehouse_id, item_sku_id: goods.item_sku_id }
  const [first, second] = batchesAt(demo.shop, place).filter((row) => Number(row.stock) > 5)
  const [had, before] = [Number(first.stock), Number(stockAt(demo.shop, place)!.stock)]
  demo.delay = 300
  await demo.open('pages/stock/stock-check/check-add/index')
  await expect(top(page).getByPlaceholder('请输入仓库名称')).toHaveValue('主仓库')
  await top(page).getByText('手动添加商品').tap()
  await top(page).getByPlaceholder('搜索商品名称').fill(goods.goods.title)
  await top(page).getByRole('article').first().tap()
  const batch = (sn: string) => top(page).getByRole('article').filter({ hasText: sn })
  await batch(first.stock_batch_sn).getByRole('button', { name: '盘点' }).tap()
  await batch(first.stock_batch_sn).getByLabel('减少').tap()
  await batch(second.stock_batch_sn).getByRole('button', { name: '盘点' }).tap()
  await expect(top(page).getByText('共盘点1个商品 2个批次')).toBeVisible()

  // The phone kills the app during the count.
  await page.reload()
  await page.waitForURL(/check-add/)
  await expect(top(page).getByPlaceholder('请输入仓库名称')).toHaveValue('主仓库')
  await top(page).getByText('手动添加商品').tap()
  await expect(top(page).getByText('共盘点1个商品 2个批次')).toBeVisible()
  await top(page).getByPlaceholder('搜索商品名称').fill(goods.goods.title)
  await top(page).getByRole('article').first().tap()
  await batch(second.stock_batch_sn).getByLabel('减少').tap()
  await batch(second.stock_batch_sn).getByLabel('减少').tap()
  await expect(top(page).getByText('1个批次')).toBeVisible()
  await button(page, '已选好').tap()
  await expect(top(page).getByRole('article').filter({ hasText: '盘亏' })).toContainText(`盘亏: ${had}`)
  await button(page, '生成盘点单').tap()
  await expect(toastOf(page)).toHaveText('新增成功')

  const [made] = demo.shop.counts.slice(-1)
  expect(made.lines).toMatchObject([{ inventory_batch_id: first.inventory_batch_id, before_total: had, total: 0 }])
  moveNow(contextOf(demo), 'out', [{ ...place, total: quantity(3), inventory_batch_id: second.inventory_batch_id }], { reason: 'damage' })
  await page.goto('about:blank')
  await page.goto(`${demo.url}/#/pages/stock/stock-check/index`)
  await top(page).getByText(made.check_sn).tap()
  await button(page, '审核').tap()
  await agree(page)
  await expect(toastOf(page)).toHaveText('审核成功')
  expect([Number(first.stock), Number(stockAt(demo.shop, place)!.stock), made.status]).toEqual([0, before - had - 3, 10])
})

test('a count that a colleague has just approved offers no more actions', async ({ demo, page }) => {
  const [{ warehouse_id, item_sku_id, stock }] = stocked(demo, 1)
  const made = createCount(contextOf(demo), warehouse_id, [{ item_sku_id, total: stock }])
  await demo.open('pages/stock/stock-check/index')
  await top(page).getByText(made.check_sn).tap()
  await button(page, '审核').tap()
  reviewCount(contextOf(demo), made)
  await agree(page)
  await expect(button(page, '审核')).toBeHidden()
  await expect(button(page, '撤回')).toBeHidden()
})

test('goods with no stock in the books can be scanned and counted', async ({ demo, page }) => {
  const [{ goods, warehouse_id, item_sku_id, stock }] = stocked(demo, 1)
  moveNow(contextOf(demo), 'out', [{ warehouse_id, item_sku_id, total: stock }], { reason: 'damage' })
  await withoutCamera(page)
  await demo.open('pages/stock/stock-check/check-add/index')
  await expect(top(page).getByPlaceholder('请输入仓库名称')).toHaveValue('主仓库')
  await top(page).getByText('扫码添加商品').tap()
  await typeCode(page, skusOf(goods)[0].barcode)
  await expect(top(page).getByText('库存为0')).toBeVisible()
  await top(page).getByRole('checkbox', { name: '隐藏0库存批次' }).tap()
  await top(page).getByRole('article').last().getByRole('button', { name: '盘点' }).tap()
  await expect(top(page).getByText('共盘点1个商品 1个批次')).toBeVisible()
})

test('a scan never opens the goods of the previous code, even if the phone comes back online meanwhile', async ({ demo, page }) => {
  const [first, second] = stocked(demo, 2)
  await withoutCamera(page)
  await demo.open('pages/stock/stock-check/check-add/index')
  await expect(top(page).getByPlaceholder('请输入仓库名称')).toHaveValue('主仓库')
  await top(page).getByText('扫码添加商品').tap()
  await typeCode(page, skusOf(first.goods)[0].barcode)
  await button(page, '加入盘点单').tap()
  const path = '/inventory/inventoryList'
  const answerScan = await holdAnswers(page, path)
  const scan = page.waitForRequest(`**${path}*`)
  await typeCode(page, skusOf(second.goods)[0].barcode)
  await scan
  const answerRefresh = await holdAnswers(page, path)
  const refresh = page.waitForRequest(`**${path}*`)
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await refresh
  answerScan()
  await (await scan).response()
  answerRefresh()
  await top(page).getByRole('article').filter({ hasText: second.goods.title }).tap()
  await expect(button(page, '加入盘点单')).toBeVisible()
  await expect(top(page).getByText(second.goods.title)).toBeVisible()
})

test('goods without a batch are counted separately from the batches', async ({ demo, page }) => {
  const [goods] = stocked(demo, 1)
  const place = { warehouse_id: goods.warehouse_id, item_sku_id: goods.item_sku_id }
  const inBatches = () => batchesAt(demo.shop, place).flatMap((row) => Number(row.stock) || [])
  const [before, batches] = [Number(stockAt(demo.shop, place)!.stock), inBatches()]
  moveNow(contextOf(demo), 'in', [{ ...place, total: quantity(5) }], { reason: 'other' })
  const brand = { ...demo.shop.brands[0], brand_id: 1, name: '本店自制' }
  demo.shop.brands.push(brand)
  goods.goods.brand_id = brand.brand_id
  // Some servers return ten rows if no number is requested, here those of deliveries that are sold out.
  const [batch] = batchesAt(demo.shop, place)
  const soldOut = { ...batch, maturity_time: today(), stock: quantity(0) }
  for (let id = 1; id <= 10; id++) demo.shop.batches.push({ ...soldOut, inventory_batch_id: id })
  await page.route(/getBatchItemList(?!.*limit)/, (route) => route.continue({ url: `${route.request().url()}&page=1&limit=10` }))
  await demo.open('pages/stock/stock-check/check-add/index')
  await expect(top(page).getByPlaceholder('请输入仓库名称')).toHaveValue('主仓库')
  await top(page).getByText('手动添加商品').tap()
  await button(page, '商品品牌').tap()
  await top(page).getByText(brand.name).tap()
  await top(page).getByRole('article').filter({ hasText: goods.goods.title }).tap()
  const loose = top(page).getByRole('article').filter({ hasText: '无批次' })
  await expect(loose).toContainText('实时库存: 5')
  await loose.getByRole('button', { name: '盘点' }).tap()
  await button(page, '已选好').tap()
  await button(page, '生成盘点单').tap()
  await expect(toastOf(page)).toHaveText('新增成功')
  reviewCount(contextOf(demo), demo.shop.counts.at(-1)!)
  expect([Number(stockAt(demo.shop, place)!.stock), inBatches()]).toEqual([before + 1, batches])
})

test('a count follows sales made meanwhile, and keeps its quantities when the warehouse is changed', async ({ demo, page }) => {
  demo.shop.info.is_stock_batch_status = 0
  const [picked, scanned] = stocked(demo, 2)
  await withoutCamera(page)
  await demo.open('pages/stock/stock-check/check-add/index')
  await expect(top(page).getByPlaceholder('请输入仓库名称')).toHaveValue('主仓库')
  const find = async () => {
    await top(page).getByText('手动添加商品').tap()
    await top(page).getByPlaceholder('搜索商品名称').fill(picked.goods.title)
    return top(page).getByRole('article').filter({ hasText: picked.goods.title })
  }
  const sell = (total: number) => moveNow(contextOf(demo), 'out', [{ ...picked, total: quantity(total) }], { reason: 'sale' })
  const counted = (stock: number, total = stock) => expect(top(page).getByRole('article')).toContainText(`库存: ${stock}盘点: ${total}`)
  const had = Number(picked.stock)
  const goods = await find()
  demo.delay = 300
  await goods.getByRole('button', { name: '盘点' }).tap()
  // The list shows the stock as it was when it loaded. The count uses the stock at the time
  // when the quantity is typed, even if an earlier request is still in flight.
  sell(1)
  await goods.getByLabel('数量').fill(String(had - 1))
  await button(page, '已选好').tap()
  await counted(had - 1)
  demo.delay = 0
  // Goods sold since the count are missing on the shelf and in the books, so the counted quantity drops, too.
  sell(5)
  await (await find()).getByLabel('增加').tap()
  await button(page, '已选好').tap()
  await counted(had - 6, had - 5)
  // The user types the same quantity again, but the stock in the books has changed since.
  moveNow(contextOf(demo), 'in', [{ ...picked, total: quantity(2) }], { reason: 'other' })
  await (await find()).getByLabel('数量').fill(String(had - 5))
  await button(page, '已选好').tap()
  await counted(had - 4, had - 5)
  // Goods can be on the shelf although the books say that there are none.
  moveNow(contextOf(demo), 'out', [{ ...scanned, total: quantity(scanned.stock) }], { reason: 'sale' })
  await top(page).getByText('扫码添加商品').tap()
  await typeCode(page, scanned.goods.sku[0].barcode)
  await button(page, '添加').tap()
  await button(page, '保存修改').tap()
  await expect(top(page).getByRole('article')).toHaveCount(2)

  // Users who notice that they chose the wrong warehouse don't have to count again. First the change is cancelled.
  const east = demo.shop.warehouses[2]
  const warehouse = top(page).getByPlaceholder('请输入仓库名称')
  await top(page).getByLabel('打开选择页').tap()
  await top(page).getByText(east.name).tap()
  await button(page, '取消').tap()
  await expect(warehouse).toHaveValue('主仓库')
  await expect(top(page).getByRole('article').first()).toContainText(`库存: ${had - 4}盘点: ${had - 5}`)
  // After clearing the warehouse and choosing it again, the figures are the same: goods sold since are missing on the shelf, too.
  sell(1)
  await top(page).getByLabel('清除').tap()
  await button(page, '生成盘点单').tap()
  await expect(toastOf(page)).toHaveText('请选择仓库')
  await top(page).getByLabel('打开选择页').tap()
  await top(page).getByText('主仓库').tap()
  await expect(warehouse).toHaveValue('主仓库')
  await expect(top(page).getByRole('article').first()).toContainText(`库存: ${had - 4}盘点: ${had - 5}`)
  await top(page).getByLabel('清除').tap()
  await warehouse.fill(east.name)
  await button(page, east.name).tap()
  await button(page, '更换').tap()
  for (const { item_sku_id, goods } of [picked, scanned]) {
    const held = Number(stockAt(demo.shop, { warehouse_id: east.warehouse_id, item_sku_id })?.stock ?? 0)
    await expect(top(page).getByRole('article').filter({ hasText: goods.title })).toContainText(`库存: ${held}盘点: `)
  }
  await button(page, '生成盘点单').tap()
  await expect(toastOf(page)).toHaveText('新增成功')
  expect(demo.shop.counts.at(-1)).toMatchObject({ warehouse_id: east.warehouse_id, lines: [{ total: had - 5 }, { total: 1 }] })
})

for (const [answer, lines] of [
  ['移除', 1],
  ['保留', 2],
] as const)
  test(`two users count the same shelf, and the first count is approved meanwhile: ${answer}`, async ({ demo, page }) => {
    const { shop } = demo
    shop.info.is_stock_batch_status = 0
    const [shared, own] = stocked(demo, 2)
    await demo.open('pages/stock/stock-check/check-add/index')
    await expect(top(page).getByPlaceholder('请输入仓库名称')).toHaveValue('主仓库')
    for (const { goods, stock } of [shared, own]) {
      await top(page).getByText('手动添加商品').tap()
      await top(page).getByPlaceholder('搜索商品名称').fill(goods.title)
      const found = top(page).getByRole('article').filter({ hasText: goods.title })
      await found.getByRole('button', { name: '盘点' }).tap()
      await found.getByLabel('数量').fill(String(Number(stock) - 3))
      await button(page, '已选好').tap()
    }
    const { warehouse_id, item_sku_id, stock } = shared
    reviewCount(contextOf(demo), createCount(contextOf(demo), warehouse_id, [{ item_sku_id, total: subtract(stock, quantity(3)) }]))
    await button(page, '生成盘点单').tap()
    const question = page.getByRole('alertdialog')
    await expect(question).toContainText('以下商品刚由他人盘点并审核，是否从本单移除？')
    await expect(question).toContainText(shared.goods.title)
    await expect(question).not.toContainText(own.goods.title)
    await question.getByRole('button', { name: answer }).tap()
    await expect(toastOf(page)).toHaveText('新增成功')
    expect(shop.counts.at(-1)!.lines).toHaveLength(lines)
  })

for (const [answer, book] of [
  ['之前', 0],
  ['之后', -3],
] as const)
  test(`goods are counted offline while some of them are sold: ${answer}`, async ({ demo, page }) => {
    const { shop } = demo
    shop.info.is_stock_batch_status = 0
    const [goods] = stocked(demo, 1)
    const had = Number(goods.stock)
    await demo.open('pages/stock/stock-check/check-add/index')
    await expect(top(page).getByPlaceholder('请输入仓库名称')).toHaveValue('主仓库')
    await top(page).getByText('手动添加商品').tap()
    await top(page).getByPlaceholder('搜索商品名称').fill(goods.goods.title)
    const found = top(page).getByRole('article')
    await expect(found).toHaveCount(1)
    await page.context().setOffline(true)
    moveNow(contextOf(demo), 'out', [{ ...goods, total: quantity(3) }], { reason: 'sale' })
    await found.getByRole('button', { name: '盘点' }).tap()
    await found.getByLabel('数量').fill(String(had - 3))
    await button(page, '已选好').tap()
    await button(page, '生成盘点单').tap()
    await expect(toastOf(page)).toContainText('网络连接失败')
    await page.context().setOffline(false)
    // The phone kills the app, too.
    await page.reload()
    await button(page, '生成盘点单').tap()
    await expect(page.getByRole('alertdialog')).toContainText('清点时网络已断开')
    await page.goBack()
    await button(page, '生成盘点单').tap()
    await page.getByRole('alertdialog').getByRole('button', { name: answer }).tap()
    await expect(toastOf(page)).toHaveText('新增成功')
    expect(shop.counts.at(-1)!.lines).toMatchObject([{ before_total: had + book, total: had - 3 }])
  })

test('a warehouse is added with the areas that it serves, and edited', async ({ demo, page }) => {
  const [first, second] = demo.shop.businessAreas.filter((row) => !row.parent_id)
  await demo.open('pages/stock/warehouse/index')
  await top(page).getByLabel('新增仓库').tap()
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('请输入仓库名称')
  await top(page).getByPlaceholder('请输入少于64字符').fill('南郊备货仓')
  await top(page).getByText('部分').tap()
  await top(page).getByText('选择业务区域').tap()
  for (const { name } of [first, second]) await page.getByRole('checkbox', { name, exact: true }).tap()
  await page.getByRole('dialog', { name: '选择业务区域' }).getByLabel('关闭').tap()
  await expect(top(page).getByText(`${first.name}、${second.name}...等2个区域`)).toBeVisible()
  await button(page, '确定').tap()
  await top(page).getByText('南郊备货仓').tap()
  await top(page).getByText('业务区域').tap()
  await expect(top(page).getByText(second.name)).toBeVisible()
  await page.goBack()
  await button(page, '编辑').tap()
  await top(page).getByText('禁用').tap()
  await button(page, '确定').tap()
  await expect(top(page).getByText('仓库详情')).toBeVisible()
  await expect(top(page).getByText('禁用')).toBeVisible()
  expect(demo.shop.warehouses.at(-1)).toMatchObject({
    name: '南郊备货仓',
    is_disable: 1,
    business_area_ids: [first.business_area_id, second.business_area_id],
  })
})
