import { add, quantity, subtract, type Quantity } from '@/common/money'
import type { DocumentLine } from '@/features/document/lines/line'
import type { EntryRules } from './kind'

/** A line that was counted earlier: what has been sold since is missing on the shelf and in the books alike. */
export function followBooks<L extends DocumentLine>(line: L, stock: Quantity | undefined): L {
  if (stock === undefined || line.stock === undefined) return line
  const total = Number(add(line.total, subtract(stock, line.stock)))
  return { ...line, stock, total: quantity(Math.max(0, total)) }
}

/** How long a user waits for the books, in milliseconds. */
const PATIENCE = 5000

/**
 * A count is held against the books of the moment at which a quantity is entered: `enter` asks for that figure, and
 * `settled` waits for those under way. One that doesn't come isn't asked for later: by then goods have been sold that were
 * counted. The line keeps the figure that its goods were listed with.
 */
export function bookFigures<L extends DocumentLine>(book: EntryRules<any, L>['book'], found: (line: L, stock: Quantity) => void) {
  const due = new Map<L, Promise<void>>()
  async function ask(line: L): Promise<void> {
    const stock = await book!(line).catch(() => undefined)
    due.delete(line)
    if (stock !== undefined) found(line, stock)
  }
  return {
    isDue: (line: L) => due.has(line),
    enter: (line: L) => void (book && due.set(line, ask(line))),
    settled: () => (due.size ? Promise.race([Promise.all(due.values()), new Promise((end) => setTimeout(end, PATIENCE))]) : undefined),
  }
}
