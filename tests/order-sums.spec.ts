import { plain, sum, yuan } from '../src/common/money'
import { expect, test, top } from './fixture'

/** The goods that the demo has sold most often, with their lines in orders that count. */
function bestseller(orders: { status: number; created: string; lines: { item_sku_id: number; unit_total: any; out_total: any }[] }[], from: number) {
  const lines = orders.filter((order) => order.status >= from).flatMap((order) => order.lines)
  const of = (id: number) => lines.filter((line) => line.item_sku_id === id)
  const id = lines.map((line) => line.item_sku_id).reduce((best, other) => (of(other).length > of(best).length ? other : best))
  return { id, lines: of(id) }
}

test('the summary of orders says what has gone out and what is still to go', async ({ demo, page }) => {
  demo.delay = 200
  const { id, lines } = bestseller(demo.shop.orders, 1)
  const goods = demo.shop.goods.find((row) => row.sku.some((sku) => sku.item_sku_id === id))!
  await demo.open('pages/order/order-putout-summary/index')
  await page.getByText('近30天').tap()
  await page.getByRole('button', { name: '近一年' }).tap()
  await page.getByPlaceholder('搜索商品名称/编码/条码/规格').fill(goods.sku.find((sku) => sku.item_sku_id === id)!.sku_sn)
  const row = page.getByRole('article')
  await expect(row).toHaveCount(1)
  await expect(row).toContainText(`订货数量：${plain(sum(lines, (line) => line.unit_total))}`)
  await expect(row).toContainText(`已出库数量：${plain(sum(lines, (line) => line.out_total))}`)
  await row.tap()
  await expect(top(page).getByRole('heading')).toHaveText('订单汇总详情')
  await expect(page.getByText('小单位数量：').first()).toBeVisible()
})

test('the shipping statistics sum up the rows on show', async ({ demo, page }) => {
  const { id, lines } = bestseller(demo.shop.orders, 30)
  const goods = demo.shop.goods.find((row) => row.sku.some((sku) => sku.item_sku_id === id))!
  await demo.open('pages/order/shipping-statistics/index')
  await page.getByText('本月').tap()
  await page.getByRole('button', { name: '近一年' }).tap()
  await page.getByPlaceholder('搜索商品名称/编码').fill(goods.sku.find((sku) => sku.item_sku_id === id)!.sku_sn)
  const row = page.getByRole('article')
  await expect(row).toHaveCount(1)
  await expect(row).toContainText(`订货数量 ${plain(sum(lines, (line) => line.unit_total))}`)
  const amount = await row.locator('.money').textContent()
  await expect(page.locator('dl')).toContainText(yuan(Number(amount!.slice(1)) as any))
  await row.tap()
  await expect(page.getByText('发货单号').first()).toBeVisible()
})
