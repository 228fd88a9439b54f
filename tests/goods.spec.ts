import type { Page } from '@playwright/test'
import { money } from '../src/common/money'
import { expect, holdAnswers, swipe, test, toastOf } from './fixture'

const row = (page: Page, title: string) => page.locator('article').filter({ hasText: title })

test('goods can be searched and filtered, and a reset shows all of them again', async ({ demo, page }) => {
  await demo.open('pages/goods/goods/index')
  const search = page.getByPlaceholder('搜索商品名称')
  const rows = page.locator('article')
  const [first] = demo.shop.goods
  await row(page, first.title).waitFor()
  await page.getByRole('main').evaluate((list) => list.scrollTo(0, list.scrollHeight))
  await expect(row(page, first.title)).toHaveCount(0)
  await search.fill('SP')
  await expect(row(page, first.title)).toBeInViewport()

  await search.fill('大豆油')
  await expect(rows).toHaveCount(2)
  await page.context().setOffline(true)
  await search.fill('橄榄油')
  await expect(rows).toHaveCount(0)
  // Once the phone is online again, the list reloads by itself.
  await page.context().setOffline(false)
  await expect(rows).toHaveText([/橄榄油/, /橄榄油/])
  // With a scanner that types, each code replaces the last one.
  await search.fill('')
  for (const name of ['大豆油', '花生油']) {
    await page.keyboard.type(`${demo.shop.goods.find((goods) => goods.title.includes(name))!.barcode}\n`)
    await expect(rows).toHaveText([new RegExp(name)])
  }
  await search.click()
  await page.keyboard.type('橄榄油\n')
  await expect(rows).toHaveText([/橄榄油/, /橄榄油/])

  await page.getByLabel('清除').tap()
  await page.getByRole('button', { name: '商品分类' }).tap()
  for (const name of ['生鲜', '蔬菜', '叶菜']) await page.getByRole('button', { name, exact: true }).tap()
  await expect(rows.first()).toContainText('上海青')
  await expect(rows).toHaveCount(5)

  await page.getByRole('button', { name: '筛选' }).tap()
  await page.getByRole('button', { name: '关联供应商' }).tap()
  await page.getByRole('button', { name: '无', exact: true }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  const leaves = demo.shop.categories.find((category) => category.name === '叶菜')!.category_id
  const without = demo.shop.goods.filter((goods) => goods.category_id === leaves && !goods.supplier_list.length)
  await expect(rows).toHaveCount(without.length)

  await page.getByRole('button', { name: '筛选' }).tap()
  await page.getByRole('button', { name: '重置' }).tap()
  await expect(rows.first()).toContainText(first.title)
})

test('the on-sale switch changes only if the server accepts it', async ({ demo, page }) => {
  const [goods] = demo.shop.goods
  await demo.open('pages/goods/goods/index')
  const shelf = row(page, goods.title).getByRole('switch')
  await shelf.tap()
  await expect(toastOf(page)).toHaveText('下架成功')
  await expect(shelf).not.toBeChecked()
  expect(goods.status).toBe(2)

  demo.shop.goods.splice(0, 1)
  await shelf.tap()
  await expect(toastOf(page)).toHaveText('该商品不存在或已删除')
  await expect(shelf).not.toBeChecked()
})

test('a switch shows its new state even if its row was scrolled out of sight before the reply', async ({ demo, page }) => {
  const [goods] = demo.shop.goods
  await demo.open('pages/goods/goods/index')
  const shelf = row(page, goods.title).getByRole('switch')
  const scrollTo = (place: number) => page.getByRole('main').evaluate((list, top) => list.scrollTo(0, top), place)
  const release = await holdAnswers(page, '/upItem')
  await shelf.tap()
  await scrollTo(2000)
  await page.getByPlaceholder('搜索商品名称').tap()
  await expect(shelf).toHaveCount(0)
  release()
  await expect(toastOf(page)).toHaveText('下架成功')
  await scrollTo(0)
  await expect(shelf).not.toBeChecked()
})

test('goods are deleted only after a confirmation, and not while in stock', async ({ demo, page }) => {
  const [stocked, gone] = demo.shop.goods
  demo.shop.stock = demo.shop.stock.filter((stock) => stock.item_sku_id !== gone.sku[0].item_sku_id)
  for (const order of demo.shop.orders) if (order.lines.some((line) => line.item_id === gone.item_id)) order.status = 50
  await demo.open('pages/goods/goods/index')
  const remove = async (title: string, answer: string) => {
    await swipe(page, row(page, title))
    await page.locator('.van-swipe-cell').filter({ hasText: title }).getByRole('button', { name: '删除' }).tap()
    await expect(page.getByText('确定删除该商品吗？')).toBeVisible()
    await page.getByRole('button', { name: answer, exact: true }).tap()
  }
  await remove(gone.title, '取消')
  await remove(stocked.title, '确定')
  await expect(toastOf(page)).toHaveText('该商品还有库存，不能删除')
  await remove(gone.title, '确定')
  await expect(row(page, gone.title)).toHaveCount(0)
  await expect(row(page, stocked.title)).toBeVisible()
  // The record is only marked as deleted, because documents still refer to it.
  expect(gone.is_deleted).toBe(true)
})

test('the goods page shows the price of the chosen specification, and removes harmful HTML', async ({ demo, page }) => {
  const goods = demo.shop.goods.find(({ sku_attr, assist1_unit_id }) => sku_attr.length === 2 && assist1_unit_id)!
  const sku = goods.sku.at(-1)!
  goods.sku_price_type = 1
  Object.assign(sku, { purchase_price: money(1234567.8), unit1_price: undefined })
  goods.content = '<p>正宗</p><img src="x" onerror="window.harmed = 1"><script>window.harmed = 1</script><iframe src="/"></iframe>'
  goods.field_list = { item_field_1: 'GB/T 1354', item_field_3: '' }
  goods.item_type4 = '停用的属性'
  await demo.open('pages/goods/goods/index')
  await page.getByPlaceholder('搜索商品名称').fill(goods.item_sn)
  await expect(page.locator('article')).toHaveCount(1)
  await row(page, goods.title).getByText(goods.title).tap()

  const assistPrice = page.getByText(`元/${goods.assist1_unit_name}`)
  const before = await assistPrice.textContent()
  const [first, second] = goods.sku_attr
  await page.getByRole('button', { name: first.attrs.at(-1), exact: true }).tap()
  await page.getByRole('button', { name: second.attrs.at(-1), exact: true }).tap()
  await expect(page.getByText('1234567.80元')).toBeVisible()
  await expect(assistPrice).toHaveText(before!)

  await expect(page.getByText('正宗')).toBeVisible()
  await expect(page.locator('iframe')).toHaveCount(0)
  expect(await page.evaluate(() => 'harmed' in window)).toBe(false)

  await page.getByRole('tab', { name: '基础信息' }).tap()
  await expect(page.getByText('GB/T 1354')).toBeVisible()
  await expect(page.getByText('运输方式')).toHaveCount(0)
  await expect(page.getByText('停用的属性')).toHaveCount(0)
})

test('a rejection that failed can be repeated, and the review buttons disappear once it succeeds', async ({ demo, page }) => {
  const goods = demo.shop.goods.find(({ check_status }) => check_status === -1)!
  await demo.open(`pages/goods/goods-detail/index?type=check&id=${goods.item_id}`)
  await page.route('**/itemCheck', (route) => route.fulfill({ json: { code: 500, msg: '审核服务繁忙' } }))
  await page.getByRole('button', { name: '拒绝' }).tap()
  await expect(page.getByText('确定要拒绝选中的商品？')).toBeVisible()
  await page.getByPlaceholder('请输入拒绝原因').fill('图片不清晰')
  await page.getByRole('button', { name: '确认' }).tap()
  await expect(toastOf(page)).toHaveText('审核服务繁忙')
  await page.unroute('**/itemCheck')
  await page.getByRole('button', { name: '确认' }).tap()
  await expect(page.getByRole('button', { name: '审核' })).toHaveCount(0)
  await expect(page.getByRole('heading', { name: goods.title })).toBeVisible()
  expect(goods).toMatchObject({ check_status: 2, refuse_reason: '图片不清晰' })
})
