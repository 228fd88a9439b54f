import { changeNumMoneyToChinese } from '@/common/capitals'
import { yuan, money } from '@/common/money'
import { markup, Markup } from './markup'

/** Rows of sums below a table. `columns` are the fields of its columns, in their order on paper. */

const BLANK = new Markup('&nbsp;')
export const cell = (content: unknown, span = 1) => markup`<td colspan="${span}">${content ?? BLANK}</td>`
export const leftCell = (content: unknown, span = 1) => markup`<td colspan="${span}" class="left">${content}</td>`

/** An amount in words, rounded first. */
export const inWords = (amount: unknown) => changeNumMoneyToChinese(yuan(money(amount)))

/** What stands under which column; the others stay blank. */
export const row = (columns: string[], values: Record<string, unknown>) => markup`<tr>${columns.map((field) => cell(values[field]))}</tr>`

/** Sums under their columns, and in the room before the first of them what `lead` says. Without any room it isn't said. */
function sumRow(columns: string[], sums: Record<string, unknown>, lead: (room: number) => Markup): Markup {
  const first = columns.findIndex((field) => field in sums)
  const room = first < 0 ? columns.length : first
  return markup`<tr>${room ? lead(room) : ''}${columns.slice(room).map((field) => cell(sums[field]))}</tr>`
}

/** "本页合计" in the first column, as far as there is room for it. */
export const pageRow = (columns: string[], sums: Record<string, unknown>, label: Markup = cell('本页合计')) =>
  sumRow(columns, sums, (room) => markup`${label}${Array.from({ length: room - 1 }, () => cell(undefined))}`)

/** The amount in words across the columns before the first sum. */
export const wordsRow = (columns: string[], sums: Record<string, unknown>, amount: unknown, label = '总计(大写): ') =>
  sumRow(columns, sums, (room) => leftCell(label + inWords(amount), room))

/** The document's remark beside the sums of the page; nothing in a table without any of these columns. */
export const remarkRow = (columns: string[], sums: Record<string, unknown>, remark: unknown) =>
  columns.some((field) => field in sums)
    ? sumRow(columns, sums, (room) =>
        room < 3 ? cell('本页合计', room) : markup`${cell('备注:')}${cell(remark, room - 2)}${cell('本页合计')}`,
      )
    : markup``
