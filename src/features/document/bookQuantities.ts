import { add, quantity, subtract, type Quantity } from '@/common/money'
import type { DocumentLine } from '@/features/document/lines/line'
import type { EntryRules } from './kind'

/**
 * Updates a counted line to the current book quantity `stock`. The counted quantity changes by the same amount: what was sold
 * since is missing from the shelf, too. If the book quantity at the time of counting is unknown, the line stays as it is.
 */
export function updateBookQuantity<L extends DocumentLine>(line: L, stock: Quantity | undefined): L {
  if (line.awaitsBooks || stock === undefined || line.stock === undefined) return line
  const total = Number(add(line.total, subtract(stock, line.stock)))
  return { ...line, stock, total: quantity(Math.max(0, total)) }
}

/** How long the user waits for book quantities at most, in milliseconds. */
const MAX_WAIT = 5000

/**
 * Loads the book quantity of each counted line at the moment when the user enters its quantity. `load` marks the line and sends
 * the request, `onLoaded` receives the line with the result, and `whenLoaded` waits for requests in flight. If a request fails, the
 * line stays marked and keeps the `stock` that the goods list showed.
 */
export function loadBookQuantities<L extends DocumentLine>(
  loadBookQuantity: EntryRules<any, L>['loadBookQuantity'],
  onLoaded: (line: L, updated: L) => void,
) {
  const pending = new Map<L, Promise<void>>()
  async function request(line: L): Promise<void> {
    // The user can go on counting without it, so a failure isn't reported.
    const stock = await loadBookQuantity!(line, { hideMsg: true, fresh: true }).catch(() => undefined)
    pending.delete(line)
    if (stock !== undefined) onLoaded(line, { ...line, stock, awaitsBooks: undefined })
  }
  return {
    load(line: L): L {
      if (!loadBookQuantity) return line
      const marked = { ...line, awaitsBooks: true }
      pending.set(marked, request(marked))
      return marked
    },
    whenLoaded: () =>
      pending.size ? Promise.race([Promise.all(pending.values()), new Promise((end) => setTimeout(end, MAX_WAIT))]) : undefined,
  }
}
