import type * as financeApi from '@/features/finance/finance.api'
import type { PointsEntry } from '@/features/finance/finance.api'
import { findCustomer } from '../customer/records'
import { seededRandom } from '../random'
import { createIndex } from '../tableIndex'
import { by, filterRows, search } from '../filters'
import { done, page, Refusal, withRight, type Call, type Handlers } from '../handlers'
import type { Shop, World } from '../world'

export interface StoredPoints extends PointsEntry {
  wholesaler_id: number
}

/** Types that add points: 1 = order, 3 = added by staff, 5 = registration, 6 = refund for a cancelled order, 8 = refund for a return */
const GAINS = [1, 3, 5, 6, 8]
const signed = ({ type, integral_num }: PointsEntry) => (GAINS.includes(type) ? integral_num : -integral_num)
const total = (rows: readonly PointsEntry[], value = signed) => rows.reduce((all, row) => all + value(row), 0)

const entriesBy = createIndex<StoredPoints>((row) => [row.wholesaler_id])
const pointsOf = ({ points }: Shop, id: number) => total(entriesBy(points, id))

function change(
  { shop, now }: Pick<Call, 'shop' | 'now'>,
  type: 3 | 4,
  form: { wholesaler_id: number; integral_num: string; remark: string },
): void {
  const { wholesaler_id } = findCustomer(shop, form.wholesaler_id)
  const integral_num = Number(form.integral_num)
  if (!Number.isSafeInteger(integral_num) || integral_num <= 0) throw new Refusal('请输入正确的积分数')
  if (type === 4 && pointsOf(shop, wholesaler_id) < integral_num) throw new Refusal('扣减积分不能大于客户的积分')
  shop.points.push({ wholesaler_id, type, integral_num, order_sn: '', remark: form.remark ?? '', created: now })
}

type PointsApi = Pick<typeof financeApi, 'wholesalerIntegralList' | 'wholesalerIntegral' | 'incIntegral' | 'decIntegral'>

export const pointsRoutes: Handlers<PointsApi> = withRight('integral_manage', {
  wholesalerIntegralList({ order_by, name, ...query }, { shop }) {
    const levelName = (id: number) => shop.customerLevels.find((row) => row.level_id === id)?.name ?? ''
    const customers = shop.customers.filter((row) => !row.is_deleted)
    const rows = filterRows(
      customers,
      { ...query, search: name ?? '' },
      { search: search('name', 'contact_name', 'mobile'), level_id: by('level_id') },
    ).map((row) => ({
      wholesaler_id: row.wholesaler_id,
      name: row.name,
      wholesaler_sn: row.wholesaler_sn,
      integral_num: pointsOf(shop, row.wholesaler_id),
      level_name: levelName(row.level_id),
    }))
    const direction = { 2: -1, 3: 1 }[Number(order_by)]
    if (direction) rows.sort((a, b) => direction * (a.integral_num - b.integral_num))
    const entries = customers.flatMap((row) => [...entriesBy(shop.points, row.wholesaler_id)])
    const granted = total(entries, (row) => Math.max(signed(row), 0))
    const held = total(entries)
    const info = {
      integral_number: granted,
      use_integral_number: granted - held,
      wholesaler_integral: held,
      use_rate: granted ? (((granted - held) / granted) * 100).toFixed(2) : 0,
    }
    return { ...page(rows, query), info }
  },
  wholesalerIntegral({ wholesaler_id, ...query }, { shop }) {
    const own = entriesBy(shop.points, findCustomer(shop, wholesaler_id).wholesaler_id)
    return { ...page([...own].reverse(), query, ({ wholesaler_id: _customer, ...row }) => row), integral_num: total(own) }
  },
  incIntegral(form, call) {
    change(call, 3, form)
    return done('充值成功')
  },
  decIntegral(form, call) {
    change(call, 4, form)
    return done('扣减成功')
  },
})

/** Seeds entries of every type, most of them for the customers' orders. */
export function seedPoints(world: World): void {
  world.shops.forEach((shop, index) => {
    shop.points = []
    const random = seededRandom(211 + index)
    for (const [number, { wholesaler_id, created }] of shop.customers.entries()) {
      const add = (type: number, integral_num: number, order?: { order_sn: string; created: string }, remark = '') =>
        void shop.points.push({
          wholesaler_id,
          type,
          integral_num,
          order_sn: order?.order_sn ?? '',
          remark,
          created: order?.created ?? created,
        })
      add(5, 100)
      for (const [at, order] of shop.orders.filter((row) => row.wholesaler_id === wholesaler_id).entries()) {
        const earned = Math.max(1, Math.floor(Number(order.total_payed) / 10))
        add(1, earned, order)
        if (order.status < 0) add(7, earned, order)
        else if (order.return_order_sn.length) add(9, Math.ceil(earned / 4), order)
        if (at % 4 !== 1) continue
        const used = 10 + random(40)
        add(at % 8 === 1 ? 2 : 10, used, order)
        if (order.status < 0) add(6, used, order)
        else if (order.return_order_sn.length) add(8, Math.ceil(used / 2), order)
      }
      const last = shop.points.at(-1)!
      if (number % 9 === 2) add(3, 200, { order_sn: '', created: last.created }, '周年庆活动赠送')
      if (number % 9 === 2 && number % 2) add(4, 50, { order_sn: '', created: last.created }, '重复赠送，扣回')
    }
  })
}
