import { expect, test } from 'vitest'
import { yuan } from '@/common/money'
import { audit } from '../audit'
import { goodsOf } from '../goods/records'
import { seed } from '../seed'
import { supplier } from '../server'

const world = seed()
const [shop] = world.shops
world.sessions.mine = shop.staff[0].manage_id
const get = (path: string) => supplier(() => world).request(path, { headers: { Authorization: 'mine' } })
const linkTo = async (question: string): Promise<string> => {
  const { data } = (await (await get(`/v3/manageApp${question}`)).json()) as { data: { url: string } }
  return data.url
}

const order = shop.orders.findLast((row) => row.status === 50)!
const [back] = shop.returns
order.lines[0].remark = '<b>轻放</b>'

test.each([
  [
    'an order',
    `/order/orderShare?order_id=${order.order_id}&type=1&system_type=1`,
    [order.order_sn, order.lines[0].item_title, '轻放&lt;/b&gt;', '<dd>已完成</dd>', `<dd>${yuan(order.unpaid_money)}</dd>`],
  ],
  [
    'a return',
    `/returnOrder/returnOrderShare?return_order_id=${back.return_order_id}&system_type=1`,
    [back.return_order_sn, goodsOf(shop, back.lines[0].item_sku_id)!.title],
  ],
  [
    'a statement',
    `/receipt/wholesalerBillShare?wholesaler_id=${order.wholesaler_id}&system_type=1&start=2020-01-01&end=2099-12-31`,
    [order.name, order.order_sn],
  ],
])("%s is shown to anyone who has its link, and the link can't be guessed", async (_, question, texts) => {
  const url = await linkTo(question)
  expect(url).toMatch(/^http:\/\/localhost\/v3\/share\/[\w-]{22}$/)
  expect(await linkTo(question)).toBe(url)
  const page = await (await supplier(() => world).request(url)).text()
  for (const text of texts) expect(page).toContain(text)
  expect((await get('/v3/share/constructor')).status).toBe(404)
  expect(audit(shop)).toEqual([])
})
