import { add, quantity, subtract, type Quantity } from '@/common/money'
import type { DocumentLine } from '@/features/document/lines/line'
import type { EntryRules } from './kind'

/**
 * A line that was counted earlier: what has been sold since is missing on the shelf and in the books alike. Where nobody
 * knows what the books said when it was counted, it stays as it is.
 */
export function followBooks<L extends DocumentLine>(line: L, stock: Quantity | undefined): L {
  if (line.awaitsBooks || stock === undefined || line.stock === undefined) return line
  const total = Number(add(line.total, subtract(stock, line.stock)))
  return { ...line, stock, total: quantity(Math.max(0, total)) }
}

/** How long a user waits for the books, in milliseconds. */
const PATIENCE = 5000

/**
 * A count is held against the books of the moment at which a quantity is entered: `enter` marks the line and asks for
 * that figure, `found` gets the line with it, and `settled` waits for those under way. Where none comes, the line stays
 * marked with the figure that its goods were listed with.
 */
export function bookFigures<L extends DocumentLine>(book: EntryRules<any, L>['book'], found: (line: L, withFigure: L) => void) {
  const due = new Map<L, Promise<void>>()
  async function ask(line: L): Promise<void> {
    // A count goes on without it, so nobody needs to hear of a failure.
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
