import { expect, test } from 'vitest'
import { money } from '@/common/money'
import type { Recognised } from '@/features/order/recognition.api'
import { setSpecial } from '../price/special'
import { seed } from '../seed'
import { supplier } from '../server'

const world = seed()
const [shop] = world.shops
world.sessions.mine = shop.staff[0].manage_id

async function read(text: string): Promise<Recognised[]> {
  const reply = await supplier(() => world).request('/v3/manageApp/order/textItem', {
    method: 'POST',
    body: JSON.stringify({ text, wholesaler_id: shop.customers[0].wholesaler_id }),
    headers: { Authorization: 'mine', 'Content-Type': 'application/json' },
  })
  return ((await reply.json()) as { data: Recognised[] }).data
}

test.each([
  ['沁爽可乐3箱', '沁爽可乐 500ml 3箱'],
  ['沁爽可乐 500ml', '沁爽可乐 500ml 1瓶'],
  ['SP00012 2瓶', '沁爽可乐 500ml 2瓶'],
  ['果然鲜麒麟西瓜5斤', '果然鲜麒麟西瓜 精品 2.5kg'],
  ['沁爽可乐3个', '沁爽可乐 500ml 3瓶'],
  ['果然鲜麒麟西瓜3个', undefined],
  ['沁爽可乐3包', undefined],
  ['沁爽可乐0瓶', undefined],
  ['5', undefined],
])('%s is read as %s', async (text, expected) => {
  expect(
    (await read(text)).map(({ text: read, list }) => [
      read,
      ...list.map((line) => `${line.item_title} ${Number(line.type_unit === 4 ? line.unit_total : line.total)}${line.unit_name}`),
    ]),
  ).toEqual([[text, ...(expected ? [expected] : [])]])
})

test("recognised weighed goods are converted to boxes, at the customer's own price", async () => {
  const goods = shop.goods.find((row) => row.title === '果然鲜香蕉 A级')!
  const [{ item_sku_id }] = goods.sku
  setSpecial({ world, shop }, goods, item_sku_id, { type: 3, of: shop.customers[0].wholesaler_id }, { price: money(5) })
  const lines = async (text: string) => (await read(text))[0].list
  // A box weighs 13 kg.
  expect(await lines('果然鲜香蕉 A级3斤')).toMatchObject([{ type_unit: 4, total: 0.12, unit_total: 1.5, price: 5, purchase_price: 5 }])
  expect(await lines('果然鲜香蕉 A级0.1斤')).toMatchObject([{ total: 0.01, unit_total: 0.05 }])
  expect(await lines('果然鲜香蕉 A级2箱')).toMatchObject([{ total: 2, unit_total: 26 }])
})
