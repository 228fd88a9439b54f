import { plain, sum, yuan } from '../src/common/money'
import { button, expect, test, top, type Demo } from './fixture'

const linesOf = ({ orders }: Demo['shop'], id: number, status = 1) =>
  orders.filter((order) => order.status >= status).flatMap((order) => order.lines.filter((line) => line.item_sku_id === id))

test('the order summary shows how much of the goods was ordered and has left the warehouse', async ({ demo, page }) => {
  demo.delay = 200
  const id = demo.shop.orders.findLast((order) => order.status > 0)!.lines[0].item_sku_id
  const lines = linesOf(demo.shop, id)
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

test('the shipping statistics show ordered and returned quantities, and the total of the rows', async ({ demo, page }) => {
  const returned = demo.shop.returns.filter((row) => row.status >= 40 && row.order_id).flatMap((row) => row.lines)
  const id = returned[0].item_sku_id
  const lines = linesOf(demo.shop, id, 30)
  const goods = demo.shop.goods.find((row) => row.sku.some((sku) => sku.item_sku_id === id))!
  await demo.open('pages/order/shipping-statistics/index')
  await page.getByRole('button', { name: '本月' }).tap()
  await page.getByRole('button', { name: '近一年' }).tap()
  await page.getByPlaceholder('搜索商品名称/编码').fill(goods.sku.find((sku) => sku.item_sku_id === id)!.sku_sn)
  const row = page.getByRole('article')
  await expect(row).toHaveCount(1)
  await expect(row).toContainText(`订货数量 ${plain(sum(lines, (line) => line.unit_total))}`)
  await expect(row).toContainText(
    `退货数量 ${plain(
      sum(
        returned.filter((line) => line.item_sku_id === id),
        (line) => line.total,
      ),
    )}`,
  )
  const amount = await row.locator('.money').textContent()
  await expect(page.locator('dl')).toContainText(yuan(Number(amount!.slice(1)) as any))
  await row.tap()
  await expect(page.getByText('发货单号').first()).toBeVisible()
})

test('printing asks for the template if the shop has several', async ({ demo, page }) => {
  demo.shop.printTemplates = [
    { type: 'putoutsummary', print_template_id: 7, name: '横版', template: '{"panels":[]}' },
    { type: 'putoutsummary', print_template_id: 8, name: '竖版', template: '{"panels":[]}' },
  ]
  await demo.open('pages/order/order-putout-summary/index')
  await button(page, '打印').tap()
  await expect(button(page, '横版')).toHaveAttribute('aria-pressed', 'true')
  await button(page, '竖版').tap()
  await button(page, '确定').tap()
  await expect(page.getByText('打印预览')).toBeVisible()
})
