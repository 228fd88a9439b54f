import { expect, loseAnswer, swipe, test, toastOf } from './fixture'

test('a category is added below another, moved and deleted', async ({ demo, page }) => {
  await demo.open('pages/goods/goods-category/index')
  const find = (name: string) => demo.shop.categories.find((category) => category.name === name)!

  await test.step('a photo that is still being resized delays saving its own category, but not the next one', async () => {
    await page.evaluate(() => (window.createImageBitmap = () => new Promise(() => {})))
    await page.getByRole('button', { name: '编辑粮油' }).dblclick()
    await page.getByRole('button', { name: '删除图片' }).tap()
    await page.getByRole('button', { name: '添加图片' }).tap()
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.getByText('从相册中选择').tap()])
    await chooser.setFiles('public/icon-192.png')
    await page.getByRole('button', { name: '确定' }).tap()
    await expect(toastOf(page)).toHaveText('图片还没有上传完成')
    await page.goBack()
  })

  await page.getByRole('button', { name: '添加分类' }).tap()
  await page.getByText('请选择商品分类').tap()
  await page.getByRole('radio', { name: '粮油' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByPlaceholder('请输入分类名称').fill('杂粮礼包')
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(page.getByPlaceholder('请输入分类名称')).toBeHidden()
  expect(find('杂粮礼包')).toMatchObject({ parent_id: find('粮油').category_id, category_level: 2 })

  await page.getByText('展开').tap()
  await page.getByRole('button', { name: '编辑杂粮礼包' }).tap()
  await page.getByRole('button', { name: '清除所属分类' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await expect.poll(() => find('杂粮礼包').parent_id).toBe(0)

  await page.getByRole('button', { name: '编辑杂粮礼包' }).tap()
  await page.getByRole('button', { name: '删除分类' }).tap()
  await page.getByRole('button', { name: '确定' }).last().tap()
  await expect.poll(() => find('杂粮礼包')).toBeUndefined()
})

test('a brand is added, hidden and deleted, even if the server’s replies get lost', async ({ demo, page }) => {
  demo.shop.brands.splice(3)
  await demo.open('pages/goods/goods-brand/index')
  const find = (name: string) => demo.shop.brands.find((brand) => brand.name === name)

  await page.getByRole('button', { name: '添加品牌' }).tap()
  await page.getByLabel('品牌名称').fill('新禾')
  await loseAnswer(page, '/brand/create')
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(toastOf(page)).toHaveText('添加成功')
  expect(Number(find('新禾')!.sort)).toBe(99)

  await page.getByRole('button', { name: '编辑新禾' }).tap()
  await page.getByRole('switch').tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await expect.poll(() => find('新禾')!.is_show).toBe(-1)

  const row = page.locator('.van-swipe-cell').filter({ hasText: '新禾' })
  await swipe(page, row)
  await row.getByRole('button', { name: '删除' }).tap()
  await loseAnswer(page, '/brand/destroy')
  await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).tap()
  await expect(toastOf(page)).toHaveText('删除成功')
  await expect(row).toHaveCount(0)
  expect(find('新禾')).toBeUndefined()
})
