import { readFileSync } from 'node:fs'
import { yuan } from '../src/common/money'
import { button, expect, loseAnswer, test, toastOf, top, type Demo } from './fixture'

const sheet = (page: import('@playwright/test').Page) => page.frameLocator('iframe')

/** Returns an order with `count` lines, copied from other orders. */
function longOrder({ shop }: Demo, count: number) {
  const order = shop.orders.findLast(({ status, lines }) => status === 10 && lines.length > 1)!
  const lines = shop.orders.flatMap((row) => row.lines).filter((line) => line.type_unit !== 4)
  order.lines = Array.from({ length: count }, (_, at) => ({ ...lines[at % lines.length], order_item_id: 9_000_000 + at }))
  order.print_status = 1
  return order
}

test('a long order is printed on a network printer, with a subtotal on each page', async ({ demo, page }) => {
  const order = longOrder(demo, 80)
  order.name = '长沙市雨花区高桥大市场老张湘味土菜馆（火车站总店）二楼后厨采购部收货处'
  demo.shop.printTemplates = []
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)
  await button(page, '打印').tap()
  await button(page, '远程打印').tap()

  await expect(sheet(page).locator('.number')).toHaveText(['1/3', '2/3', '3/3'])
  const rows = sheet(page).locator('tbody tr')
  await expect(rows).toHaveCount(80)
  await expect(sheet(page).getByText('本页合计')).toHaveCount(3)
  await expect(sheet(page).locator('tfoot').last()).toContainText(`${yuan(order.total_payed)}`)
  // Printers can't print up to the edge of the paper, so the content starts below it.
  await expect(sheet(page).locator('table').nth(1)).toHaveCSS('top', '16px')
  // A long name moves the elements below it down.
  const [name, below] = await Promise.all(['客户名称', '收货人'].map((label) => sheet(page).getByText(`${label}：`).boundingBox()))
  expect(below!.y).toBeGreaterThanOrEqual(name!.y + name!.height)

  await button(page, '打印').tap()
  await button(page, '仓库打印盒子').tap()
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('设备未连接打印机')
  await button(page, '打印').tap()
  await button(page, '确定').tap()
  await button(page, '三联针式打印机').tap()
  // The printer is unplugged, then plugged in again.
  const [printer] = demo.shop.networkPrinters
  const { ports } = printer
  printer.ports = []
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('设备端口已断开')
  printer.ports = ports
  await loseAnswer(page, '/order/networkPrint')
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('没有收到打印结果，可能已经打印，请先查看打印机')
  const sent = page.waitForRequest('**/order/networkPrint')
  await button(page, '确定').tap()
  const { print_data, device_port } = (await sent).postDataJSON()
  expect(device_port).toBe('LPT1')
  expect(print_data.match(/class="page"/g)).toHaveLength(3)
  await expect(toastOf(page)).toHaveText('打印任务已发送')
  await button(page, '返回').tap()
  await expect(top(page).getByText('已打印')).toBeVisible()
})

test('several orders are shown by the chosen template, each with its own QR code, and saved as one picture', async ({ demo, page }) => {
  const text = (tid: string, top: number, more = {}) => ({ tid, options: { left: 20, top, width: 150, height: 11, ...more } })
  const panel = { width: 241, height: 140, paperHeader: 10, paperFooter: 380, paperNumberLeft: 640, paperNumberTop: 385 }
  const columns = [
    [
      { columnId: 'item_title', title: '商品', width: 3 },
      { columnId: 'total_weight', title: '重量小计', width: 1 },
    ],
  ]
  const template = {
    panels: [
      {
        ...panel,
        printElements: [
          text('order.order_sn', 20),
          text('order.wechat_share_code', 40, { width: 70, height: 70 }),
          text('order.item_info1', 120, { width: 400, columns }),
          text('order.unknown', 5),
          text('testModule.image', 5, { src: 'https://pictures.example/stamp.png' }),
        ],
      },
    ],
  }
  demo.shop.printTemplates = [
    { type: 'order', print_template_id: 7, name: '一联', template: '{"panels":[]}' },
    { type: 'order', print_template_id: 8, name: '三联', template: JSON.stringify(template) },
  ]
  await page.route('**/order/webImageShare**', async (route, request) => {
    const id = new URL(request.url()).searchParams.get('order_id')
    // The code of one order fails to load.
    await (Number(id) === orders[1].order_id ? route.abort() : route.fulfill({ json: { code: 0, data: `data:image/png;base64,${id}` } }))
  })
  // A picture from another host without CORS headers: it can be shown, but not drawn on a canvas.
  await page.route('https://pictures.example/**', (route) =>
    route.fulfill({ contentType: 'image/svg+xml', body: '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>' }),
  )
  await demo.open('pages/order/order/index')
  await button(page, '批量操作').tap()
  for (const at of [0, 1, 2]) await top(page).getByRole('checkbox', { name: '选择' }).nth(at).tap()
  const orders = demo.shop.orders.slice(-3).reverse()
  await button(page, '更多').tap()
  await button(page, '远程打印').tap()
  await button(page, '三联').tap()
  await button(page, '确定').tap()
  await expect(sheet(page).getByText('订单号：')).toHaveText(orders.map((order) => `订单号：${order.order_sn}`))
  const codes = sheet(page).locator('.image[src^=data]')
  await expect(codes).toHaveCount(2)
  expect(await codes.evaluateAll((images) => images.map((image) => image.getAttribute('src')))).toEqual(
    [0, 2].map((at) => `data:image/png;base64,${orders[at].order_id}`),
  )
  await expect(sheet(page).getByText('重量小计(kg)')).toHaveCount(3)

  const download = page.waitForEvent('download')
  await button(page, '下载').tap()
  const picture = readFileSync(await (await download).path())
  // Three sheets, one below the other.
  expect([picture.readUInt32BE(16), picture.readUInt32BE(20)]).toEqual([1190, 3 * 691])
  await expect(toastOf(page)).toHaveText('图片保存成功')

  // Shipping bills have no code of their own, only that of the shop.
  const bill = { panels: [{ ...panel, printElements: [text('deliver_bill.qr_code', 20, { height: 70 })] }] }
  demo.shop.printTemplates = [{ type: 'dispatch_bill', print_template_id: 9, name: '发货单', template: JSON.stringify(bill) }]
  const ids = demo.shop.shipBills.slice(0, 2).map((row) => row.ship_bill_id)
  await demo.open(`pages/print/remote-print/index?print_template_id=9&moduleName=dispatchBillModule&print_data_id=${ids.join()}`)
  await expect(sheet(page).locator('.image')).toHaveCount(2)
})

test('each panel of a template is printed on its own paper size, with undistorted photos', async ({ demo, page }) => {
  const order = longOrder(demo, 12)
  const panel = (width: number, height: number, end: number, tid: string) => ({
    width,
    height,
    paperHeader: 10,
    paperFooter: end,
    paperNumberLeft: 400,
    paperNumberTop: end,
    printElements: [
      { tid, options: { left: 20, top: 20, width: 300, height: 40, columns: [[{ columnId: 'item_cover', title: '图片', width: 1 }]] } },
    ],
  })
  const panels = [panel(241, 140, 380, 'order.item_info1'), panel(210, 297, 800, 'order.order_sn')]
  demo.shop.printTemplates = [{ type: 'order', print_template_id: 7, name: '两联', template: JSON.stringify({ panels }) }]
  await demo.open(`pages/print/remote-print/index?print_template_id=7&print_data_id=${order.order_id}`)
  await button(page, '打印').tap()
  await button(page, '确定').tap()
  const sent = page.waitForRequest('**/order/networkPrint')
  await button(page, '确定').tap()
  const { print_data } = (await sent).postDataJSON()

  const paper = await page.context().newPage()
  const photo = await page.evaluate(() => Object.assign(document.createElement('canvas'), { width: 800, height: 1000 }).toDataURL())
  await paper.route('**/pictures/goods/**', (route) =>
    route.fulfill({ contentType: 'image/png', body: Buffer.from(photo.split(',')[1], 'base64') }),
  )
  await paper.setContent(print_data)
  const picture = paper.locator('td img').first()
  await expect(picture).toHaveCSS('object-fit', 'contain')
  await expect(picture).toHaveCSS('height', '48px')
  const sheets = (await paper.pdf({ preferCSSPageSize: true })).toString('latin1').matchAll(/MediaBox \[0 0 ([\d.]+) ([\d.]+)\]/g)
  // In millimetres.
  expect([...sheets].map((size) => size.slice(1).map((points) => Math.round((Number(points) / 72) * 25.4)))).toEqual([
    [241, 140],
    [241, 140],
    [210, 297],
  ])
})

test('an order can be printed on a cloud printer from its page, and on several from the list', async ({ demo, page }) => {
  const [first, second] = demo.shop.orders.slice(-2).reverse()
  for (const order of [first, second]) order.print_status = 1
  await demo.open(`pages/order/order-detail/index?id=${first.order_id}`)
  await button(page, '打印').tap()
  await button(page, '云打印').tap()
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('请选择打印设备')
  await button(page, '前台云打印机').tap()
  await loseAnswer(page, '/order/cloudPrint**')
  await button(page, '确定').tap()
  await expect(toastOf(page)).toHaveText('没有收到打印结果，可能已经打印，请先查看打印机')
  await expect(top(page).getByText('已打印')).toBeVisible()

  await page.goto('about:blank')
  await demo.open('pages/order/order/index')
  await button(page, '批量操作').tap()
  await top(page).getByRole('checkbox', { name: '选择' }).nth(1).tap()
  await button(page, '更多').tap()
  await button(page, '云打印').tap()
  await button(page, '前台云打印机').tap()
  await button(page, '仓库云打印机').tap()
  await button(page, '确定').tap()
  await expect(page.getByText('成功1笔')).toBeVisible()
  expect(second.print_status).toBe(2)
})

test('going back while the printers load doesn’t open the printer selection on the previous page', async ({ demo, page }) => {
  await demo.open('pages/order/order/index')
  await top(page).getByText(demo.shop.orders.at(-1)!.order_sn).first().tap()
  await button(page, '打印').tap()
  let reply!: () => void
  const hasLeft = new Promise<void>((resolve) => (reply = resolve))
  await page.route('**/shop/cloudPrinterTemplate**', async (route) => {
    await hasLeft
    await route.continue()
  })
  const answer = page.waitForResponse('**/shop/cloudPrinterTemplate**')
  await button(page, '云打印').tap()
  await page.goBack()
  await expect(button(page, '批量操作')).toBeVisible()
  reply()
  await (await answer).finished()
  await page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 200)))
  await expect(page.getByText('选择打印设备')).toBeHidden()
})

test('the print preview shows documents of different kinds with their numbers and lines', async ({ demo, page }) => {
  const { shop } = demo
  const out = (kind: number) => shop.stockDocs.findLast((row) => row.way === 'out' && row.status === 1 && row.intype === kind)!.stock_sn
  const came = shop.stockDocs
    .filter((row) => row.way === 'in')
    .slice(-2)
    .map((row) => row.stock_sn)
  const bills = [shop.shipBills[0], shop.shipBills.at(-1)!]
  const [shipment, returned] = [shop.shipments.at(-1)!, shop.returns[0]]
  const kinds: [moduleName: string, id: unknown, shown: string[], otherData?: object][] = [
    ['returnOrderModule', returned.return_order_id, [returned.return_order_sn]],
    [
      'dispatchBillModule',
      bills.map((row) => row.ship_bill_id),
      bills.map(({ order_id }) => shop.orders.find((row) => row.order_id === order_id)!.order_sn),
    ],
    ['putinModule', came, came],
    ['allocationModule', shop.transfers[0].transfer_sn, [shop.transfers[0].transfer_sn]],
    ['saleputoutModule', out(0), [out(0)]],
    ['otherputoutModule', out(5), [out(5)]],
    ['replenishModule', shop.replenishments[0].replen_sn, [shop.replenishments[0].replen_sn]],
    [
      'deliverModule',
      shipment.order_id,
      [shop.orders.find((row) => row.order_id === shipment.order_id)!.order_sn],
      { order_ship_id: shipment.order_ship_id },
    ],
  ]
  for (const [moduleName, id, shown, otherData = {}] of kinds) {
    await page.goto('about:blank')
    await demo.open(
      `pages/print/remote-print/index?${new URLSearchParams({ print_data_id: String(id), moduleName, otherData: JSON.stringify(otherData) })}`,
    )
    for (const number of shown) await expect(sheet(page).getByText(`：${number}`), moduleName).toBeVisible()
    await expect(sheet(page).locator('tbody tr').first(), moduleName).toContainText(/\d/)
  }
})

test('a document that has changed since the preview is shown again before it is downloaded', async ({ demo, page }) => {
  const order = longOrder(demo, 2)
  demo.shop.printTemplates = []
  await demo.open(`pages/order/order-detail/index?id=${order.order_id}`)
  await button(page, '打印').tap()
  await button(page, '远程打印').tap()
  await expect(sheet(page).locator('tbody tr')).toHaveCount(2)
  order.lines[0].remark = '切片'
  const saved: string[] = []
  page.on('download', (file) => saved.push(file.suggestedFilename()))
  await button(page, '下载').tap()
  await expect(toastOf(page)).toHaveText('内容已更新，请核对后再操作')
  await expect(sheet(page).getByText('切片')).toBeVisible()
  expect(saved).toEqual([])
  order.print_status = 2
  await button(page, '下载').tap()
  await expect.poll(() => saved.length).toBe(1)
})
