import { computed, shallowReactive } from 'vue'
import { compare, isZero, money } from '@/common/money'
import type { DocumentLine } from '@/features/document/lines/line'
import { toast } from '@/kit/toast'
import { bookFigures, followBooks } from './books'
import type { EntryRules } from './kind'

/** the most lines that one document takes */
export const MOST_LINES = 200

/** The lines chosen in a goods picker, with those already in the document. Components re-render only for the line that they show. */
export function usePicking<L extends DocumentLine>(
  held: L[],
  { keyOf = skuOf, edits, book }: Pick<EntryRules<any, L>, 'keyOf' | 'edits' | 'book'>,
  onChange = (_lines: L[]): void => {},
) {
  const lines = shallowReactive(new Map<string, L>())
  for (const line of held) {
    let key = keyOf(line)
    // A stored document may hold the same goods twice.
    while (lines.has(key)) key += '+'
    lines.set(key, line)
  }

  const figures = bookFigures(book, write)
  function write(line: L, changed: L): void {
    const key = keyOf(line)
    if (lines.get(key) !== line) return
    lines.set(key, changed)
    onChange([...lines.values()])
  }

  return {
    lines,
    settled: figures.settled,
    /** Stock counts only: updates counted lines when their goods have been loaded again with another stock. */
    meet(offers: L[]): void {
      for (const offer of book ? offers : []) {
        const line = lines.get(keyOf(offer))
        if (line && !line.awaitsBooks && compare(line.stock, offer.stock)) write(line, followBooks(line, offer.stock))
      }
    },
    isFull: computed(() => lines.size >= MOST_LINES),
    /** Returns the chosen line for an offer, or the offer itself if it isn't chosen. */
    lineOf: (offer: L): L => lines.get(keyOf(offer)) ?? offer,
    has: (offer: L) => lines.has(keyOf(offer)),

    /** Adds or updates a line. Quantity 0 removes it, unless the kind allows 0. */
    take(line: L): void {
      const key = keyOf(line)
      if (isZero(line.total) && !edits.zero) lines.delete(key)
      else if (!lines.has(key) && lines.size >= MOST_LINES) return toast(`单次最多选择${MOST_LINES}个商品!`)
      else lines.set(key, figures.enter(line.is_gift === 1 ? { ...line, total_fee: money(0) } : line))
      onChange([...lines.values()])
    },
    drop(line: L): void {
      lines.delete(keyOf(line))
      onChange([...lines.values()])
    },
  }
}

export const skuOf = ({ item_sku_id }: DocumentLine) => String(item_sku_id)

export type Picking<L extends DocumentLine> = ReturnType<typeof usePicking<L>>
