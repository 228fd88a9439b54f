import type { Page } from '@playwright/test'
import { money } from '../src/common/money'
import { button, expect, test, toastOf, top, typeCode, withoutCamera } from './fixture'

const tab = (page: Page, name: string) => top(page).getByRole('tab', { name }).tap()
const save = (page: Page) => top(page).getByRole('button', { name: '保存', exact: true }).tap()
const settle = (page: Page) => top(page).getByRole('button', { name: '确定', exact: true }).tap()

/** Opens a row's choice and takes an entry of it. */
async function choose(page: Page, row: string, ...entries: string[]): Promise<void> {
  await top(page).getByRole('button', { name: row }).tap()
  for (const entry of entries) await top(page).getByRole('button', { name: entry, exact: true }).tap()
}

test('a new crate is photographed, scanned, priced and on sale', async ({ demo, page }) => {
  await withoutCamera(page)
  await demo.open('pages/goods/goods/index')
  await button(page, '新增商品').tap()
  await top(page).getByLabel('商品名称').fill('云顶山茶油 5L')
  await choose(page, '商品分类', '粮油', '食用油')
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
  await typeCode(page, '6950000000017')
  await expect(top(page).getByRole('textbox', { name: '箱条码' })).toHaveValue('6950000000017')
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
  expect(goods).toMatchObject({ title: '云顶山茶油 5L', status: 1, unit_name: '桶', assist1_unit_name: '箱', order_unit: [1, 2, 2], unit1_price: money(554), split_value_name: '主仓库' })
  expect(goods.sku).toMatchObject([{ unit1_barcode: '6950000000017', purchase_price: money(138.5) }])
  expect(goods.images).toHaveLength(1)
  expect(goods.content).toContain('低温冷榨')
})
