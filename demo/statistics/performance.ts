import { compare, divide, money, multiply, roundMoney, sum, type Money } from '@/common/money'
import type { OwnPerformance } from '@/features/statistics/home.api'
import type { PerformancePeriod } from '@/features/statistics/statistics.api'
import { sumGoods, type SalesLine } from '../salesLines'
import { goodsOf, skuName } from '../goods/records'
import { groupBy } from '../ledger/documents'
import { customerById } from '../names'
import { withBelow } from '../trees'
import type { Call } from '../handlers'
import { localTime, nextId, type Shop, type World } from '../world'
import { filterSalesLines } from './reportRows'

export interface PerformanceTables {
  /** the newest first */
  performancePeriods: StoredPeriod[]
}

/** The commission rules of a month. Goods are paid by the first scheme that covers their category. */
interface StoredPeriod extends PerformancePeriod {
  schemes: Scheme[]
  fixed: { manage_id: number; amount: Money }[]
}

interface Scheme {
  name: string
  /** 1 = by amount, 2 = by amount in tiers, 3 = by quantity */
  method: 1 | 2 | 3
  /** none = all goods */
  category_id?: number
  /** `ratio`: per cent, or yuan per unit with method 3. The tier that the whole amount reaches applies to all of it. */
  tiers: { from: number; ratio: number }[]
}

/** Returns the periods, the newest first. Adds the months that have begun since, with the rules of the last one. */
export function periodsOf({ world, shop, now }: Pick<Call, 'world' | 'shop' | 'now'>): StoredPeriod[] {
  const periods = shop.performancePeriods
  while (periods.length && periods[0].month < now.slice(0, 7)) {
    const [year, month] = periods[0].month.split('-').map(Number)
    periods.unshift({ ...periods[0], performance_period_id: nextId(world), ...monthOf(new Date(year, month, 1)) })
  }
  return periods
}

export const periodOf = (call: Call, id: unknown): StoredPeriod | undefined =>
  periodsOf(call).find((row) => !Number(id) || row.performance_period_id === Number(id))

function monthOf(date: Date): Pick<PerformancePeriod, 'month' | 'start_time' | 'end_time'> {
  const [first, last] = [0, 1].map((next) => localTime(new Date(date.getFullYear(), date.getMonth() + next, 1 - next)).slice(0, 10))
  return { month: first.slice(0, 7), start_time: `${first} 00:00:00`, end_time: `${last} 23:59:59` }
}

export const salesIn = (shop: Shop, { start_time: start, end_time: end }: PerformancePeriod): SalesLine[] =>
  filterSalesLines(shop, { start, end }, {})

export const fixedFor = ({ fixed }: StoredPeriod, manage_id: number): Money =>
  fixed.find((row) => row.manage_id === manage_id)?.amount ?? money(0)

/** Returns the commission for a salesman's sales of a period, one row for each customer and specification. */
export function performanceOf(shop: Shop, { schemes }: StoredPeriod, own: SalesLine[]): OwnPerformance[] {
  const categories = schemes.map((scheme) =>
    scheme.category_id ? withBelow(shop.categories, 'category_id', [scheme.category_id]) : undefined,
  )
  const schemeOf = ({ item_sku_id }: SalesLine) =>
    schemes[categories.findIndex((ids) => !ids || ids.includes(goodsOf(shop, item_sku_id)?.category_id ?? 0))]
  return [...groupBy(own, schemeOf)].flatMap(([{ name, method, tiers }, lines]) => {
    const { amount: reached } = sumGoods(lines)
    const { ratio } = tiers.findLast(({ from }) => compare(reached, from) >= 0) ?? tiers[0]
    return [...groupBy(lines, (line) => `${line.wholesaler_id}/${line.item_sku_id}`).values()].map((rows) => {
      const [{ wholesaler_id, item_sku_id }] = rows
      const { amount, practical_number_total: total } = sumGoods(rows)
      const goods = goodsOf(shop, item_sku_id)
      const sku = goods?.sku_attr.length ? goods.sku.find((row) => row.item_sku_id === item_sku_id) : undefined
      return {
        wholesaler_id,
        wholesaler_name: customerById(shop, wholesaler_id)?.name ?? '',
        item_sku_id,
        item_title: goods?.title ?? '',
        sku_name: sku ? skuName(sku) : '',
        unit_name: goods?.unit_name ?? '',
        total,
        total_fee: amount,
        performance_scheme_name: name,
        performance_scheme_method: method,
        performance_ratio: ratio,
        performance_total_fee: roundMoney(method === 3 ? money(multiply(total, ratio)) : divide(multiply(amount, ratio), 100)),
      }
    })
  })
}

export const performanceSums = (rows: OwnPerformance[]) => ({
  total_fee: sum(rows, (row) => row.total_fee),
  performance_total_fee: sum(rows, (row) => row.performance_total_fee),
})

/** Seeds this month and the three before it, with a commission scheme of each method. */
export function seedPerformance(world: World): void {
  for (const shop of world.shops) {
    const [first, second = first] = shop.categories.filter((row) => !row.parent_id)
    const salesmen = shop.staff.filter((row) => row.is_salesman === 1)
    shop.performancePeriods = [0, 1, 2, 3].map((back) => {
      const now = new Date()
      return {
        performance_period_id: nextId(world),
        ...monthOf(new Date(now.getFullYear(), now.getMonth() - back, 1)),
        schemes: [
          { name: `${first.name}按量提成`, method: 3, category_id: first.category_id, tiers: [{ from: 0, ratio: 0.2 }] },
          {
            name: `${second.name}阶梯提成`,
            method: 2,
            category_id: second.category_id,
            tiers: [
              { from: 0, ratio: 1 },
              { from: 2000, ratio: 1.5 },
              { from: 10_000, ratio: 2 },
            ],
          },
          { name: '通用提成', method: 1, tiers: [{ from: 0, ratio: 1.2 }] },
        ],
        fixed: salesmen.filter((_, place) => place % 2).map(({ manage_id }) => ({ manage_id, amount: money(300) })),
      }
    })
  }
}
