import type { Page } from '@playwright/test'
import { money, multiply, roundMoney } from '../src/common/money'
import { button, expect, test, toastOf, top, typeCode, withoutCamera } from './fixture'

const tab = (page: Page, name: string) => top(page).getByRole('tab', { name }).tap()
const save = (page: Page) => top(page).getByRole('button', { name: '保存', exact: true }).tap()
const settle = (page: Page) => top(page).getByRole('button', { name: '确定', exact: true }).tap()

/** Opens a row's choices and taps some of them. */
async function choose(page: Page, row: string, ...entries: string[]): Promise<void> {
  await top(page).getByRole('button', { name: row }).tap()
  for (const entry of entries) await top(page).getByRole('button', { name: entry, exact: true }).tap()
}

test('new goods with two units, a barcode, a price and a photo are saved and on sale', async ({ demo, page }) => {
  await withoutCamera(page)
  await demo.open('pages/goods/goods/index')
  await button(page, '新增商品').tap()
  await top(page).getByLabel('商品名称').fill('云顶山茶油 5L')
  await choose(page, '商品分类', '添加分类')
  await expect(button(page, '展开')).toBeVisible()
  await top(page).getByRole('button', { name: '添加分类' }).tap()
  await top(page).getByLabel('分类名称').fill('山货')
  await settle(page)
  await expect(button(page, '编辑山货')).toBeVisible()
  await page.goBack()
  await button(page, '山货').tap()
  await choose(page, '计量单位')
  await choose(page, '最小单位', '桶')
  await top(page).getByRole('radio', { name: '多单位' }).tap()
  await choose(page, '副单位1', '箱')
  await settle(page)
  await expect(toastOf(page)).toHaveText('订货单位必须选择至少一个!')
  await button(page, '桶').tap()
  await top(page).getByLabel('副单位1转换量').fill('4')
  await settle(page)

  await choose(page, '价格')
  await top(page).getByLabel('桶订货价').fill('138.5')
  await button(page, '扫描箱条码').tap()
  await typeCode(page, '6950000000024')
  const barcode = top(page).getByRole('textbox', { name: '箱条码' })
  await expect(barcode).toHaveValue('6950000000024')
  // A scanner that types replaces the code, too, and doesn't add the next one to it.
  await barcode.tap()
  for (const code of ['6950000000017', '6950000000031']) await page.keyboard.type(`${code}\n`)
  await expect(toastOf(page)).toContainText('条码未录入')
  await expect(barcode).toHaveValue('6950000000017')
  await settle(page)
  await choose(page, '拆单类型', '按仓库')
  await choose(page, '拆单标记', '主仓库')

  await tab(page, '主图详情')
  await button(page, '添加图片').tap()
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.getByText('从相册中选择').tap()])
  await chooser.setFiles('public/icon-192.png')
  await expect(top(page).locator('img[src*="/files/"]')).toBeVisible()
  await top(page).getByRole('textbox', { name: '商品详情' }).pressSequentially('低温冷榨')
  await save(page)

  await expect(toastOf(page)).toHaveText('新增成功')
  const [goods] = demo.shop.goods
  await expect(page.locator('article').filter({ hasText: goods.title })).toBeVisible()
  expect(goods).toMatchObject({
    title: '云顶山茶油 5L',
    status: 1,
    unit_name: '桶',
    assist1_unit_name: '箱',
    order_unit: [1, 2, 2],
    unit1_price: money(554),
    split_value_name: '主仓库',
    category_id: demo.shop.categories.find(({ name }) => name === '山货')!.category_id,
  })
  expect(goods.sku).toMatchObject([{ unit1_barcode: '6950000000017', purchase_price: money(138.5) }])
  expect(goods.images).toHaveLength(1)
  expect(goods.content).toContain('低温冷榨')
  await page.locator('article').filter({ hasText: goods.title }).tap()
  await expect(top(page).getByRole('heading', { name: '商品预览' })).toBeVisible()
  await expect(top(page).getByText('138.50')).toBeVisible()
  await expect(top(page).getByText('预售中')).toHaveCount(0)
})

test('editing goods changes only the edited fields, even with a slow server and a double tap', async ({ demo, page }) => {
  const goods = demo.shop.goods.find(
    ({ unit_type, unit_price_type, supplier_list }) => unit_type === 1 && unit_price_type === -1 && supplier_list.length > 1,
  )!
  const before = structuredClone(goods)
  demo.delay = 400
  await demo.open(`pages/goods/goods-edit/index?id=${goods.item_id}`)
  await expect(top(page).getByLabel('商品名称')).toHaveValue(goods.title)
  await top(page).getByLabel('商品名称').fill('')
  await save(page)
  await expect(toastOf(page)).toHaveText('请填写商品名称!')
  await top(page).getByLabel('商品名称').fill('改了名的商品')
  await choose(page, '价格')
  await top(page).getByLabel(`${goods.unit_name}订货价`).fill('10.01')
  await settle(page)
  await tab(page, '其它')
  await top(page)
    .getByRole('switch', { name: `默认${goods.supplier_list[1].supplier_name}` })
    .tap()
  await top(page).getByRole('button', { name: '保存', exact: true }).dblclick()
  await expect(toastOf(page)).toHaveText('编辑成功')
  await expect.poll(() => goods.title).toBe('改了名的商品')

  const { title: _, purchase_price, unit1_price, supplier_list, sku, ...rest } = goods
  expect([purchase_price, unit1_price]).toEqual([money(10.01), roundMoney(multiply(money(10.01), goods.assist1_bsoperation))])
  expect(supplier_list.map((row) => row.is_default)).toEqual([0, 1])
  expect(sku[0]).toMatchObject({ item_sku_id: before.sku[0].item_sku_id, purchase_price: money(10.01), barcode: before.sku[0].barcode })
  for (const field of [
    'status',
    'sort',
    'images',
    'content',
    'item_label',
    'quantity',
    'order_unit',
    'category_id',
    'barcode',
    'shelf_life',
    'split_value',
    'is_fee_ship_status',
  ] as const) {
    expect(rest[field], field).toEqual(before[field])
  }
})

test('an unsaved price is restored only for the goods that it was typed for', async ({ demo, page }) => {
  const [goods, other] = demo.shop.goods.filter(({ sku_attr }) => !sku_attr.length)
  const price = top(page).getByLabel('订货价').first()
  const open = async ({ item_id }: { item_id: number }) => {
    await page.goto('about:blank')
    await demo.open(`pages/goods/goods-edit/index?id=${item_id}`)
    await choose(page, '价格')
  }
  await open(goods)
  await price.fill('77.7')
  await open(other)
  await expect(price).toHaveValue(String(other.purchase_price))
  await open(goods)
  await button(page, '继续编辑').tap()
  await expect(price).toHaveValue('77.7')
})

test('copied goods get new codes, and leave out specifications that are no longer sold', async ({ demo, page }) => {
  const source = demo.shop.goods.find(({ sku_attr, status }) => sku_attr.length === 2 && status === 1)!
  source.sku[1].del_status = 2
  const sold = source.sku.length - 1
  const before = structuredClone(source)
  await demo.open(`pages/goods/goods-add/index?id=${source.item_id}`)
  await expect(top(page).getByRole('heading', { name: '复制商品' })).toBeVisible()
  await expect(top(page).getByRole('button', { name: '编辑规格' })).toContainText(`${sold}种规格`)
  await top(page).getByLabel('商品名称').fill('副本')
  await save(page)
  await expect(toastOf(page)).toHaveText('新增成功')

  const [copy] = demo.shop.goods
  expect(copy.item_id).not.toBe(source.item_id)
  expect(copy.sku).toHaveLength(sold)
  expect(copy).toMatchObject({ title: '副本', sku_attr: source.sku_attr, sort: source.sort, category_id: source.category_id, barcode: '' })
  const codes = [...copy.sku, ...source.sku].map((row) => row.sku_sn)
  expect(new Set(codes).size).toBe(codes.length)
  expect(source).toEqual(before)
})

test('specifications are created from the typed values, and survive a restart with their barcodes', async ({ demo, page }) => {
  await demo.open('pages/goods/goods-add/index')
  await top(page).getByLabel('商品名称').fill('手工曲奇')
  await top(page).getByRole('switch', { name: '启用多规格' }).tap()
  await expect(toastOf(page)).toHaveText('商品单位必须选择！')
  await choose(page, '计量单位')
  await choose(page, '最小单位', '盒')
  await settle(page)
  await top(page).getByRole('switch', { name: '启用多规格' }).tap()

  const add = async (opener: string, name: string, ...values: string[]) => {
    await button(page, opener).tap()
    if (name) await top(page).getByLabel('规格名称').fill(name)
    const rows = top(page).getByPlaceholder('请输入规格值')
    for (const value of values) await rows.last().fill(value)
    await button(page, '添加').tap()
  }
  const rows = top(page).locator('article')
  await add('添加规格', '口味', '原味', '抹茶')
  await expect(rows).toHaveText(['原味', '抹茶'])
  await button(page, '抹茶').tap()
  await top(page).getByRole('textbox', { name: '盒条码' }).fill('6950000000024')

  await page.route('**/createSkuItem', (route) => route.fulfill({ json: { code: 500, msg: '规格服务繁忙' } }))
  await add('添加口味', '', '焦糖')
  await expect(toastOf(page)).toHaveText('规格服务繁忙')
  await expect(top(page).getByRole('button', { name: '删除焦糖' })).toHaveCount(0)
  await page.unroute('**/createSkuItem')
  await add('添加口味', '', '焦糖')
  await expect(rows).toHaveCount(3)
  await top(page).getByRole('button', { name: '删除原味' }).first().tap()
  await expect(rows).toHaveCount(2)

  await page.reload()
  await expect(rows).toHaveCount(2)
  let arrive!: () => void
  const arrived = new Promise<void>((resolve) => (arrive = resolve))
  await page.route('**/upload/**', (route) => arrived.then(() => route.continue()))
  await button(page, '抹茶').tap()
  await button(page, '添加图片').tap()
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.getByText('从相册中选择').tap()])
  await chooser.setFiles('public/icon-192.png')
  await settle(page)
  await expect(toastOf(page)).toHaveText('图片还没有上传完成')
  arrive()
  await expect(top(page).locator('img[src*="/files/"]')).toBeVisible()
  await settle(page)
  await expect(top(page).getByRole('button', { name: '编辑规格' })).toContainText('2种规格')
  await expect(top(page).getByLabel('商品名称')).toHaveValue('手工曲奇')
  await choose(page, '商品分类', '粮油', '食用油')
  await choose(page, '价格')
  await top(page).getByLabel('盒订货价').fill('25')
  await settle(page)
  await choose(page, '拆单类型', '按品牌')
  await choose(page, '拆单标记', '金穗')
  await save(page)
  await expect(toastOf(page)).toHaveText('新增成功')
  expect(demo.shop.goods[0].sku).toMatchObject([
    { mulspec1_value: '抹茶', barcode: '6950000000024', thumb: expect.stringContaining('/files/') },
    { mulspec1_value: '焦糖', purchase_price: money(25) },
  ])
})

test('the editor of a goods description removes harmful HTML and keeps videos', async ({ demo, page }) => {
  const [goods] = demo.shop.goods
  const video = '<video src="/v3/rice.mp4" controls=""></video>'
  goods.content = `<p>正宗</p>${video}<img src="x" onerror="window.harmed = 1"><script>window.harmed = 1</script><iframe src="/"></iframe>`
  await demo.open('pages/goods/goods/index')
  const open = async () => {
    await button(page, '编辑').first().tap()
    await tab(page, '主图详情')
  }
  const editor = top(page).getByRole('textbox', { name: '商品详情' })
  await open()
  await editor.getByText('正宗').tap()
  // Nothing was typed, so Back asks nothing.
  await page.goBack()
  await open()
  await editor.getByText('正宗').tap()
  await editor.pressSequentially('东北')
  await expect(editor.locator('iframe')).toHaveCount(0)
  await save(page)
  await expect(toastOf(page)).toHaveText('编辑成功')
  expect(await page.evaluate(() => 'harmed' in window)).toBe(false)
  expect(goods.content).toContain('东北')
  expect(goods.content).toContain(video)
  expect(goods.content).not.toMatch(/script|onerror|iframe/)
})

test('specifications can be added to stored goods, but deleted only when out of stock', async ({ demo, page }) => {
  const { goods: all, stock } = demo.shop
  const goods = all.find(({ sku_attr }) => sku_attr.length === 1)!
  const [sold, held] = goods.sku
  demo.shop.stock = stock.filter((row) => row.item_sku_id !== sold.item_sku_id)
  await demo.open(`pages/goods/goods-edit/index?id=${goods.item_id}`)
  await top(page).getByRole('button', { name: '多规格' }).tap()
  await button(page, `删除${held.mulspec1_value}`).tap()
  await expect(toastOf(page)).toHaveText('该规格还有库存，不能删除')
  await button(page, `删除${sold.mulspec1_value}`).tap()
  await expect(button(page, `恢复${sold.mulspec1_value}`)).toBeVisible()
  await button(page, `添加${goods.sku_attr[0].name}`).tap()
  await top(page).getByPlaceholder('请输入规格值').last().fill('新口味')
  await button(page, '添加').tap()
  await settle(page)
  await expect(top(page).getByRole('button', { name: '多规格' })).toContainText(`${goods.sku.length}种规格`)
  await save(page)
  await expect(toastOf(page)).toHaveText('编辑成功')
  expect(goods.sku.map((row) => [row.mulspec1_value, row.del_status])).toEqual(
    goods.sku_attr[0].attrs.map((value) => [value, value === sold.mulspec1_value ? 2 : 1]),
  )
  expect(goods.sku[1].item_sku_id).toBe(held.item_sku_id)
})

test('suppliers chosen for goods survive a restart, and are saved with the presale terms', async ({ demo, page }) => {
  const goods = demo.shop.goods.find(({ supplier_list, presell }) => supplier_list.length > 0 && presell === -1)!
  goods.supplier_list.splice(1)
  const [held] = goods.supplier_list
  const others = demo.shop.suppliers.filter(({ supplier_id }) => supplier_id !== held.supplier_id)
  held.is_default = 0
  others[1].is_default = 1
  await demo.open(`pages/goods/goods-edit/index?id=${goods.item_id}`)
  await tab(page, '其它')
  await button(page, '关联供应商').tap()
  await expect(button(page, `选择${held.supplier_name}`)).toHaveCount(0)
  await button(page, `选择${others[0].supplier_name}`).tap()
  await button(page, `选择${others[1].supplier_name}`).tap()
  await button(page, `取消${others[0].supplier_name}`).tap()
  await page.reload()
  await expect(button(page, `取消${others[1].supplier_name}`)).toBeVisible()
  await button(page, `选择${others[2].supplier_name}`).tap()
  await page.goBack()

  await tab(page, '其它')
  await expect(top(page).getByRole('switch', { name: /^默认/ })).toHaveCount(3)
  await tab(page, '预售')
  await top(page).getByRole('switch', { name: '启用预售' }).tap()
  await top(page).getByRole('radio', { name: '定金预售' }).tap()
  await save(page)
  await expect(toastOf(page)).toHaveText('请填写预付定金')
  await tab(page, '基础')
  await top(page)
    .getByRole('button', { name: /^商品品牌/ })
    .tap()
  await button(page, demo.shop.brands[2].name).tap()
  await expect(top(page).getByRole('button', { name: /^商品品牌/ })).toContainText(demo.shop.brands[2].name)
  await tab(page, '预售')
  await top(page).getByRole('button', { name: '请选择' }).first().tap()
  await button(page, '15%').tap()
  await top(page).getByLabel('付款后发货天数').fill('007')
  await top(page).getByRole('button', { name: '预售结束时间' }).tap()
  await expect(page.getByRole('dialog').getByText(`${new Date().getFullYear()}年`)).toBeVisible()
  await button(page, '确定').tap()
  await save(page)
  await expect(toastOf(page)).toHaveText('编辑成功')
  expect(goods.supplier_list.map((row) => [row.supplier_id, row.is_default])).toEqual([
    [held.supplier_id, 0],
    [others[1].supplier_id, 1],
    [others[2].supplier_id, 0],
  ])
  expect(goods).toMatchObject({
    presell: 1,
    presell_info: { presell_type: 2, deposit_type: 2, deposit_per: '15', ship_time_type: 2, pay_ship_day: '7' },
  })
  expect((goods.presell_info as { end_time: string }).end_time).toMatch(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/)
})
