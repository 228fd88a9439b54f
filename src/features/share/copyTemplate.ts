import type { CopyTemplate } from '@/features/session/base.api'
import { copyText } from '@/kit/device/share'

type Values = Record<string, unknown>
type Cell = CopyTemplate['header'][number]

export interface CopiedDocument {
  header: Values
  goods: Values[]
  footer: Values
}

/** Copies a document as text, in the form that the shop has set: `copyDocument(config.order_copy, { header, goods, footer })`. */
export function copyDocument(template: CopyTemplate | string, document: CopiedDocument): Promise<boolean> {
  let text = ''
  try {
    text = textOf(template, document)
  } catch {
    // With an invalid template the text stays empty, and `copyText` tells the user that copying failed.
  }
  return copyText(text)
}

export function textOf(template: CopyTemplate | string, document: CopiedDocument): string {
  const { config, ...sections } = typeof template === 'string' ? (JSON.parse(template) as CopyTemplate) : template
  const cellsOf = (cells: Cell[], values: Values) =>
    cells.map((cell) => ({ ...cell, value: String(values[cell.key] || '') })).filter((cell) => cell.value || !config.clearEmpty)

  /** Neighbouring cells with the same `rowId` share a line; neighbouring cells with `include` share one pair of brackets. */
  const goodsRow = (values: Values, index: number) =>
    cellsOf(sections.goods, values)
      .map(({ label, value, rowId, include }, at, cells) => {
        const [before, after] = [cells[at - 1], cells[at + 1]]
        const isNewLine = !rowId || (before && before.rowId !== rowId)
        const number = at === 0 && rowId ? index + 1 : ''
        const [open, close] = include ? [before?.include ? '' : config.include[0], after?.include ? '' : config.include[1]] : ['', '']
        return `${isNewLine ? '\n' : ' '}${open}${label}${number}${config.divider}${value}${close}`
      })
      .join('')
      .trim()

  const texts = config.sort.map((section) =>
    section === 'goods'
      ? document.goods.map(goodsRow).join('\n')
      : cellsOf(sections[section], document[section])
          .flatMap(({ label, value }) => (value ? `${label}${config.divider}${value}` : []))
          .join('\n'),
  )
  return texts.filter(Boolean).join('\n\n')
}
