import { computed, shallowReactive } from 'vue'
import { compare, isZero, money } from '@/common/money'
import type { DocumentLine } from '@/features/document/lines/line'
import { toast } from '@/kit/toast'
import { loadBookQuantities, updateBookQuantity } from './bookQuantities'
import type { EntryRules } from './kind'

/** the most lines that one document takes */
export const MAX_LINES = 200

/** The lines chosen in a goods picker, with those already in the document. Components re-render only for the line that they show. */
export function usePicking<L extends DocumentLine>(
  initialLines: L[],
  { keyOf = skuOf, edits, loadBookQuantity }: Pick<EntryRules<any, L>, 'keyOf' | 'edits' | 'loadBookQuantity'>,
  onChange = (_lines: L[]): void => {},
) {
  const lines = shallowReactive(new Map<string, L>())
  for (const line of initialLines) {
    let key = keyOf(line)
    // A stored document may hold the same goods twice.
    while (lines.has(key)) key += '+'
    lines.set(key, line)
  }

  const bookQuantities = loadBookQuantities(loadBookQuantity, write)
  function write(line: L, changed: L): void {
    const key = keyOf(line)
    if (lines.get(key) !== line) return
    lines.set(key, changed)
    onChange([...lines.values()])
  }

  return {
    lines,
    whenLoaded: bookQuantities.whenLoaded,
    /** Stock counts only: updates counted lines when their goods have been loaded again with another stock. */
    updateStock(offers: L[]): void {
      for (const offer of loadBookQuantity ? offers : []) {
        const line = lines.get(keyOf(offer))
        if (line && !line.awaitsBooks && compare(line.stock, offer.stock)) write(line, updateBookQuantity(line, offer.stock))
      }
    },
    isFull: computed(() => lines.size >= MAX_LINES),
    /** Returns the chosen line for an offer, or the offer itself if it isn't chosen. */
    lineOf: (offer: L): L => lines.get(keyOf(offer)) ?? offer,
    has: (offer: L) => lines.has(keyOf(offer)),

    /** Adds or updates a line. Quantity 0 removes it, unless the kind allows 0. */
    setLine(line: L): void {
      const key = keyOf(line)
      if (isZero(line.total) && !edits.allowsZero) lines.delete(key)
      else if (!lines.has(key) && lines.size >= MAX_LINES) return toast(`单次最多选择${MAX_LINES}个商品!`)
      else lines.set(key, bookQuantities.load(line.is_gift === 1 ? { ...line, total_fee: money(0) } : line))
      onChange([...lines.values()])
    },
    removeLine(line: L): void {
      lines.delete(keyOf(line))
      onChange([...lines.values()])
    },
  }
}

export const skuOf = ({ item_sku_id }: DocumentLine) => String(item_sku_id)

export type Picking<L extends DocumentLine> = ReturnType<typeof usePicking<L>>
