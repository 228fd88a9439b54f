import { button, expect, test, top } from './fixture'

test('salesmen', async ({ page, demo }) => {
  await demo.open('pages/statistics/manage_search/index')
  await expect(top(page).locator('article').first()).toBeVisible()
  await top(page).getByRole('button', { name: '筛选' }).tap()
  await page.waitForTimeout(400)
})

test('a draft of a purchase is offered from the workbench', async ({ page, demo }) => {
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
  await page.goto(`${demo.url}/#/pages/application/application/index`)
  await page.getByText('新增采购单').first().tap()
  await expect(top(page).getByText('手动添加商品')).toBeVisible()
  await page.waitForTimeout(1000)
  expect(await page.getByText('未完成的采购单').count()).toBe(1)
})
