import { divide, money, multiply, roundMoney, sum, type Money } from '@/common/money'
import type { WorkerAttract } from '@/features/statistics/statistics.api'
import { OrderStatus } from '@/features/order/status'
import { ReturnStatus } from '@/features/chargeback/chargeback.api'
import { arrivalOf, pricedTotal, returnsOf } from '../chargeback/returns'
import type { StoredReturn } from '../chargeback/tables'
import type { StoredOrder } from '../order/tables'
import type { Shop } from '../world'
import type { Campaign } from './campaigns'
import { isWithin } from '../filters'

/**
 * The commission that a staff member or customer gets for an order of a customer whom they
 * recruited. With `returnOrder`, the part of it that is lost again, because goods were returned.
 */
export interface Commission {
  order: StoredOrder
  /** the return; only set if goods came back */
  returnOrder?: StoredReturn
  created: string
  /** amount of the order, or of the returned goods */
  amount: Money
  /** who recruited the customer: `type` 1 = another customer, 2 = a staff member */
  winner: { type: 1 | 2; id: number }
  money: Money
  /** 0 = waits until the order is completed, 1 = paid out, -1 = order cancelled */
  status: 0 | 1 | -1
}

function commissionsOf(shop: Shop): Commission[] {
  const winners = new Map(
    shop.customers.flatMap((row) =>
      row.recommend_type && row.recommend_id
        ? [[row.wholesaler_id, { type: row.recommend_type, id: Number(row.recommend_id) }] as const]
        : [],
    ),
  )
  const begun = new Set<number>()
  return shop.orders.flatMap((order): Commission[] => {
    const isFirst = !begun.has(order.wholesaler_id)
    if (order.status > 0) begun.add(order.wholesaler_id)
    const winner = winners.get(order.wholesaler_id)
    if (!winner) return []
    const share = winner.type === 2 ? 'worker' : 'wholesaler'
    // The newest first, because it takes precedence over older campaigns for the same goods.
    const then = shop.campaigns
      .filter((row) => row.since <= order.created && (!row.until || row.until > order.created))
      .sort((a, b) => b.created.localeCompare(a.created))
    const earned = order.lines.map((line) => {
      const itemIn = (row: Campaign) => row.items.find((item) => row.item_type === 1 || item.item_sku_id === line.item_sku_id)
      const campaign = then.find((row) => row.item_type === 2 && itemIn(row)) ?? then.find((row) => row.item_type === 1)
      return campaign && (campaign.commission_rule === 1 || isFirst)
        ? divide(multiply(line.total_fee, Number(itemIn(campaign)![share])), 100)
        : money(0)
    })
    const status = order.status < 0 ? -1 : order.status === OrderStatus.completed ? 1 : 0
    const arrived = returnsOf(shop, order).filter((returnOrder) => returnOrder.status >= ReturnStatus.received)
    return [
      { order, created: order.created, amount: order.total_payed, winner, money: roundMoney(sum(earned, (part) => part)), status },
      ...arrived.map((returnOrder): Commission => {
        const own = returnOrder.lines.flatMap((row) => {
          const at = order.lines.findIndex((line) => line.order_item_id === row.order_item_id)
          return at < 0 ? [] : { row, share: multiply(earned[at], divide(row.total, pricedTotal(order.lines[at]))) }
        })
        const amount = sum(own, ({ row }) => money(row.entered!.total_fee))
        const lost = roundMoney(sum(own, ({ share }) => share))
        return { order, returnOrder, created: arrivalOf(shop, returnOrder).created, amount, winner, money: lost, status }
      }),
    ]
  })
}

/** Returns how many customers these staff members recruited, and the commission for the orders of these customers in the period. */
export function attractOf(
  shop: Shop,
  manage_ids: number[],
  { start = '', end = '' }: { start?: string; end?: string },
  name = '',
): Omit<WorkerAttract, 'manage_id' | 'name'> & { done_money: Money } {
  const won = shop.customers.filter(
    (row) => row.name.includes(name) && row.recommend_type === 2 && manage_ids.includes(Number(row.recommend_id)),
  )
  const activeRows = earnedBy(shop, manage_ids).filter(
    ({ order, created, status }) => status >= 0 && isWithin(created, start, end) && order.name.includes(name),
  )
  const open = activeRows.filter(({ status }) => status === 0)
  const [money, undone_money] = [activeRows, open].map(earnedWith)
  const orderedWith = (rows: Commission[]) => sum(rows, ({ returnOrder, amount }) => (returnOrder ? undefined : amount))
  return {
    all_count_attract: won.length,
    count_attract: won.filter((row) => isWithin(row.created, start, end)).length,
    order_money: orderedWith(activeRows),
    money,
    done_money: earnedWith(activeRows.filter(({ status }) => status === 1)),
    undone_order_money: orderedWith(open),
    undone_money,
  }
}

const earnedWith = (rows: Commission[]): Money => sum(rows, ({ returnOrder, money }) => (returnOrder ? multiply(money, -1) : money))

const earnedBy = (shop: Shop, manage_ids: number[]) =>
  commissionsOf(shop).filter(({ winner }) => winner.type === 2 && manage_ids.includes(winner.id))

/** Returns the orders and returns of the customers whom a staff member recruited, the newest first. */
export const attractOrders = (shop: Shop, manage_id: number, { start = '', end = '' }: { start?: string; end?: string }) =>
  earnedBy(shop, [manage_id])
    .filter(({ created }) => isWithin(created, start, end))
    .sort((a, b) => b.created.localeCompare(a.created))
    .map(({ order, returnOrder, created, amount, money, status }) => ({
      order_id: order.order_id,
      wholesaler_name: order.name,
      order_sn: order.order_sn,
      created,
      order_money: amount,
      manage_total_money: money,
      attract_type: returnOrder ? (2 as const) : (1 as const),
      status,
    }))
