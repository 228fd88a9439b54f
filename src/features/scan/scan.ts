import { add, compare, divide, multiply, quantity } from '@/common/money'
import { AUXILIARY_UNIT, barcodesOf, baseUnits, sizeOf, unitAt, type InUnits } from '@/common/units'
import { updateBookQuantity } from '@/features/document/bookQuantities'
import type { OpenDocument } from '@/features/document/openDocuments'
import { skuOf } from '@/features/document/picking'
import type { DocumentLine } from '@/features/document/lines/line'
import type { PerUnit } from '@/features/goods/goods'

/** A line of the scanning page, and the document's line that it replaces (`replaced`). */
export interface Scanned<L extends DocumentLine = DocumentLine> {
  line: L
  replaced?: L
  /** current stock in the warehouse */
  stock?: L['stock']
}

/** Returns the `type_unit` of the unit that has this barcode; 0 if none has it. */
const unitOf = (goods: Partial<PerUnit>, code: string) => barcodesOf(goods).indexOf(code) + 1

/** A search for a code finds all specifications of the goods. Returns only those that have the code, or all if none has it. */
export function filterByCode<G extends Partial<PerUnit> & { sku_sn?: string }>(found: G[], code: string): G[] {
  const matches = found.filter((goods) => [...barcodesOf(goods), goods.sku_sn].includes(code))
  return matches.length ? matches : found
}

/**
 * Adds scanned goods to the lines of the scanning page. If they were scanned before, their quantity increases by one. Otherwise the
 * document's line for them is shown, or a new line if it has none. Lines at a special price are left alone: the scanned goods get
 * another line at the normal price.
 */
export function addScanned<L extends DocumentLine>(
  rows: Scanned<L>[],
  goods: Partial<PerUnit> & Pick<InUnits, 'unit_info'>,
  code: string,
  { doc, documentLines, isGift = false, decimals }: { doc: OpenDocument<any, L>; documentLines: L[]; isGift?: boolean; decimals: number },
): Scanned<L>[] {
  const { offers, lines, loadBookQuantity, fit = (wanted) => wanted } = doc.kind.entry
  const offered = offers(goods, doc.head, isGift)
  const unit = unitOf(goods, code)
  const offer = offered.find(({ type_unit }) => type_unit === unit) ?? offered[0]
  /** Lines without units, as in stock counts, are in base units. */
  const one = offer.unit_info ? quantity(1) : sizeOf(unitAt(goods, unit))
  const withTotal = (line: L, total: L['total']) => ({ ...line, ...lines.changeTotal(line, fit(total, line, doc), decimals) })

  /** Adds one scanned unit: a carton adds, say, 12 to a line of pieces; a piece turns a line of cartons into a line of pieces. */
  function addOne(line: L): L {
    const scanned = line.unit_info?.find(({ type_unit }) => type_unit === unit)
    const step = scanned && line.type_unit !== AUXILIARY_UNIT ? divide(sizeOf(scanned), baseUnits(line)) : one
    if (!scanned || compare(step, 1) >= 0) return withTotal(line, add(line.total, step))
    const inPieces = { ...line, ...lines.changeUnit(line, scanned) }
    return withTotal(inPieces, add(multiply(line.total, divide(baseUnits(line), sizeOf(scanned))), quantity(1)))
  }

  const isSame = (line: L) =>
    skuOf(line) === skuOf(offer) && line.is_bargain !== 1 && (!unit || offered.length === 1 || (line.type_unit || 1) === offer.type_unit)
  const existingRow = rows.find(({ line }) => isSame(line))
  const withCurrentStock = (line: L) => (loadBookQuantity ? updateBookQuantity(line, offer.stock) : line)
  if (existingRow)
    return rows.map((row) =>
      row === existingRow
        ? { ...row, line: addOne(withCurrentStock(row.replaced && !loadBookQuantity ? { ...row.line, stock: row.stock } : row.line)) }
        : row,
    )

  const documentLine = documentLines.findLast(isSame)
  if (documentLine) {
    // The units of `offer` have the prices of this customer or supplier.
    const line = { ...offer, ...documentLine, ...(offer.unit_info && { unit_info: offer.unit_info }) }
    return [
      ...rows,
      { line: withCurrentStock(line), replaced: documentLine, stock: documentLine.inventory_batch_id ? documentLine.stock : offer.stock },
    ]
  }
  const other =
    offered.length === 1 && ![unit, 4].includes(offer.type_unit ?? 1) && offer.unit_info?.find(({ type_unit }) => type_unit === unit)
  return [...rows, { line: withTotal(other ? { ...offer, ...lines.changeUnit(offer, other) } : offer, one) }]
}

/**
 * Returns the document's lines with the scanned ones in place of their old versions. They are added at the end, or at the top if the
 * document has only one line for each specification (no `keyOf`).
 */
export function withScanned<L extends DocumentLine>(documentLines: L[], rows: Scanned<L>[], keyOf?: (line: L) => string): L[] {
  const key = keyOf ?? skuOf
  const isReplaced = (line: L) =>
    rows.some((row) => row.replaced === line || (key(row.line) === key(line) && (!row.replaced || key(row.replaced) !== key(line))))
  const kept = documentLines.filter((line) => !isReplaced(line))
  const scanned = rows.map(({ line }) => line)
  return keyOf ? [...kept, ...scanned] : [...scanned, ...kept]
}
