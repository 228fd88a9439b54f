import { multiply, plain, quantity, subtract, toNumber, type Quantity } from '@/common/money'
import { baseUnits, unitAt } from '@/common/units'
import { manageDocuments } from '@/features/document/manageDocuments'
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

/**
 * Returns the quantity that would bring the stock up to its safety level. It is below 0 if there is more than that, and 0 if a
 * figure is unknown.
 */
export function suggestedQuantity({ stock_safe, stock, transit_number }: StockLine, decimals = 2): Quantity {
  if (![stock_safe, stock, transit_number].every(isKnown)) return quantity(0)
  const missing = subtract(subtract(stock_safe, stock), transit_number)
  // Halves are rounded up, also below 0: -2.5 becomes -2.
  return quantity(Math.round(toNumber(multiply(missing, 10 ** decimals))) / 10 ** decimals)
}

/** Formats a stock quantity: "5瓶". Stock is always shown in base units, whatever the unit of the line. */
export const inStockUnit = (line: StockLine, total: Quantity | undefined) => plain(total) + (unitAt(line, 1)?.name ?? line.unit_name ?? '')

/** Converts a line into base units, because replenishments are stored with quantities and prices in base units only. */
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
    // Includes goods that the warehouse has never had.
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

export const replenishments = manageDocuments(replenishment)
/** For editing saved replenishments: only their lines can have batches. */
export const storedReplenishments = manageDocuments({
  ...replenishment,
  entry: { ...replenishment.entry, edits: { unit: true, batch: 'any' } },
})
