import { changeNumMoneyToChinese } from '@/common/capitals'
import { yuan, money } from '@/common/money'
import { markup, Markup } from './markup'

/** Rows of sums below a table. `columns` are the fields of its columns, in their order on paper. */

const BLANK = new Markup('&nbsp;')
export const cell = (content: unknown, span = 1) => markup`<td colspan="${span}">${content ?? BLANK}</td>`
export const leftCell = (content: unknown, span = 1) => markup`<td colspan="${span}" class="left">${content}</td>`

/** Returns an amount in Chinese words, rounded first. */
export const inWords = (amount: unknown) => changeNumMoneyToChinese(yuan(money(amount)))

/** Creates a row with these values under their columns. The other cells stay blank. */
export const row = (columns: string[], values: Record<string, unknown>) => markup`<tr>${columns.map((field) => cell(values[field]))}</tr>`

/**
 * Creates a row with sums under their columns. `lead` fills the columns before the first sum (`room`: their number) and isn't
 * called if there are none.
 */
function sumRow(columns: string[], sums: Record<string, unknown>, lead: (room: number) => Markup): Markup {
  const first = columns.findIndex((field) => field in sums)
  const room = first < 0 ? columns.length : first
  return markup`<tr>${room ? lead(room) : ''}${columns.slice(room).map((field) => cell(sums[field]))}</tr>`
}

/** Creates a row of sums with "本页合计" in the first column. The label is left out if that column has a sum itself. */
export const pageRow = (columns: string[], sums: Record<string, unknown>, label: Markup = cell('本页合计')) =>
  sumRow(columns, sums, (room) => markup`${label}${Array.from({ length: room - 1 }, () => cell(undefined))}`)

/** Creates a row of sums with an amount in words in the columns before them. */
export const wordsRow = (columns: string[], sums: Record<string, unknown>, amount: unknown, label = '总计(大写): ') =>
  sumRow(columns, sums, (room) => leftCell(label + inWords(amount), room))

/** Creates a row with the document's remark and the sums of the page. Empty if the table has none of the summed columns. */
export const remarkRow = (columns: string[], sums: Record<string, unknown>, remark: unknown) =>
  columns.some((field) => field in sums)
    ? sumRow(columns, sums, (room) =>
        room < 3 ? cell('本页合计', room) : markup`${cell('备注:')}${cell(remark, room - 2)}${cell('本页合计')}`,
      )
    : markup``
