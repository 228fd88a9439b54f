import { add, quantity, subtract, type Quantity } from '@/common/money'
import type { DocumentLine } from '@/features/document/lines/line'
import type { EntryRules } from './kind'

/**
 * Updates a counted line to the current book quantity `stock`. The counted quantity changes by the same amount: what was sold
 * since is missing from the shelf, too. If the book quantity at the time of counting is unknown, the line stays as it is.
 */
export function followBooks<L extends DocumentLine>(line: L, stock: Quantity | undefined): L {
  if (line.awaitsBooks || stock === undefined || line.stock === undefined) return line
  const total = Number(add(line.total, subtract(stock, line.stock)))
  return { ...line, stock, total: quantity(Math.max(0, total)) }
}

/** How long the user waits for book quantities at most, in milliseconds. */
const PATIENCE = 5000

/**
 * Loads the book quantity of each counted line at the moment when the user enters its quantity. `enter` marks the line and sends
 * the request, `found` receives the line with the result, and `settled` waits for requests in flight. If a request fails, the
 * line stays marked and keeps the `stock` that the goods list showed.
 */
export function bookFigures<L extends DocumentLine>(book: EntryRules<any, L>['book'], found: (line: L, withFigure: L) => void) {
  const due = new Map<L, Promise<void>>()
  async function ask(line: L): Promise<void> {
    // The user can go on counting without it, so a failure isn't reported.
    const stock = await book!(line, { hideMsg: true, fresh: true }).catch(() => undefined)
    due.delete(line)
    if (stock !== undefined) found(line, { ...line, stock, awaitsBooks: undefined })
  }
  return {
    enter(line: L): L {
      if (!book) return line
      const marked = { ...line, awaitsBooks: true }
      due.set(marked, ask(marked))
      return marked
    },
    settled: () => (due.size ? Promise.race([Promise.all(due.values()), new Promise((end) => setTimeout(end, PATIENCE))]) : undefined),
  }
}
