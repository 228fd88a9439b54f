import { readdirSync } from 'node:fs'
import type { Request } from '@playwright/test'
import { expect, test, top, type Demo } from './fixture'

const built = readdirSync('src/pages', { recursive: true, encoding: 'utf8' })
  .filter((file) => file.endsWith('.vue'))
  .map((file) => `pages/${file.replace(/\.vue$/, '')}`)
  .sort()

const AT_ONCE = 12

for (let first = 0; first < built.length; first += AT_ONCE) {
  const routes = built.slice(first, first + AT_ONCE)
  test(`every page opens from its URL, also without a query, from ${routes[0]} on`, async ({ context, demo, page }) => {
    await demo.open()
    await expect(page.getByRole('heading', { name: '工作台' })).toBeVisible()
    for (const route of routes) {
      await test.step(route, async () => {
        // Each page gets its own tab: a page that lacks its query may still be redirecting when the next one opens.
        const tab = await context.newPage()
        const open = new Set<Request>()
        tab.on('request', (request) => open.add(request))
        for (const end of ['requestfinished', 'requestfailed'] as const) tab.on(end as 'requestfinished', (request) => open.delete(request))
        await tab.goto(`${demo.url}/#/${route}`)
        await expect(top(tab)).not.toBeEmpty()
        await expect.poll(() => open.size).toBe(0)
        await tab.close()
      })
    }
  })
}

for (let first = 0; first < built.length; first += AT_ONCE) {
  const routes = built.slice(first, first + AT_ONCE)
  test(`every page shows its record if the server sends only required fields, from ${routes[0]} on`, async ({ context, demo, page }) => {
    demo.frugal = true
    await demo.open()
    await expect(page.getByRole('heading', { name: '工作台' })).toBeVisible()
    const queryOf = queriesOf(demo)
    for (const route of routes) {
      const tab = await context.newPage()
      const errors: string[] = []
      tab.on('pageerror', (error) => errors.push(String(error.stack)))
      tab.on('console', (message) => message.type() === 'error' && !message.text().startsWith('Failed') && errors.push(message.text()))
      await tab.goto(`${demo.url}/#/${route}?${new URLSearchParams(queryOf(route) as {})}`)
      await expect(top(tab)).not.toBeEmpty()
      // Some pages send further requests once their record has loaded.
      await tab.waitForLoadState('networkidle')
      const text = await top(tab).innerText()
      expect.soft(errors, route).toEqual([])
      // This page gets its goods from the page that opens it, so they are missing here.
      if (route !== 'pages/goods/goods-price-manage/set-price/index') expect.soft(text, route).not.toMatch(/undefined|null|NaN|点击重试/)
      await tab.close()
    }
  })
}

/** Returns a query with existing records for each page. What `id` stands for depends on the page's folder. */
function queriesOf({ shop }: Demo) {
  const parcel = shop.shipments.findLast((row) => row.logistics[0]?.express_sn)!
  const order = shop.orders.find((row) => row.order_id === parcel.order_id)!
  const bill = shop.shipBills.find((row) => row.order_id === order.order_id)!
  const [customer] = shop.customers
  const [receipt, payment] = ['SK', 'FK'].map((letters) => shop.bills.find((row) => row.bill_sn.startsWith(letters))!.bill_id)
  const kinds = 'returns purchaseReturns purchases transfers replenishments counts suppliers retailOrders storeAdmins campaigns feedback'
  const later = 'customerAddresses visitTasks followUps deliveryTasks goods batches stock'
  const firsts = `${kinds} ${later}`.split(' ').map((name) => (shop[name as keyof typeof shop] as object[])[0])
  const underWay = shop.transfers.find((row) => row.status === 2)!
  const keys = [...firsts, underWay, bill, order, customer].flatMap((record) =>
    Object.entries(record).filter(([name]) => /_(id|sn)$/.test(name)),
  )
  const all = {
    ...Object.fromEntries(keys),
    name: customer.name,
    wholesalerId: customer.wholesaler_id,
    orderId: order.order_id,
    orderSn: order.order_sn,
    print_data_id: order.order_id,
    receipt_bill_id: receipt,
    payment_bill_id: payment,
    ...parcel.logistics[0],
  }
  const ids: Record<string, number | string> = {
    customer: customer.wholesaler_id,
    'customer/customer-register': shop.registrations[0].wholesaler_register_id,
    goods: shop.goods[0].item_id,
    order: order.order_id,
    'commonPage/barcode-print': order.order_id,
    invoiceShip: bill.ship_bill_id,
    chargeback: shop.returns[0].return_order_id,
    'shop/order': shop.retailOrders[0].retail_order_id,
    'shop/return-order': shop.retailReturns[0].retail_return_order_id,
    'shop/requisition': shop.retailRequisitions[0].retail_requisition_id,
    'home/notice': shop.notices[0].manage_notice_id,
  }
  const stocked = (way: 'in' | 'out') => shop.stockDocs.find((row) => row.way === way)!
  /** These pages send their whole query to the server, so it must contain nothing else. */
  const own: Record<string, object> = {
    'pages/home/home/customer-info': { wholesaler_id: customer.wholesaler_id },
    'pages/home/home/goods-info': { item_sku_id: shop.stock[0].item_sku_id },
    'pages/statistics/warehouse/info': { warehouse_id: shop.stock[0].warehouse_id },
    'pages/order/shipping-statistics/details': { item_sku_id: shop.stock[0].item_sku_id },
  }
  return (route: string) => {
    const folder = Object.keys(ids).findLast((name) => route.startsWith(`pages/${name}/`))
    const { stock_sn, stock_id } = stocked(route.includes('putout') ? 'out' : 'in')
    return own[route] ?? { ...all, ...(route.startsWith('pages/stock/') && { stock_sn, stock_id }), ...(folder && { id: ids[folder] }) }
  }
}
