import { expect, test } from 'vitest'
import type { Recognised } from '@/features/order/recognition.api'
import { seed } from '../seed'
import { supplier } from '../server'

const world = seed()
const [shop] = world.shops
world.sessions.mine = shop.staff[0].manage_id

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
  const body = JSON.stringify({ text, wholesaler_id: shop.customers[0].wholesaler_id })
  const reply = await supplier(() => world).request('/v3/manageApp/order/textItem', {
    method: 'POST',
    body,
    headers: { Authorization: 'mine', 'Content-Type': 'application/json' },
  })
  const { data } = (await reply.json()) as { data: Recognised[] }
  expect(
    data.map(({ text: read, list }) => [
      read,
      ...list.map((line) => `${line.item_title} ${Number(line.type_unit === 4 ? line.unit_total : line.total)}${line.unit_name}`),
    ]),
  ).toEqual([[text, ...(expected ? [expected] : [])]])
})
