import type { Scopes } from '@/features/staff/staff'
import { warehouseListAll } from '@/features/stock/stock.api'
import { DOCUMENTS } from '../ledger/documents'
import type { StoredOrder } from '../order/tables'
import { Refusal, type Call, type ServerRoute } from '../handlers'
import type { StoredShipBill } from '../shipping/tables'
import type { Shop, Staff } from '../world'

const BILLS = ['split_warehouse_id', 'split_supplier_id', 'split_brand_id', 'split_category_id', 'split_type_id'] as const
type Bills = (typeof BILLS)[number]

/** If a list of shipping bills is missing, the staff member may handle all of them, also future ones. */
export type StoredScopes = Omit<Scopes, Bills> & Partial<Pick<Scopes, Bills>>

/** Scopes of staff whose record has none: they may handle everything. */
export const DEFAULT_SCOPES: StoredScopes = { warehouse_status: 1, warehouse_ids: [], carry_verification_type: 1, carry_id: [] }

/** Returns everything that shipping bills can be split by at the moment. */
const billsIn = ({ warehouses, suppliers, brands, categories, orderSettings }: Shop): Pick<Scopes, Bills> => ({
  split_warehouse_id: warehouses.map((row) => row.warehouse_id),
  split_supplier_id: suppliers.map((row) => row.supplier_id),
  split_brand_id: brands.map((row) => row.brand_id),
  split_category_id: categories.map((row) => row.category_id),
  split_type_id: orderSettings.custom_value_list.map((row) => row.split_type_id),
})

/**
 * Returns a staff member's scopes for the form. A missing list is filled with all
 * current ids, because saving the form takes away whatever its lists don't name.
 */
export const shownScopes = (shop: Shop, { scopes = DEFAULT_SCOPES }: Pick<Staff, 'scopes'>): Scopes => ({ ...billsIn(shop), ...scopes })

/** Returns a staff member's scopes. `undefined`: they may handle everything, like the super administrator. */
const scopesOf = ({ type, scopes }: Pick<Staff, 'type' | 'scopes'>) => (type === 1 ? undefined : scopes)

/** Returns what a staff member may handle of each kind: these ids, or "all", which includes future ones. */
function partsOf(staff: Pick<Staff, 'type' | 'scopes'>): [kind: string, ids: 'all' | number[]][] {
  const scopes = scopesOf(staff) ?? DEFAULT_SCOPES
  const { warehouse_status, warehouse_ids, carry_verification_type, carry_id } = scopes
  return [
    ['仓库', warehouse_status === 1 ? 'all' : warehouse_status === 0 ? warehouse_ids.map(Number) : []],
    ['自提点', carry_verification_type === 1 ? 'all' : carry_verification_type === 2 ? carry_id.map(Number) : []],
    ...BILLS.map((name): [string, 'all' | number[]] => ['发货单', scopes[name]?.map(Number) ?? 'all']),
  ]
}

/** Returns a kind of which the staff member may handle more than all the others together. `undefined`: there is none. */
export function findExcess(staff: Pick<Staff, 'type' | 'scopes'>, ...others: Pick<Staff, 'type' | 'scopes'>[]): string | undefined {
  const limits = others.map(partsOf)
  return partsOf(staff).find(([, ids], index) => {
    const known = limits.map((parts) => parts[index][1])
    return !known.includes('all') && (ids === 'all' || ids.some((id) => !known.flat().includes(id)))
  })?.[0]
}

/**
 * Returns the scopes to store from a form. A list that names all bills is left out, so that it includes
 * future ones. This takes a user who may handle all of them, or a staff member who already could.
 */
export function readScopes({ shop, staff }: Pick<Call, 'shop' | 'staff'>, form: Scopes, own?: Staff): StoredScopes {
  const { warehouse_status, warehouse_ids, carry_verification_type, carry_id } = form
  const scopes: StoredScopes = { warehouse_status, warehouse_ids, carry_verification_type, carry_id }
  const all = billsIn(shop)
  const holders = own ? [staff, own] : [staff]
  for (const name of BILLS) {
    const ids = form[name].map(Number)
    const isAll = all[name].length ? all[name].every((id) => ids.includes(id)) : own && !own.scopes?.[name]
    if (!isAll || holders.every((holder) => scopesOf(holder)?.[name])) scopes[name] = ids
  }
  const kind = findExcess({ type: 2, scopes }, ...holders)
  if (kind) throw new Refusal(`不能分配超出自己权限的${kind}`)
  return scopes
}

/** Whether the user may handle a warehouse. The next two functions check the same for pick-up points and shipping bills. */
export function canHandleWarehouse({ staff }: Pick<Call, 'staff'>, id: number): boolean {
  const { warehouse_status, warehouse_ids } = scopesOf(staff) ?? DEFAULT_SCOPES
  return warehouse_status === 1 || (warehouse_status === 0 && warehouse_ids.map(Number).includes(id))
}

export function canHandlePickupPoint({ staff }: Call, { carry_id }: Pick<StoredOrder, 'carry_id'>): boolean {
  const { carry_verification_type, carry_id: own } = scopesOf(staff) ?? DEFAULT_SCOPES
  return carry_verification_type === 1 || (carry_verification_type === 2 && own.map(Number).includes(Number(carry_id)))
}

function canHandleBill({ shop, staff }: Call, { split_type, split_value }: StoredShipBill): boolean {
  const scopes = scopesOf(staff)
  // Staff can only be limited by what the shop splits its orders by. All other bills are open to everybody.
  if (!scopes || !shop.info.order_split_type.map(Number).includes(split_type)) return true
  const lists = [scopes.split_warehouse_id, scopes.split_supplier_id, scopes.split_brand_id, scopes.split_category_id, scopes.split_type_id]
  return lists[split_type - 1]?.map(Number).includes(split_value) ?? true
}

type ShopPart = Partial<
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

/** For each table, the request parameters that name its rows, and the field that each of them refers to. */
const ROW_KEYS: Record<string, Record<string, string>> = {
  ...Object.fromEntries(
    Object.values(DOCUMENTS).flatMap((kind) =>
      'table' in kind ? [[kind.table, { [kind.key]: kind.key, [kind.number]: kind.number }]] : [],
    ),
  ),
  warehouses: { warehouse_id: 'warehouse_id', out_warehouse_id: 'warehouse_id' },
}
ROW_KEYS.shipBills.ship_bill_ids = 'ship_bill_id'

function namesForeignRows(params: Record<string, unknown>, shop: Shop, part: ShopPart): boolean {
  const asked = { ...params, ...(params.basic as object) } as Record<string, unknown>
  return Object.entries(part).some(([table, own]) =>
    Object.entries(ROW_KEYS[table] ?? {}).some(([param, field]) => {
      const named = [asked[param]].flat().map(String)
      const rows = shop[table as keyof ShopPart] as object[]
      return (
        asked[param] !== undefined &&
        rows.some((row) => named.includes(String(row[field as keyof object])) && !(own as object[]).includes(row))
      )
    }),
  )
}

/** Wraps routes, so that they show and change only the part of the shop that the user may handle. */
const limitRoutes =
  (partOf: (call: Call, route: ServerRoute) => ShopPart) =>
  (routes: ServerRoute[]): ServerRoute[] =>
    routes.map((route) => ({
      ...route,
      handler(params, call) {
        if (!scopesOf(call.staff)) return route.handler(params, call)
        const part = partOf(call, route)
        if (route.method === 'GET') return route.handler(params, { ...call, shop: { ...call.shop, ...part } })
        if (namesForeignRows(params, call.shop, part)) throw new Refusal('没有权限')
        return route.handler(params, call)
      },
    }))

export const ownWarehouses = limitRoutes((call, { method, path }) => {
  const { shop } = call
  const isOwn = ({ warehouse_id }: { warehouse_id: number }) => canHandleWarehouse(call, warehouse_id)
  // Both warehouses see a transfer, but only the one that receives the goods may put them in. Everything else is up to the sender.
  const sides =
    method === 'GET'
      ? (['out_warehouse_id', 'in_warehouse_id'] as const)
      : path.endsWith('InStock')
        ? (['in_warehouse_id'] as const)
        : (['out_warehouse_id'] as const)
  return {
    // Other pages need all warehouses: documents name them, transfers go to them, and staff are assigned to them.
    ...((method === 'POST' || (path.startsWith('/warehouse/') && path !== warehouseListAll.path)) && {
      warehouses: shop.warehouses.filter(isOwn),
    }),
    stock: shop.stock.filter(isOwn),
    batches: shop.batches.filter(isOwn),
    stockDocs: shop.stockDocs.filter(isOwn),
    counts: shop.counts.filter(isOwn),
    replenishments: shop.replenishments.filter(isOwn),
    transfers: shop.transfers.filter((row) => sides.some((side) => canHandleWarehouse(call, row[side]))),
  }
})

export const ownBills = limitRoutes((call) => ({ shipBills: call.shop.shipBills.filter((bill) => canHandleBill(call, bill)) }))

/** Limits purchases and purchase returns to the user's warehouses. Those that have no warehouse yet are open to everybody. */
export const ownPurchases = limitRoutes((call) => {
  const isOwn = ({ warehouse_id }: { warehouse_id: number | '' }) => !Number(warehouse_id) || canHandleWarehouse(call, Number(warehouse_id))
  const purchaseReturns = call.shop.purchaseReturns.filter(isOwn)
  // A return shows its purchase, even if that was meant for another warehouse.
  const returned = new Set(purchaseReturns.map((row) => row.purchase_id))
  return { purchaseReturns, purchases: call.shop.purchases.filter((row) => isOwn(row) || returned.has(row.purchase_id)) }
})
