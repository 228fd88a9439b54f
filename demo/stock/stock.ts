import { compare, multiply, roundMoney } from '@/common/money'
import * as stockApi from '@/features/stock/stock.api'
import type { InventoryCheck } from '@/features/stock/stock.api'
import { goodsOf, unitsIn } from '../goods/records'
import { stockAt } from '../ledger/stock'
import { warehouseName } from '../names'
import { search } from '../filters'
import { tableHandlers } from '../tableHandlers'
import { createRoutes, Refusal, withRight, type Handlers, type ServerRoute } from '../handlers'
import { SALES, STOCK } from '../session/rights'
import type { Shop } from '../world'
import { countHandlers } from './counts'
import { inventoryHandlers } from './inventory'
import { purchasesOf } from './purchases'

type OwnApi = Omit<typeof stockApi, keyof (typeof countHandlers & typeof inventoryHandlers)>

const warehouses = tableHandlers('warehouses', 'warehouse_id', '仓库', {
  show: ({ business_area_ids, ...row }, { shop }) => ({
    ...row,
    business_area_info: shop.businessAreas.filter((area) => business_area_ids.includes(area.business_area_id)),
  }),
  check(row, { shop }) {
    if (!row.name.trim()) throw new Refusal('请输入仓库名称')
    if (row.is_default === 1) for (const other of shop.warehouses) other.is_default = -1
  },
})

const { addWarehouse, warehouseList, stockConfig, warehouseListAll, inventoryCheck, purchasePrice, ...others }: Handlers<OwnApi> = {
  warehouseList: warehouses.list({ search: search('name'), is_disable: (row, value) => row.is_disable === value }),
  stockConfig: () => ({ show_inventory_price: 1 as const }),
  warehouseListAll: (_, { shop }) => shop.warehouses.map(({ warehouse_id, name, is_default }) => ({ warehouse_id, name, is_default })),
  warehouseInfo: warehouses.info,
  addWarehouse(form, call) {
    const added = warehouses.add(form, call)
    const { scopes } = call.staff
    // Staff who may handle only some warehouses may also handle the one that they have just added.
    if (scopes?.warehouse_status === 0) scopes.warehouse_ids.push(call.shop.warehouses.at(-1)!.warehouse_id)
    return added
  },
  editWarehouse: warehouses.edit,
  purchasePrice({ item_id, item_sku_id, type_unit, limit }, { shop }) {
    const goods = shop.goods.find((row) => row.item_id === item_id)
    const units = goods && unitsIn(goods, type_unit)
    const price_list = purchasesOf(shop, item_sku_id)
      .slice(0, limit)
      .map(({ created, price }) => ({ created, price: roundMoney(multiply(price, units ?? 1)) }))
    return { price_list }
  },
  inventoryCheck(action, { shop }) {
    const err_list = returning(shop, action).flatMap((place) => {
      const row = stockAt(shop, place)
      if (!row || compare(row.stock, 0) >= 0) return []
      const { title, cost_price } = goodsOf(shop, place.item_sku_id)!
      return { item_title: title, stock: row.stock, price: cost_price!, warehouse_name: warehouseName(shop, row.warehouse_id) }
    })
    return { is_hint: err_list.length > 0, err_list }
  },
}

export const stockRoutes: ServerRoute[] = createRoutes(stockApi, {
  warehouseList,
  warehouseListAll,
  stockConfig,
  inventoryCheck,
  ...withRight('add_warehouse', { addWarehouse }),
  ...withRight('stock_warehouse', others),
  // Staff who take orders see purchase prices, too.
  ...withRight([...STOCK, ...SALES], { purchasePrice }),
  ...inventoryHandlers,
  ...countHandlers,
})

/** The goods that an action brings into stock, and where. */
function returning(
  shop: Shop,
  { type, document_id, item_info = [], warehouse_id }: InventoryCheck,
): { item_sku_id: number; warehouse_id: number }[] {
  const count = type === 3 ? shop.counts.find((row) => row.check_inventory_id === document_id) : undefined
  if (count) return count.lines.map(({ item_sku_id }) => ({ item_sku_id, warehouse_id: count.warehouse_id }))
  if (type === 5) return shop.orders.find((row) => row.order_id === document_id)?.lines ?? []
  const stock_id = type === 6 ? shop.shipments.find((row) => row.order_ship_id === document_id)?.stock_id : type === 1 && document_id
  const doc = shop.stockDocs.find((row) => row.stock_id === stock_id)
  const lines = doc?.lines ?? [...(Array.isArray(document_id) ? document_id : []), ...item_info]
  return (lines as { item_sku_id: number }[]).map(({ item_sku_id }) => ({
    item_sku_id,
    warehouse_id: doc?.warehouse_id ?? Number(warehouse_id),
  }))
}
