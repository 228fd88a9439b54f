import { multiply, plain, quantity, subtract, toNumber, type Quantity } from '@/common/money'
import { baseUnits, unitAt } from '@/common/units'
import { documentEntries } from '@/features/document/entries'
import type { EnteredKind } from '@/features/document/kind'
import { stockItemList } from './putin.api'
import { addReplenish } from './replenish.api'
import { blankHead, type StockHead } from './stockIn'
import { atCost, offerOf, type StockLine } from './stockLine'
import { storedReplenishment } from './stored'

interface ReplenishHead extends StockHead {
  supplier_id: number | ''
  supplier_name: string
}

const isKnown = (figure?: Quantity) => figure !== undefined && figure !== null

/** What would bring the stock up to its safety level: below 0 where there is more, 0 where one of its figures isn't known. */
export function suggested({ stock_safe, stock, transit_number }: StockLine, decimals = 2): Quantity {
  if (![stock_safe, stock, transit_number].every(isKnown)) return quantity(0)
  const missing = subtract(subtract(stock_safe, stock), transit_number)
  // Halves go up, below 0 too.
  return quantity(Math.round(toNumber(multiply(missing, 10 ** decimals))) / 10 ** decimals)
}

/** "5瓶": stock is told in base units, whatever the line is counted in. */
export const inStockUnit = (line: StockLine, total: Quantity | undefined) => plain(total) + (unitAt(line, 1)?.name ?? line.unit_name ?? '')

/** The document counts, and has its prices, in base units alone. */
export function inBaseUnits(line: StockLine): StockLine {
  const base = unitAt(line, 1)
  if (!base || (line.type_unit ?? 1) === 1) return line
  const counted = { ...line, total: multiply(line.total, baseUnits(line)) }
  return { ...counted, ...atCost.changeUnit(counted, base) }
}

const replenishment: EnteredKind<ReplenishHead, StockLine> = {
  ...storedReplenishment,
  entry: {
    route: 'pages/stock/stock-replenish/replenish-add/index',
    right: 'stock_replenish',
    blank: () => ({ ...blankHead(), supplier_id: '', supplier_name: '' }),
    // Also what the warehouse has never held.
    goods: ({ warehouse_id }) => ({ list: stockItemList, query: { warehouse_id } }),
    offers: (goods) => [offerOf(goods)],
    lines: atCost,
    edits: { unit: true },
    send: ({ warehouse_id, buyer_id, supplier_id, remark, image }, lines) =>
      addReplenish({
        basic: { warehouse_id, buyer_id, supplier_id, remark },
        image,
        item_info: lines.map(inBaseUnits).map(({ item_id, item_sku_id, total }) => ({ item_id, item_sku_id, total })),
      }),
  },
}

export const replenishments = documentEntries(replenishment)
/** Its goods get their batches once it is stored. */
export const storedReplenishments = documentEntries({
  ...replenishment,
  entry: { ...replenishment.entry, edits: { unit: true, batch: 'any' } },
})
