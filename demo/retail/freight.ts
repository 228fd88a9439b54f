import { subtract, sum } from '@/common/money'
import * as costApi from '@/features/retail/retailDeliveryCost.api'
import { by, filterRows, isWithin } from '../filters'
import { createRoutes, page, withRight, type Handlers, type ServerRoute } from '../handlers'
import type { Shop } from '../world'
import { PROVIDERS } from './seedStores'
import type { Freight } from './tables'

const isTopUp = ({ retail_order_id }: Freight) => !retail_order_id

/** What is left in the account. */
function balance({ freight }: Shop) {
  return subtract(
    sum(freight.filter(isTopUp), (row) => row.change_amount),
    sum(
      freight.filter((row) => !isTopUp(row)),
      (row) => row.change_amount,
    ),
  )
}

const handlers: Handlers<typeof costApi> = {
  getDeliveryCostList({ time_type, start, end, ...query }, { shop }) {
    const orders = new Map(shop.retailOrders.map((row) => [row.retail_order_id, row]))
    const costs = shop.freight
      .filter((row) => !isTopUp(row))
      .map((row) => {
        const { order_sn, created: order_created, retail_store_id } = orders.get(row.retail_order_id)!
        return { ...row, order_sn, order_created, retail_store_id }
      })
    const found = filterRows(costs, query, { retail_store_id: by('retail_store_id'), intra_code: (row, code) => row.intra_code === code })
      .filter((row) => isWithin(time_type === 'order' ? row.order_created : row.created, start, end))
      .reverse()
    return {
      ...page(found, query, ({ retail_store_id, intra_code, retail_order_id: _order, ...row }) => ({
        ...row,
        intra_name: PROVIDERS[intra_code]?.intraName ?? '',
        retail_store_name: shop.retailStores.find((store) => store.retail_store_id === retail_store_id)!.retail_store_name,
      })),
      summary: {
        total_amount: sum(found, (row) => row.change_amount),
        retail_delivery_cost: balance(shop),
        order_count: new Set(found.map((row) => row.kdn_order_sn)).size,
      },
    }
  },
  /** Top-ups belong to no store, courier or order, so filters by these have no effect here. */
  getDeliveryCostChangeList({ start, end, ...query }, { shop }) {
    const found = shop.freight.filter((row) => isTopUp(row) && isWithin(row.created, start, end)).reverse()
    return {
      ...page(found, query, ({ retail_delivery_cost_id, created, change_amount }) => ({ retail_delivery_cost_id, created, change_amount })),
      summary: { retail_delivery_cost: balance(shop) },
    }
  },
}
export const freightRoutes: ServerRoute[] = createRoutes(costApi, withRight('retailDeliveryFreight', handlers))
