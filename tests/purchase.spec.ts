import { audit } from '../demo/audit'
import { stockAt } from '../demo/ledger/stock'
import { agree, button, expect, test, toastOf, top } from './fixture'

test('a purchase is entered, survives a reload, is approved and put in', async ({ page, demo }) => {
  await demo.open('pages/stock/procurement-list/index')
  await expect(top(page).locator('article').first()).toBeVisible()
  await button(page, '新增采购单').tap()
  await button(page, '手动添加商品').tap()
  await expect(toastOf(page)).toHaveText('请选择供应商!')
  await top(page).getByRole('button', { name: '供应商' }).tap()
  await top(page).locator('article').first().tap()
  await button(page, '手动添加商品').tap()
  const first = top(page).locator('article').first()
  await first.getByLabel('数量').fill('3')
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

test('the lines of a waiting purchase are changed, with their gifts', async ({ page, demo }) => {
  const waits = demo.shop.purchases.find((row) => row.status === 1)!
  await demo.open(`pages/stock/procurement-list/procurement-detail/index?purchase_sn=${waits.purchase_sn}`)
  await button(page, '修改').first().tap()
  await expect(top(page).getByText('最近一次采购价').first()).toBeVisible()
  await top(page).getByLabel('数量').first().fill('77')
  await top(page).getByLabel('数量').first().blur()
  await button(page, '保存修改').tap()
  await expect(top(page).getByText('x77')).toBeVisible()
  await button(page, '复制').tap()
  await expect(top(page).getByText('新增采购单')).toBeVisible()
})

test('suppliers', async ({ page, demo }) => {
  await demo.open('pages/stock/stock-supplier/index')
  await expect(top(page).locator('article').first()).toBeVisible()
})
