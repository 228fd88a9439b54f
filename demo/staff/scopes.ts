import type { Scopes } from '@/features/staff/worker'
import { warehouseListAll } from '@/features/stock/stock.api'
import { DOCUMENTS } from '../ledger/entry'
import type { StoredOrder } from '../order/tables'
import { Refusal, type Call, type ServerRoute } from '../serve'
import type { StoredShipBill } from '../shipping/tables'
import type { Shop, Staff } from '../world'

const BILLS = ['split_warehouse_id', 'split_supplier_id', 'split_brand_id', 'split_category_id', 'split_type_id'] as const
type Bills = (typeof BILLS)[number]

/** A list of shipping bills that isn't there means all of them, also those to come. */
export type StoredScopes = Omit<Scopes, Bills> & Partial<Pick<Scopes, Bills>>

/** What staff may handle whose record doesn't say. */
export const EVERYTHING: StoredScopes = { warehouse_status: 1, warehouse_ids: [], carry_verification_type: 1, carry_id: [] }

/** All that bills can be of by now. */
const billsIn = ({ warehouses, suppliers, brands, categories, orderSettings }: Shop): Pick<Scopes, Bills> => ({
  split_warehouse_id: warehouses.map((row) => row.warehouse_id),
  split_supplier_id: suppliers.map((row) => row.supplier_id),
  split_brand_id: brands.map((row) => row.brand_id),
  split_category_id: categories.map((row) => row.category_id),
  split_type_id: orderSettings.custom_value_list.map((row) => row.split_type_id),
})

/** A staff member's scopes as his form shows them: what its lists of shipping bills don't name is none of his once it is saved. */
export const shownScopes = (shop: Shop, { scopes = EVERYTHING }: Pick<Staff, 'scopes'>): Scopes => ({ ...billsIn(shop), ...scopes })

/** A super administrator handles everything. */
const scopesOf = ({ type, scopes }: Pick<Staff, 'type' | 'scopes'>) => (type === 1 ? undefined : scopes)

/** What of a kind somebody handles: all of it, also what is to come, or these. */
function partsOf(staff: Pick<Staff, 'type' | 'scopes'>): [kind: string, ids: 'all' | number[]][] {
  const scopes = scopesOf(staff) ?? EVERYTHING
  const { warehouse_status, warehouse_ids, carry_verification_type, carry_id } = scopes
  return [
    ['仓库', warehouse_status === 1 ? 'all' : warehouse_status === 0 ? warehouse_ids.map(Number) : []],
    ['自提点', carry_verification_type === 1 ? 'all' : carry_verification_type === 2 ? carry_id.map(Number) : []],
    ...BILLS.map((name): [string, 'all' | number[]] => ['发货单', scopes[name]?.map(Number) ?? 'all']),
  ]
}

/** What somebody would handle beyond all of these together: a kind of it, or nothing. */
export function beyond(staff: Pick<Staff, 'type' | 'scopes'>, ...others: Pick<Staff, 'type' | 'scopes'>[]): string | undefined {
  const limits = others.map(partsOf)
  return partsOf(staff).find(([, ids], index) => {
    const known = limits.map((parts) => parts[index][1])
    return !known.includes('all') && (ids === 'all' || ids.some((id) => !known.flat().includes(id)))
  })?.[0]
}

/** The scopes that a form gives. A list that names all bills of its kind is left out, for those who may give them all. */
export function givenScopes({ shop, staff }: Pick<Call, 'shop' | 'staff'>, form: Scopes, own?: Staff): StoredScopes {
  const { warehouse_status, warehouse_ids, carry_verification_type, carry_id } = form
  const scopes: StoredScopes = { warehouse_status, warehouse_ids, carry_verification_type, carry_id }
  const all = billsIn(shop)
  const holders = own ? [staff, own] : [staff]
  for (const name of BILLS) {
    const ids = form[name].map(Number)
    const isAll = all[name].length ? all[name].every((id) => ids.includes(id)) : own && !own.scopes?.[name]
    if (!isAll || holders.every((holder) => scopesOf(holder)?.[name])) scopes[name] = ids
  }
  const kind = beyond({ type: 2, scopes }, ...holders)
  if (kind) throw new Refusal(`不能分配超出自己权限的${kind}`)
  return scopes
}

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
  return lists[split_type - 1]?.map(Number).includes(split_value) ?? true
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
