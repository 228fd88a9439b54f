import type { Page } from '@playwright/test'
import { quantity, yuan } from '../src/common/money'
import { agree, button, connect, expect, test, toastOf, top } from './fixture'

const RECEIPTS = 'MPT-80'
const LABELS = 'TQ200B-60'

/** Connects a printer when the app asks for one at the first print. */
async function connectFirst(page: Page, printer: string): Promise<void> {
  await expect(page.getByRole('alertdialog')).toContainText('未连接设备,是否进行蓝牙搜索连接设备?')
  await button(page, '是').tap()
  await connect(page, printer)
  await page.goBack()
}

test('an order is printed as in the preview, and marked as printed only once the receipt is complete', async ({ demo, page }) => {
  const order = demo.shop.orders.find(({ lines }) => lines.length < 8 && lines.some(({ type_unit }) => type_unit === 4))!
  const line = order.lines.find(({ type_unit }) => type_unit === 4)!
  const goods = demo.shop.goods.find(({ item_id }) => item_id === line.item_id)!
  order.receiver_remark = '从后门进\nPRINT'
  order.print_status = 1
  await page.route('**/shop/wechatAppQrCode**', (route) => route.abort())
  await page.route('**/shop/cloudPrintTemplateList**', (route) => route.abort(), { times: 1 })
  await demo.open(`pages/order/order-print/index?order_id=${order.order_id}`)
  await button(page, '点击重试').tap()
  await page.getByText('打印模板:').tap()
  await button(page, '58mm小票').tap()
  const quantity = `${line.unit_total as unknown as number}${line.unit_name}(${line.total as unknown as number}${goods.assist_unit_name})`
  await expect(top(page).getByText(quantity).first()).toBeVisible()

  // The user can leave the page while a receipt is printing. If printing was interrupted, the order isn't marked as printed.
  await button(page, '打印').tap()
  await connectFirst(page, RECEIPTS)
  await button(page, '打印').tap()
  await expect(button(page, '打印中...')).toBeDisabled()
  demo.switch(RECEIPTS, false)
  await agree(page)
  await expect(button(page, '打印')).toBeEnabled()
  demo.switch(RECEIPTS, true)
  demo.world.printouts = []

  await button(page, '打印').tap()
  await button(page, '是').tap()
  await button(page, '连接').tap()
  await expect(button(page, '断开')).toBeVisible()
  await page.goBack()
  expect(order.print_status).toBe(1)
  await button(page, '打印').tap()
  await expect(button(page, '打印中...')).toBeDisabled()
  await page.goBack()
  await expect(button(page, '工作台')).toBeVisible()
  await expect.poll(() => order.print_status, { timeout: 40_000 }).toBe(2)
  const printed = demo.printed(RECEIPTS)
  expect(printed).toContain('谢谢惠顾！')
  expect(printed).toContain(`订单编号:${order.order_sn}`)
  expect(printed.some((text) => text.includes(quantity) && text.endsWith(yuan(line.total_fee)))).toBe(true)
  expect(printed.join('|')).toContain('备注:从后门进|PRINT|')
})

test('receipts and labels show the latest changes before printing, and keep the ticked lines', async ({ demo, page }) => {
  const order = demo.shop.orders.find(({ lines }) => lines.length > 1 && lines.length < 8)!
  await demo.open(`pages/order/order-print/index?order_id=${order.order_id}`)
  await button(page, '打印').tap()
  await connectFirst(page, RECEIPTS)
  order.receiver_remark = '改送后门'
  await button(page, '打印').tap()
  await expect(toastOf(page)).toHaveText('内容已更新，请核对后再操作')
  await expect(top(page).getByText('改送后门')).toBeVisible()
  expect(demo.printed(RECEIPTS)).toEqual([])
  // What is shown can be printed without a network, too.
  await page.route('**/order/printInfo*', (route) => route.abort(), { times: 1 })
  await button(page, '打印').tap()
  await expect(button(page, '打印中...')).toBeDisabled()

  await demo.open(`pages/commonPage/barcode-print/index?type=1&id=${order.order_id}`)
  await top(page).getByRole('checkbox').first().tap()
  order.lines[0].total = quantity(Number(order.lines[0].total) + 1)
  await button(page, '打印').tap()
  await expect(toastOf(page)).toHaveText('内容已更新，请核对后再操作')
  await expect(top(page).getByRole('checkbox').first()).toBeChecked()
})

test('after a lost connection, label printing continues with the first missing label', async ({ demo, page }) => {
  const order = demo.shop.orders.find(({ lines }) => lines.length > 3 && Number(lines[0].total) > 2 && Number(lines[1].total) > 1)!
  const [first, second] = order.lines
  await demo.open(`pages/commonPage/barcode-print/index?id=${order.order_id}&type=1&customizeNumber=1`)
  for (const index of [1, 0]) await page.getByRole('checkbox').nth(index).tap()
  await button(page, '打印').tap()
  await connectFirst(page, LABELS)
  await button(page, '打印').tap()
  const run = page.getByRole('dialog').filter({ hasText: '打印标签' })
  await expect(run).toContainText(/[1-9]\d*\/\d/)
  demo.switch(LABELS, false)
  await expect(page.getByRole('alertdialog')).toContainText('打印设备已断开连接')
  await agree(page)
  await expect(run).toContainText(/从.+（第\d+张）起未打印/)
  await expect(run).toContainText(first.item_title)

  demo.switch(LABELS, true)
  await button(page, '继续打印').tap()
  await button(page, '是').tap()
  await button(page, '连接').tap()
  await expect(button(page, '断开')).toBeVisible()
  await page.goBack()
  await button(page, '继续打印').tap()
  await expect(toastOf(page)).toHaveText('已全部打印', { timeout: 40_000 })
  expect(demo.printed(LABELS).filter((text) => text === `商品名称:${second.item_title}`)).toHaveLength(Math.ceil(Number(second.total)))
})

test('if a template can’t be read, label printing stops and its popup can be closed', async ({ demo, page }) => {
  const panels = [{ width: 60, height: 40, printElements: [{ tid: 'itemModule.title' }] }]
  for (const template of demo.shop.printTemplates) template.template = JSON.stringify({ panels })
  await demo.open('pages/goods/goods-label-print/index')
  await page.getByRole('article').first().getByRole('checkbox').tap()
  await button(page, '打印').tap()
  await button(page, '确定').tap()
  await connectFirst(page, LABELS)
  await button(page, '打印').tap()
  await button(page, '确定').tap()
  await expect(page.getByText('起未打印')).toBeVisible()
  await button(page, '关闭').last().tap()
  await expect(page.getByText('起未打印')).toBeHidden()
})

test('goods labels have the barcode of the chosen unit, also after searching for other goods', async ({ demo, page }) => {
  const goods = demo.shop.goods.find(
    ({ unit1_barcode, assist1_unit_name, sku_attr }) => unit1_barcode && assist1_unit_name && !sku_attr.length,
  )!
  await demo.open('pages/goods/goods-label-print/index')
  await page.getByPlaceholder('搜索商品名/商品编码').fill(goods.item_sn)
  const row = page.getByRole('article').filter({ hasText: goods.title })
  await expect(page.getByRole('article')).toHaveCount(1)
  await row.getByRole('button', { name: goods.unit_name, exact: true }).tap()
  await page
    .getByRole('button', { name: new RegExp(`^${goods.assist1_unit_name}`) })
    .last()
    .tap()
  await row.getByRole('button', { name: '增加' }).tap()
  await expect(row.getByRole('checkbox')).toBeChecked()
  const other = demo.shop.goods.findLast((one) => one.status === 1)!
  await page.getByPlaceholder('搜索商品名/商品编码').fill(other.item_sn)
  await page.getByRole('article').filter({ hasText: other.title }).first().getByRole('checkbox').tap()
  await button(page, '打印').tap()
  await expect(page.getByText('已选2项')).toBeVisible()
  await button(page, '确定').tap()
  await connectFirst(page, LABELS)
  await button(page, '打印').tap()
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('已全部打印')
  expect(demo.printed(LABELS).filter((text) => text === `|${goods.unit1_barcode}|`)).toHaveLength(2)
  // What has been printed isn't printed again with the next goods.
  await button(page, '打印').tap()
  await expect(toastOf(page)).toHaveText('请选择要打印的数据！')
})
