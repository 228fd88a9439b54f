import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import { money, yuan } from '@/common/money'
import * as smsApi from '@/features/settings/sms.api'
import type { SmsLog, SmsPackage } from '@/features/settings/sms.api'
import type { PaymentOrder } from '@/kit/device/payment'
import { seededRandom } from '../random'
import { Answer, barePage, createRoutes, needRow, type ServerRoute } from '../handlers'
import { localTime, type Shop, type World } from '../world'

export interface SmsOrder extends SmsPackage {
  created: string
  order: PaymentOrder
  isPaid: boolean
}

const PACKAGES: SmsPackage[] = [
  [100, 10],
  [500, 48],
  [1000, 90],
  [5000, 425],
  [10000, 800],
].map(([number, price], index) => ({ stage_sms_id: index + 1, number, price: money(price) }))

export const smsRoutes: ServerRoute[] = createRoutes(smsApi, {
  smsPayLog(query, { shop }) {
    return barePage(shop.smsLogs, query)
  },
  smsOrderList(query, { shop }) {
    return barePage(
      shop.smsOrders.filter((row) => row.isPaid).map(({ created, number: total }) => ({ created, total })),
      query,
    )
  },
  smsStageList: (_, { shop }) => new Answer(PACKAGES, { sms_number: shop.info.sms_number }),
  smsPay({ stage_sms_id }, { shop, now }) {
    const offer = needRow(PACKAGES, 'stage_sms_id', stage_sms_id, '请选择充值条数')
    const order = {
      appid: 'demo-app',
      timestamp: String(Math.floor(Date.now() / 1000)),
      partnerid: 'demo-shop',
      prepayid: randomUUID(),
      noncestr: randomUUID(),
      package: 'demo',
      sign: randomUUID(),
    }
    shop.smsOrders.unshift({ ...offer, created: now, order, isPaid: false })
    return order
  },
})

/**
 * Simulates the payment service. The demo's payment app shows the order and confirms the payment here.
 * The messages are added to the shop only once, even if the same payment is confirmed again.
 */
export function paymentService(world: () => World, written: () => void): Hono {
  const find = (prepayid?: string) =>
    world()
      .shops.flatMap((shop) => shop.smsOrders.map((row) => ({ shop, row })))
      .find(({ row }) => row.order.prepayid === prepayid)
  const app = new Hono()
  app.get('/v3/payments/:prepayid', (c) => {
    const found = find(c.req.param('prepayid'))
    return found ? c.json({ title: `短信${found.row.number}条`, price: yuan(found.row.price) }) : c.notFound()
  })
  app.post('/v3/payments', async (c) => {
    const order = await c.req.json<PaymentOrder>()
    const found = find(order.prepayid)
    const isUnchanged = found && Object.entries(found.row.order).every(([name, value]) => order[name as keyof PaymentOrder] === value)
    if (!isUnchanged) return c.text('订单签名不正确', 400)
    if (!found.row.isPaid) {
      found.row.isPaid = true
      found.shop.info.sms_number += found.row.number
      written()
    }
    return c.body(null, 204)
  })
  return app
}

export function smsTables(shop: Shop) {
  const random = seededRandom(3207 + shop.info.shop_id)
  const time = (hours: number) => localTime(new Date(Date.now() - hours * 3_600_000))
  return {
    smsLogs: shop.customers.slice(0, 24).map(({ mobile }, index): SmsLog => ({
      mobile,
      created: time(2 + index * 9.3 + random(80) / 10),
      type: index % 11 === 7 ? 1 : 2,
      total: 1 + random(2),
    })),
    smsOrders: [700.3, 2900.8].map((hours, index) => ({
      ...PACKAGES[index + 1],
      created: time(hours),
      order: { appid: '', timestamp: '', partnerid: '', prepayid: randomUUID(), noncestr: '', package: '', sign: '' },
      isPaid: true,
    })),
  }
}
