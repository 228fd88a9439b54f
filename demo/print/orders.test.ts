import { expect, test } from 'vitest'
import { quantity } from '@/common/money'
import { seed } from '../seed'
import { supplier } from '../server'

const world = seed()
const [shop] = world.shops
world.sessions = { mine: shop.staff[0].manage_id }

async function ask(path: string) {
  const reply = await supplier(() => world).request(`/v3/manageApp${path}`, { headers: { Authorization: 'mine' } })
  return ((await reply.json()) as { data: any }).data
}

test('printed orders and shipments show the quantity first ordered, whatever was sorted or shipped', async () => {
  const shipment = shop.shipments.find(({ lines, is_cancel }) => lines.length > 1 && !is_cancel)!
  const { order_id, order_ship_id } = shipment
  const lines = shop.orders.find((row) => row.order_id === order_id)!.lines
  const [sorted, shipped] = shipment.lines.map((part) => lines.find((row) => row.order_item_id === part.order_item_id)!)
  shop.sorting.sorted[sorted.order_item_id] = { ...sorted, total: quantity(777), sorter_name: '' }
  shipment.lines[1].total = quantity(Number(shipped.total) / 2)

  const [order] = await ask(`/order/printInfo?order_id=${order_id}`)
  const sent = await ask(`/order/shipPrintInfo?order_id=${order_id}&order_ship_id=${order_ship_id}`)
  for (const rows of [order.item_info, sent.order_ship_list]) {
    const firstOf = (line: typeof sorted) => rows.find((row: any) => row.order_item_id === line.order_item_id).original_total
    expect([sorted, shipped].map(firstOf)).toEqual([777, Number(shipped.total)])
  }
})

test("the printed stock-out of an order shows the customer's prices, not the shop's cost", async () => {
  const shipment = shop.shipments.findLast((row) => !row.is_cancel)!
  const { stock_sn } = shop.stockDocs.find((row) => row.stock_id === shipment.stock_id)!
  const lines = shop.orders.find((row) => row.order_id === shipment.order_id)!.lines
  const sold = shipment.lines.map((part) => lines.find((row) => row.order_item_id === part.order_item_id)!)
  const { stock_item } = await ask(`/stockout/stockPrintInfo?stock_sn=${stock_sn}`)
  expect(stock_item).toMatchObject(sold.map(({ price }) => ({ price })))
})
