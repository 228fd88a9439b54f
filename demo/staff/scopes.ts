import type { Scopes } from '@/features/staff/worker'
import { warehouseListAll } from '@/features/stock/stock.api'
import { DOCUMENTS } from '../ledger/entry'
import type { StoredOrder } from '../order/tables'
import { Refusal, type Call, type ServerRoute } from '../serve'
import type { StoredShipBill } from '../shipping/tables'
import type { Shop, Staff } from '../world'

/** What staff may handle whose record doesn't say. */
export const EVERYTHING: Scopes = {
  warehouse_status: 1,
  warehouse_ids: [],
  carry_verification_type: 1,
  carry_id: [],
  split_warehouse_id: [],
  split_supplier_id: [],
  split_brand_id: [],
  split_category_id: [],
  split_type_id: [],
}

/** The same as a staff form shows it: what its list of shipping bills doesn't name is none of his once it is saved. */
export const everythingIn = ({ warehouses, suppliers, brands, categories, orderSettings }: Shop): Scopes => ({
  ...EVERYTHING,
  split_warehouse_id: warehouses.map((row) => row.warehouse_id),
  split_supplier_id: suppliers.map((row) => row.supplier_id),
  split_brand_id: brands.map((row) => row.brand_id),
  split_category_id: categories.map((row) => row.category_id),
  split_type_id: orderSettings.custom_value_list.map((row) => row.split_type_id),
})

/** A super administrator handles everything. */
const scopesOf = ({ type, scopes }: Staff) => (type === 1 ? undefined : scopes)

/** Whether somebody may handle a warehouse, what waits at a pick-up point, a shipping bill. */
export function holdsWarehouse({ staff }: Pick<Call, 'staff'>, id: number): boolean {
  const { warehouse_status, warehouse_ids } = scopesOf(staff) ?? EVERYTHING
  return warehouse_status === 1 || (warehouse_status === 0 && warehouse_ids.map(Number).includes(id))
}

export function holdsPoint({ staff }: Call, { carry_id }: Pick<StoredOrder, 'carry_id'>): boolean {
  const { carry_verification_type, carry_id: own } = scopesOf(staff) ?? EVERYTHING
  return carry_verification_type === 1 || (carry_verification_type === 2 && own.map(Number).includes(Number(carry_id)))
}

function holdsBill({ shop, staff }: Call, { split_type, split_value }: StoredShipBill): boolean {
  const scopes = scopesOf(staff)
  // Nobody can be given a part of what the shop doesn't split by.
  if (!scopes || !shop.info.order_split_type.map(Number).includes(split_type)) return true
  const lists = [scopes.split_warehouse_id, scopes.split_supplier_id, scopes.split_brand_id, scopes.split_category_id, scopes.split_type_id]
  return lists[split_type - 1].map(Number).includes(split_value)
}

type Part = Partial<
  Pick<
    Shop,
    | 'warehouses'
    | 'stock'
    | 'batches'
    | 'stockDocs'
    | 'counts'
    | 'replenishments'
    | 'transfers'
    | 'shipBills'
    | 'purchases'
    | 'purchaseReturns'
  >
>

/** How requests name the rows of a table. */
const NAMES: Record<string, Record<string, string>> = {
  ...Object.fromEntries(
    Object.values(DOCUMENTS).flatMap((kind) =>
      'table' in kind ? [[kind.table, { [kind.key]: kind.key, [kind.number]: kind.number }]] : [],
    ),
  ),
  warehouses: { warehouse_id: 'warehouse_id', out_warehouse_id: 'warehouse_id' },
}
NAMES.shipBills.ship_bill_ids = 'ship_bill_id'

function namesOthers(params: Record<string, unknown>, shop: Shop, part: Part): boolean {
  const asked = { ...params, ...(params.basic as object) } as Record<string, unknown>
  return Object.entries(part).some(([table, own]) =>
    Object.entries(NAMES[table] ?? {}).some(([param, field]) => {
      const named = [asked[param]].flat().map(String)
      const rows = shop[table as keyof Part] as object[]
      return (
        asked[param] !== undefined &&
        rows.some((row) => named.includes(String(row[field as keyof object])) && !(own as object[]).includes(row))
      )
    }),
  )
}

/** The same routes, which show and change only the part of the shop that a staff member may handle. */
const within =
  (partOf: (call: Call, route: ServerRoute) => Part) =>
  (routes: ServerRoute[]): ServerRoute[] =>
    routes.map((route) => ({
      ...route,
      handler(params, call) {
        if (!scopesOf(call.staff)) return route.handler(params, call)
        const part = partOf(call, route)
        if (route.method === 'GET') return route.handler(params, { ...call, shop: { ...call.shop, ...part } })
        if (namesOthers(params, call.shop, part)) throw new Refusal('没有权限')
        return route.handler(params, call)
      },
    }))

export const ownWarehouses = within((call, { method, path }) => {
  const { shop } = call
  const isOwn = ({ warehouse_id }: { warehouse_id: number }) => holdsWarehouse(call, warehouse_id)
  // Goods come in where they are sent to. Both sides see the transfer.
  const sides =
    method === 'GET'
      ? (['out_warehouse_id', 'in_warehouse_id'] as const)
      : path.endsWith('InStock')
        ? (['in_warehouse_id'] as const)
        : (['out_warehouse_id'] as const)
  return {
    // Documents name the others, too, and so does who sends goods there or looks after staff.
    ...((method === 'POST' || (path.startsWith('/warehouse/') && path !== warehouseListAll.path)) && {
      warehouses: shop.warehouses.filter(isOwn),
    }),
    stock: shop.stock.filter(isOwn),
    batches: shop.batches.filter(isOwn),
    stockDocs: shop.stockDocs.filter(isOwn),
    counts: shop.counts.filter(isOwn),
    replenishments: shop.replenishments.filter(isOwn),
    transfers: shop.transfers.filter((row) => sides.some((side) => holdsWarehouse(call, row[side]))),
  }
})

export const ownBills = within((call) => ({ shipBills: call.shop.shipBills.filter((bill) => holdsBill(call, bill)) }))

/** Purchases and their returns. One that isn't meant for a warehouse yet is everybody's. */
export const ownPurchases = within((call) => {
  const isOwn = ({ warehouse_id }: { warehouse_id: number | '' }) => !Number(warehouse_id) || holdsWarehouse(call, Number(warehouse_id))
  const purchaseReturns = call.shop.purchaseReturns.filter(isOwn)
  // A return shows the purchase that its goods came with, wherever that was meant for.
  const returned = new Set(purchaseReturns.map((row) => row.purchase_id))
  return { purchaseReturns, purchases: call.shop.purchases.filter((row) => isOwn(row) || returned.has(row.purchase_id)) }
})
