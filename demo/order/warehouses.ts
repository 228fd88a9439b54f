import { add, compare, isZero, multiply, quantity, subtract, type Quantity } from '@/common/money'
import { pick } from '@/common/pick'
import { salesWarehouses } from '../goods/records'
import type { ActionContext } from '../ledger/documents'
import { stockOf, type Stock } from '../ledger/stock'
import { Refusal } from '../handlers'
import { nextId } from '../world'
import type { PricedLine } from './prices'
import { holdsOf, openTotal } from './refs'
import type { StoredLine } from './tables'

type Place = Pick<StoredLine, 'warehouse_id' | 'item_sku_id'>

/** Keeps track of what the warehouses have left for an order. Goods that were set aside for the order before (`held`) can be used again. */
function freeStock(held: StoredLine[]) {
  const taken = new Map<string, Quantity>()
  const keyOf = ({ warehouse_id, item_sku_id }: Place) => `${warehouse_id}/${item_sku_id}`
  const take = (place: Place, total: Quantity) => void taken.set(keyOf(place), add(taken.get(keyOf(place)), total))
  for (const row of holdsOf(held)) take(row, multiply(row.total, -1))
  return { take, leftOf: (row: Stock) => subtract(row.stock, add(row.locked, taken.get(keyOf(row)))) }
}

/** The fields that say which warehouse delivers a line, and with which shipping bill. */
const DELIVERED = ['warehouse_id', 'split_type', 'split_value', 'split_value_name'] as const
const UNSPLIT = { split_type: undefined, split_value: undefined, split_value_name: undefined }

/**
 * Returns a line of the order with its present warehouse. `undefined`: a warehouse must be found, because the line is new, has
 * grown, or was short and is smaller now.
 */
function keepWarehouse(line: PricedLine, held?: StoredLine): StoredLine | undefined {
  const more = held ? compare(line.unit_total, held.unit_total) : 1
  if (!held || more > 0 || (more < 0 && held.mark_status === 2)) return
  return { ...line, ...pick(DELIVERED, held), order_item_id: held.order_item_id, mark_status: held.mark_status }
}

/** Finds a warehouse for each line. Refuses the order if any goods are short, unless the shop allows negative stock. */
export function findWarehouses({ world, shop }: ActionContext, lines: PricedLine[], former: StoredLine[]): StoredLine[] {
  const places = salesWarehouses(shop).map((row) => row.warehouse_id)
  if (!places.length) throw new Refusal('没有可供下单的仓库，请检查仓库的状态和业务区域')
  const free = freeStock(former)
  const rows = lines.map((line) => {
    const held = former.find((row) => row.order_item_id === line.order_item_id)
    return { line, held, kept: keepWarehouse(line, held) }
  })
  for (const { kept } of rows) if (kept) free.take(kept, openTotal(kept))

  const short: object[] = []
  const stored = rows.map(({ line, held, kept }): StoredLine => {
    if (kept) return kept
    const open = openTotal(line)
    const isReassigned = shop.reassigned.some((row) => row.line.order_item_id === held?.order_item_id)
    // A line that has partly gone out stays with its warehouse. One that was reassigned also stays on its shipping bill.
    const bound = isReassigned || !isZero(line.out_total) ? held?.warehouse_id : undefined
    const [best] = stockOf(shop, line.item_sku_id)
      .filter((row) => places.includes(row.warehouse_id) && (!bound || row.warehouse_id === bound))
      .map((row) => ({ warehouse_id: row.warehouse_id, left: free.leftOf(row) }))
      .sort((a, b) => compare(b.left, a.left))
    const left = best?.left ?? quantity(0)
    // A reassigned line that has grown is short, because its new deliverer has agreed to the old quantity only.
    const hasGrown = isReassigned && compare(line.unit_total, held?.unit_total) > 0
    const isShort = !isZero(open) && (hasGrown || compare(left, open) < 0)
    if (isShort && shop.info.exceed_inventory_stockout !== 1) {
      const error_msg = compare(left, 0) > 0 ? `库存不足，仅剩${Number(left)}` : '已售罄'
      short.push({ item_title: line.item_title, item_sku: line.sku_name, item_sku_sn: line.sku_sn, error_msg })
    }
    const set = {
      ...line,
      ...(isReassigned ? pick(DELIVERED, held!) : UNSPLIT),
      order_item_id: line.order_item_id ?? nextId(world),
      warehouse_id: bound ?? best?.warehouse_id ?? places[0],
      mark_status: isShort ? 2 : 1,
    } as StoredLine
    free.take(set, open)
    return set
  })
  if (short.length) throw new Refusal(short)
  return stored
}
