import { money, quantity, subtract } from '@/common/money'
import { audit } from '../demo/audit'
import type { StoredOrder } from '../demo/order/tables'
import type { Call } from '../demo/handlers'
import { linesOf } from '../demo/shipping/bills'
import { putOut, remainingRows, ship } from '../demo/shipping/shipments'
import { findSortingTask, sortLine } from '../demo/sorting/lines'
import { withFreshOrders } from '../demo/sorting/seed'
import { localTime } from '../demo/world'
import { agree, button, expect, holdAnswers, loseAnswer, swipe, test, toastOf, top, type Demo } from './fixture'

/** A reviewed order whose goods all lie in stock. */
function waitingOrder({ shop }: Demo, isSplit: boolean): StoredOrder {
  // The shop's setting only applies to new orders. The opposite value shows that this order ignores it.
  shop.info.order_split_status = isSplit ? -1 : 1
  const order = shop.orders.findLast((row) => row.status === 30 && row.stock_status === 1 && row.lines.length > 2)!
  order.mark_status = isSplit ? 1 : -1
  for (const line of order.lines) line.mark_status = 1
  return order
}
const stockOf = ({ shop }: Demo, { warehouse_id, item_sku_id }: StoredOrder['lines'][number]) =>
  Number(shop.stock.find((row) => row.warehouse_id === warehouse_id && row.item_sku_id === item_sku_id)!.stock)

test('an order leaves the warehouse in parts, a part can be voided, and a signature confirms receipt', async ({ page, demo }) => {
  const order = waitingOrder(demo, false)
  demo.shop.info.exceed_inventory_stockout = -1
  const [first] = order.lines
  const [before, total] = [stockOf(demo, first), Number(first.total)]
  // Some servers say only how much was ordered and how much has left.
  await page.route('**/order/noStockList*', async (route) => {
    const response = await route.fetch()
    const { data, ...reply } = await response.json()
    await route.fulfill({ response, json: { ...reply, data: data.map((line: object) => ({ ...line, max_total: 0 })) } })
  })
  await demo.open(`pages/order/order-delivery/index?id=${order.order_id}`)

  // One piece of the first line, and nothing of the others.
  const rows = top(page).locator('.card:has([aria-label="数量"])')
  await expect(rows.first()).toContainText(first.item_title)
  for (let index = 0; index < (await rows.count()); index++) {
    await rows
      .nth(index)
      .getByLabel('数量')
      .last()
      .fill(index ? '0' : '1')
    await rows.nth(index).getByLabel('数量').last().blur()
  }
  // The reply gets lost. Sending the request again would take out the rest.
  await loseAnswer(page, '/order/stock')
  await button(page, '出库').dblclick()
  await expect(toastOf(page)).toContainText('操作成功')
  await expect(top(page).locator('article')).toHaveCount(1)
  expect([order.stock_status, demo.shop.shipments.filter((row) => row.order_id === order.order_id).length]).toEqual([2, 1])
  expect(stockOf(demo, first)).toBe(before - Number(first.out_total))

  // The goods return to their warehouse.
  await button(page, '作废').tap()
  await agree(page)
  await expect(top(page).getByText('已作废')).toBeVisible()
  expect([order.stock_status, stockOf(demo, first), total]).toEqual([1, before, Number(first.total)])

  // Takes out the rest, warehouse by warehouse. Each time the reply gets lost. If a warehouse has nothing
  // left, the page has switched to the next one before it finds out that the request succeeded.
  while (order.stock_status !== 3) {
    const gone = await top(page).locator('article').count()
    await top(page).getByRole('tab', { name: '待出库清单' }).tap()
    await loseAnswer(page, '/order/stock')
    await button(page, '出库').tap()
    await expect(top(page).locator('article')).toHaveCount(gone + 1)
  }
  while (await button(page, '发货').count()) {
    const left = await button(page, '发货').count()
    await button(page, '发货').first().tap()
    await top(page).getByText('自配').tap()
    await button(page, '保存').tap()
    await expect(top(page).getByText('发货清单')).toBeVisible()
    await expect(button(page, '发货')).toHaveCount(left - 1)
  }
  expect(order.status).toBe(40)

  await button(page, '收货').first().tap()
  const board = page.getByRole('dialog', { name: '签名' })
  await board.locator('canvas').click({ position: { x: 150, y: 300 } })
  await page.route('**/upload/image', (route) => route.abort(), { times: 1 })
  await board.getByRole('button', { name: '确定' }).tap()
  await expect(toastOf(page)).toContainText('网络连接失败')
  // The receiver doesn't have to sign again.
  await button(page, '收货').first().tap()
  await expect(toastOf(page)).toContainText('收货成功')
  const { image } = demo.shop.shipments.find((row) => row.order_id === order.order_id && row.is_complete === 1)!
  expect(image).toMatch(/\.png$/)
  expect(audit(demo.shop)).toEqual([])
})

test('the shipping page loads by itself when the network is back, even if that triggers two reloads', async ({ page, demo }) => {
  const order = waitingOrder(demo, false)
  demo.shop.orderSettings.process.out_stock = 0
  await page.route('**/order/show?*', (route) => route.abort(), { times: 1 })
  await demo.open(`pages/order/order-delivery/index?id=${order.order_id}`)
  await expect(top(page).getByText('点击重试')).toBeVisible()
  const release = await holdAnswers(page, '/order/show')
  for (let times = 0; times < 2; times++) {
    const asked = page.waitForRequest('**/order/show?*')
    await page.evaluate(() => dispatchEvent(new Event('online')))
    await asked
  }
  release()
  await expect(button(page, '发货')).toBeEnabled()
  await expect(top(page).getByText('库存：').first()).toBeVisible()
})

test('goods can’t leave a warehouse until its lines have loaded', async ({ page, demo }) => {
  const order = waitingOrder(demo, false)
  const [own, slow, quick] = [
    order.lines[0].warehouse_id,
    ...demo.shop.warehouses.map((row) => row.warehouse_id).filter((id) => id !== order.lines[0].warehouse_id),
  ]
  for (const [index, line] of order.lines.entries()) line.warehouse_id = index ? quick : own
  let release = () => {}
  const held = new Promise<void>((resolve) => (release = resolve))
  await page.route(`**/order/noStockList?*warehouse_id=${slow}*`, async (route) => {
    await held
    await route.continue()
  })
  const arrive = await holdAnswers(page, '/order/shipList')
  await demo.open(`pages/order/order-delivery/index?id=${order.order_id}`)
  const box = top(page).getByPlaceholder('请输入仓库名称')
  const nameOf = (id: number) => demo.shop.warehouses.find((row) => row.warehouse_id === id)!.name
  const choose = async (id: number) => {
    await box.fill(nameOf(id))
    await top(page).locator('li').getByText(nameOf(id), { exact: true }).tap()
  }
  // A warehouse that the user has chosen stays, even if the page proposes another one later.
  await choose(slow)
  await Promise.all([page.waitForResponse('**/order/shipList*'), arrive()])
  await expect(box).toHaveValue(nameOf(slow))
  await choose(own)
  await expect(button(page, '出库')).toBeEnabled()
  await choose(slow)
  await expect(button(page, '出库')).toBeDisabled()
  await expect(box).toHaveValue(nameOf(slow))
  await choose(quick)
  await expect(top(page).getByText(order.lines[1].item_title)).toBeVisible()
  await Promise.all([page.waitForResponse(new RegExp(`warehouse_id=${slow}`)), release()])
  await expect(box).toHaveValue(nameOf(quick))
  await expect(top(page).getByText(order.lines[1].item_title)).toBeVisible()

  // The line's own warehouse has enough goods, so no other warehouse offers them.
  order.lines.length = 1
  await choose(slow)
  await expect(top(page).getByText(`${nameOf(slow)}没有待出库的商品，${nameOf(own)}还有`)).toBeVisible()
})

test('shipping an order that a colleague has just sent back is refused, and its goods disappear', async ({ page, demo }) => {
  const order = waitingOrder(demo, false)
  await demo.open(`pages/order/order-delivery/index?id=${order.order_id}`)
  await expect(button(page, '出库')).toBeEnabled()
  order.status = 20
  await button(page, '出库').tap()
  await expect(top(page).getByText('没有待出库的商品')).toBeVisible()
})

test('goods weighed again while the shipping page is open must be checked before they leave', async ({ page, demo }) => {
  const { world, shop } = demo
  withFreshOrders(world)
  const order = shop.orders.findLast((row) => row.lines.some((line) => line.item_title.includes('带露小白菜')))!
  const { order_item_id, unit_total } = order.lines.find((line) => line.item_title.includes('带露小白菜'))!
  const { ship_bill_id } = shop.shipBills.find((row) => row.order_id === order.order_id)!
  await demo.open(`pages/invoiceShip/invoice-delivery/index?id=${ship_bill_id}`)
  await expect(button(page, '出库')).toBeEnabled()
  const sorter = { world, shop, staff: shop.staff[1], now: localTime() } as Call
  const weight = subtract(unit_total, quantity(1.1))
  sortLine(sorter, findSortingTask(sorter, order_item_id), weight, weight)
  await button(page, '出库').tap()
  await expect(toastOf(page)).toHaveText('商品数量已变更，请核对后再出库')
  expect(shop.shipments.filter((row) => row.order_id === order.order_id)).toEqual([])
  await button(page, '出库').tap()
  await expect(top(page).locator('article')).toHaveCount(1)
  expect([order.stock_status, order.lines.find((line) => line.order_item_id === order_item_id)]).toMatchObject([3, { out_total: weight }])
  expect(audit(shop)).toEqual([])
})

test('a line marked as short stays in the warehouse, and the rest is shipped from the list', async ({ page, demo }) => {
  const { shop } = demo
  const order = waitingOrder(demo, true)
  const bills = shop.shipBills.filter((row) => row.order_id === order.order_id)
  const [bill, lines] = bills.map((row) => [row, linesOf(order, row)] as const).find(([, lines]) => lines.length > 1)!
  await demo.open(`pages/invoiceShip/invoice-delivery/index?id=${bill.ship_bill_id}`)
  const rows = top(page).locator('.van-swipe-cell')
  const shown = await rows.first().locator('p').first().textContent()
  const short = lines.find((line) => shown!.includes(line.item_title))!
  await swipe(page, rows.first())
  await rows.first().getByRole('button', { name: '标记缺货' }).tap()
  await agree(page)
  await expect(rows.first().getByText('取消标记', { exact: true })).toBeAttached()
  await expect(rows.first().getByLabel('数量').last()).toHaveValue('0')
  expect(short.mark_status).toBe(2)

  while (lines.some((line) => line !== short && !line.is_out)) {
    const gone = await top(page).locator('article').count()
    await top(page).getByRole('tab', { name: '待出库清单' }).tap()
    await button(page, '出库').tap()
    await expect(top(page).locator('article')).toHaveCount(gone + 1)
  }
  expect([short.is_out, order.stock_status]).toEqual([false, 2])

  // A shop without shippers doesn't ask for one.
  shop.shippers = []
  await demo.open(`pages/invoiceShip/invoice/index?order_sn=${bill.ship_bill_sn}`)
  await button(page, '批量操作').tap()
  await top(page).getByRole('checkbox').first().tap()
  await button(page, '发货').tap()
  await page.getByText('自配').tap()
  await button(page, '发货').last().tap()
  await expect(page.getByText('成功1笔，失败0笔')).toBeVisible()
  expect([order.ship_status, short.is_shipped, order.status]).toEqual([2, false, 30])
  expect(audit(shop)).toEqual([])
})

test('the second part of weighed goods leaves with the remaining weight', async ({ page, demo }) => {
  const { world, shop } = demo
  withFreshOrders(world)
  const isCrates = (line: { item_title: string; total: unknown }) => line.item_title.includes('水洗胡萝卜') && Number(line.total) === 3
  const order = shop.orders.findLast((row) => row.status === 30 && row.lines.some(isCrates))!
  const { order_item_id, total } = order.lines.find(isCrates)!
  const sorter = { world, shop, staff: shop.staff[1], now: localTime() } as Call
  sortLine(sorter, findSortingTask(sorter, order_item_id), quantity(61.35), total)
  const { ship_bill_id } = shop.shipBills.find((row) => row.order_id === order.order_id)!
  await demo.open(`pages/invoiceShip/invoice-delivery/index?id=${ship_bill_id}`)
  const line = top(page).locator('.card').filter({ hasText: '水洗胡萝卜' })
  const [weight, crates] = [line.locator('input').first(), line.locator('input').last()]
  await expect(weight).toHaveValue('61.35')
  await crates.fill('1')
  await weight.fill('20.8')
  await button(page, '出库').tap()
  await expect(top(page).locator('article')).toHaveCount(1)
  await page.getByRole('tab', { name: '待出库清单' }).tap()
  await expect(weight).toHaveValue('40.55')
  await crates.fill('1')
  await crates.fill('2')
  await expect(weight).toHaveValue('40.55')
  await button(page, '出库').tap()
  await expect.poll(() => order.lines.find((row) => row.order_item_id === order_item_id)).toMatchObject({ out_total: 61.35 })
  expect(audit(shop)).toEqual([])
})

test('shipping the rest of an order shows that another shipment collects money on delivery, until it is handed over', async ({
  page,
  demo,
}) => {
  const { world, shop } = demo
  const order = waitingOrder(demo, false)
  const call = { world, shop, staff: shop.staff[0], now: localTime() } as Call
  const [first] = putOut(call, order, remainingRows(shop, order, [order.lines[0]]))
  ship(call, order, [first], { ship_type: 3, cod_money: '1' })
  const note = async () => {
    await demo.open(`pages/order/order-delivery-add/index?order_id=${order.order_id}`)
    return top(page).getByText('注：关联单据欠款金额为')
  }
  await expect(await note()).toContainText('已有出库单在代收货款')
  first.returned.push({ return_money: money(1), surplus_money: money(0), check_time: call.now })
  const asked = page.waitForResponse('**/collection/orderReturnCollection*')
  const shown = await note()
  await asked
  await expect(shown).not.toContainText('代收货款')
})

test('a shipping bill shows the prices of the order, or only the remarks if the shop hides prices', async ({ page, demo }) => {
  const order = waitingOrder(demo, true)
  const bill = demo.shop.shipBills.find((row) => row.order_id === order.order_id)!
  const [line, ...others] = order.lines
  Object.assign(line, { total: quantity(3), price: money(33.33), total_fee: money(100), remark: '切成小块' })
  for (const other of others) Object.assign(other, { price: money(0), total_fee: money(0) })
  await demo.open(`pages/invoiceShip/invoice-detail/index?ship_bill_id=${bill.ship_bill_id}`)
  await expect(top(page).getByText('小计: ￥100.00')).toBeVisible()
  await expect(top(page).getByText('合计金额：￥100.00')).toBeVisible()

  demo.shop.info.ship_show_price = -1
  await page.reload()
  await expect(top(page).getByText('备注: 切成小块')).toBeVisible()
  await expect(top(page).getByText('￥')).toHaveCount(0)
})

test('a shop without a stock-out step ships everything at once, and the waybill number can be corrected', async ({ page, demo }) => {
  const order = waitingOrder(demo, false)
  Object.assign(demo.shop.orderSettings.process, { out_stock: 0, ship: 0 })
  // All batches have expired. This shop has no step to choose other ones, so the goods go out nevertheless.
  for (const batch of demo.shop.batches) batch.maturity_time = '2026-01-01'
  await demo.open(`pages/order/order-delivery/index?id=${order.order_id}`)
  await expect(top(page).getByText(order.lines.at(-1)!.item_title)).toBeVisible()
  await button(page, '发货').tap()
  await expect(top(page).getByText('仓配一组')).toBeVisible()
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('请选择物流公司，自己送货请选“自配”')
  // Carriers that can't be traced have no code.
  for (const carrier of demo.shop.carriers.slice(-2)) carrier.company_sn = ''
  await top(page).getByText('请选择物流公司').tap()
  await page.getByRole('button', { name: '湘运专线' }).tap()
  await button(page, '物流公司: 湘运专线').tap()
  await page.getByRole('button', { name: '德邦物流' }).tap()
  await page.getByPlaceholder('请填写物流单号').fill('DB1')
  await button(page, '返回').tap()
  await expect(page.getByRole('alertdialog')).toContainText('还没有发货')
  await button(page, '取消').tap()
  // The reply gets lost. The app sees from the shipments that the goods have left.
  await loseAnswer(page, '/order/ship')
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('发货成功')
  expect(order.status).toBe(40)

  await top(page)
    .getByRole('button', { name: /发货信息/ })
    .first()
    .tap()
  await button(page, '修改发货信息').tap()
  await expect(page.getByPlaceholder('请填写物流单号')).toHaveValue('DB1')
  await page.getByPlaceholder('请填写物流单号').fill('DB2')
  // When saving fails, the form already has a colleague's new remark. Editing the remark starts with that one.
  for (const { logistics } of demo.shop.shipments) for (const parcel of logistics) parcel.deliver_remark = '放门卫处'
  await page.route('**/editOrderShipLogistics', (route) => route.fulfill({ json: { code: 1, msg: '系统繁忙' } }), { times: 1 })
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('系统繁忙')
  await button(page, '发货备注: 放门卫处').tap()
  await expect(page.getByPlaceholder('请输入发货备注')).toHaveValue('放门卫处')
  await button(page, '确定').tap()
  await button(page, '保存').tap()
  await expect(toastOf(page)).toHaveText('修改成功')
  expect(demo.shop.shipments.flatMap((row) => row.logistics).filter((row) => row.express_sn === 'DB2')).toMatchObject([
    { company_sn: 'DBL' },
  ])
  expect(audit(demo.shop)).toEqual([])
})

test('a pick-up order is found by phone number, and can’t be handed over twice', async ({ page, demo }) => {
  const { shop } = demo
  const isReady = (order: StoredOrder) =>
    shop.shipments.some((row) => row.order_id === order.order_id && row.is_ship === 1 && row.is_complete === -1)
  const order = shop.orders.findLast((row) => row.ship_mode === 2 && row.status === 40 && isReady(row))!
  await demo.open('pages/order/write-off/index')
  await page.getByPlaceholder('请输入提货码 /提货人手机尾号').fill(order.consignee_mobile.slice(-4))
  await top(page).getByRole('article').filter({ hasText: order.order_sn }).getByRole('button', { name: '核销' }).tap()
  await expect(top(page).getByText('明细').first()).toBeVisible()
  const parcels = shop.shipments.filter((row) => row.order_id === order.order_id && row.is_complete === -1)
  parcels.forEach((row) => (row.is_complete = 1))
  await button(page, '全部核销').tap()
  await expect(toastOf(page)).toHaveText('已被他人核销，请核对')
  await expect(top(page).getByText('已核销')).toHaveCount(parcels.length)
  parcels.forEach((row) => (row.is_complete = -1))
  await button(page, '全部核销').tap()
  await expect(toastOf(page)).toHaveText('核销成功')
  await expect(top(page).getByRole('article').filter({ hasText: order.order_sn })).toHaveCount(0)
  expect(order.status).toBe(50)
})
