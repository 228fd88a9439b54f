import type { Elements, PrintElement, Table } from '../catalogue'
import { markup, pictureAddress } from '../markup'
import type { PrintLine, PrintRecord } from '../record'
import type { Column, Panel, PlacedOptions, Template } from '../template'
import { splitRows } from './splitRows'
import { paperName } from './html'

/** Pixels per point. */
export const POINT = 96 / 72
/** Tolerance in points, because templates don't align their elements exactly. */
const ROUNDING = 1

interface Part {
  options: PlacedOptions
  node: HTMLElement
  /** only for tables */
  table?: PrintedTable
}

interface PrintedTable extends Table {
  columns: string[]
  lines: PrintLine[]
}

/** Appends a document to the sheet, on as many pages as it needs, and adds the page numbers. */
export function layOutDocument(sheet: Document, { panels }: Template, elements: Elements, record: PrintRecord): void {
  const pages = panels.flatMap((panel) => layOutPanel(sheet, panel, elements, record).map((page) => ({ page, panel })))
  pages.forEach(({ page, panel }, at) => {
    const number = createNode(sheet, 'div', 'number', { left: panel.paperNumberLeft, top: panel.paperNumberTop })
    number.textContent = `${at + 1}/${pages.length}`
    page.append(number)
    page.style.setProperty('page', paperName(panels.indexOf(panel)))
  })
}

/** Returns the texts that a document prints, without their positions. Comparing them shows whether two versions would print the same. */
export const textOf = ({ panels }: Template, elements: Elements, record: PrintRecord): string =>
  panels
    .flatMap(({ printElements }) => printElements)
    .map(({ tid, options }) => {
      const element = elements[tid]
      if (!element || 'picture' in element) return ''
      return 'cells' in element ? drawTable(element, options, record).text : contentOf(element, options, record)[1]
    })
    .join('\n')

function layOutPanel(sheet: Document, panel: Panel, elements: Elements, record: PrintRecord): HTMLElement[] {
  const newPage = () => {
    const page = sheet.createElement('div')
    page.className = 'page'
    Object.assign(page.style, { width: `${panel.width}mm`, height: `${panel.height}mm`, fontFamily: panel.fontFamily ?? '' })
    sheet.body.append(page)
    return page
  }
  const pages = [newPage()]
  const parts = [...panel.printElements]
    .sort((a, b) => a.options.top - b.options.top || a.options.left - b.options.left)
    .flatMap(({ tid, options }) => createPart(sheet, elements[tid], options, record) ?? [])
  for (const part of parts) if (!part.table && part.node.className === 'text') widen(part, parts, panel)
  pages[0].append(...parts.map(({ node }) => node))
  // Heights depend on the text. All are read before anything moves, so that the browser lays the page out once.
  const heights = parts.map(({ node, table }) => (table ? tableHeights(node as HTMLTableElement) : heightOf(node)))

  const paper = (panel.height / 25.4) * 72
  /**
   * Top of the content on further pages. Printers can't print on the edge of the paper, so it is at least the top margin of the
   * first page.
   */
  const contentTop = Math.max(panel.paperHeader, Math.min(...panel.printElements.map(({ options }) => options.top)))
  // Rows must not overlap the page number.
  const contentBottom = Math.min(panel.paperFooter, panel.paperNumberTop)
  /**
   * Bottom edges of what is already laid out. Elements further down the template keep their distance to them. Edges before the last
   * anchor, which is the end of a table or the start of a page, no longer count.
   */
  const bottomEdges = [{ design: 0, page: 0, top: 0, isAnchor: true }]
  const positionOf = (design: number) => {
    const edgesAbove = bottomEdges.filter((other) => other.design <= design + ROUNDING)
    const from = edgesAbove.findLastIndex(({ isAnchor }) => isAnchor)
    const { page } = edgesAbove[from]
    return {
      page,
      top: Math.max(...edgesAbove.slice(from).flatMap((other) => (other.page === page ? other.top + design - other.design : []))),
    }
  }
  const pageAt = (number: number) => (pages[number] ??= newPage())

  parts.forEach(({ options, node, table }, at) => {
    const bottom = options.top + options.height
    let { page, top } = positionOf(options.top)
    if (table) {
      const { head, rows, foot } = heights[at] as ReturnType<typeof tableHeights>
      const repeat = options.tableFooterRepeat
      const rowCounts = splitRows(rows, {
        first: contentBottom - top,
        next: contentBottom - contentTop,
        head,
        foot,
        sums: repeat === 'last' ? 'last' : 'every',
      })
      const tables = splitTable(node as HTMLTableElement, rowCounts, table, record, repeat === 'last')
      tables.forEach((part, number) => {
        part.style.top = `${number ? contentTop : top}pt`
        if (part.tBodies[0].rows.length || tables.length === 1) pageAt(page + number).append(part)
        else part.remove()
      })
      const last = rowCounts.at(-1)!
      const height = head + rows.slice(rows.length - last).reduce((sum, row) => sum + row, 0) + foot
      page += rowCounts.length - 1
      bottomEdges.push({ design: bottom, page, top: (rowCounts.length > 1 ? contentTop : top) + height, isAnchor: true })
      return
    }
    const isText = node.className === 'text'
    const height = isText ? Math.max(options.height, heights[at] as number) : options.height
    // An element that the template places at the very bottom of the paper may stay there, even below `contentBottom`.
    if (top + height > Math.max(contentBottom, Math.min(bottom, paper)) + ROUNDING && top > contentTop) {
      page++
      top = contentTop
      bottomEdges.push({ design: options.top, page, top, isAnchor: true })
    }
    node.style.top = `${top}pt`
    pageAt(page).append(node)
    if (isText) bottomEdges.push({ design: bottom, page, top: top + height, isAnchor: false })
    else if (node.className !== 'image') {
      // Frames grow with the content inside them.
      const below = positionOf(bottom)
      if (below.page === page && below.top > top) node.style.height = `${below.top - top}pt`
    }
  })
  return pages
}

const heightOf = (node: Element) => node.getBoundingClientRect().height / POINT

function tableHeights(table: HTMLTableElement) {
  const rows = Array.from(table.tBodies[0].rows, heightOf)
  return { head: heightOf(table.tHead!), rows, foot: table.tFoot ? heightOf(table.tFoot) : 0 }
}

// ——— elements ———

function createNode(sheet: Document, tag: string, name: string, options: Partial<PlacedOptions>): HTMLElement {
  const node = sheet.createElement(tag)
  node.className = name
  for (const side of ['left', 'top', 'width', 'height'] as const) if (options[side] !== undefined) node.style[side] = `${options[side]}pt`
  for (const style of STYLES) {
    const value = options[style]
    if (value !== undefined) node.style[style] = typeof value === 'number' && LENGTHS.includes(style) ? `${value}pt` : String(value)
  }
  return node
}
const LENGTHS: string[] = ['fontSize', 'lineHeight', 'letterSpacing']
const STYLES = [
  'fontFamily',
  'fontSize',
  'fontWeight',
  'fontStyle',
  'lineHeight',
  'letterSpacing',
  'textAlign',
  'textDecoration',
  'color',
  'backgroundColor',
] as const

function createPart(sheet: Document, element: PrintElement | undefined, options: PlacedOptions, record: PrintRecord): Part | undefined {
  if (!element) return
  if ('cells' in element) return createTable(sheet, element, options, record)
  const [kind, content] = contentOf(element, options, record)
  const node = createNode(sheet, kind === 'image' ? 'img' : 'div', kind, options)
  if (kind === 'image') {
    const src = pictureAddress(content)
    if (!src) return
    Object.assign(node, { src, alt: '' })
  } else if (kind === 'text') {
    node.textContent = String(content)
    node.style.height = ''
    node.style.minHeight = `${options.height}pt`
  }
  return { options, node }
}

function contentOf(element: Exclude<PrintElement, Table>, options: PlacedOptions, record: PrintRecord): [kind: string, content: unknown] {
  if ('shape' in element) return [element.shape, element.shape === 'text' ? (options.title ?? '') : options.src]
  if ('picture' in element) return ['image', record[element.picture]]
  const value = String(element.text(record) ?? '')
  return ['text', options.hideTitle ? value : `${options.title ?? element.label}：${value}`]
}

/** Lets a text use the free space to its right before it wraps. */
function widen({ node, options }: Part, parts: Part[], { width }: Panel): void {
  const { left, top, height, textAlign = 'left', backgroundColor } = options
  const right = left + options.width
  if (textAlign !== 'left' || backgroundColor) return
  const beside = parts.filter(
    (other) => other.node !== node && other.options.top < top + height && other.options.top + other.options.height > top,
  )
  const edges = beside
    .flatMap((other) => [other.options.left, other.options.left + other.options.width])
    .filter((edge) => edge > right - ROUNDING)
  const room = Math.min((width / 25.4) * 72 - 15, ...edges) - 3 - left
  Object.assign(node.style, { width: '', minWidth: `${options.width}pt`, maxWidth: `${Math.max(room, options.width)}pt` })
}

// ——— tables ———

const fieldOf = ({ columnId, field }: Column) => columnId ?? field ?? ''

function createTable(sheet: Document, table: Table, options: PlacedOptions, record: PrintRecord): Part {
  const { text, columns, lines } = drawTable(table, options, record)
  const node = createNode(sheet, 'table', '', { ...options, height: undefined })
  node.innerHTML = text
  return { options, node, table: { ...table, columns, lines } }
}

function drawTable(table: Table, options: PlacedOptions, record: PrintRecord) {
  const shown = (options.columns?.[0] ?? []).filter(({ checked }) => checked !== false)
  const columns = shown.map(fieldOf)
  const lines = (record[table.rows ?? 'item_info'] ?? []) as PrintLine[]
  const totalWidth = shown.reduce((sum, { width }) => sum + Number(width), 0)
  const cells = shown.map((column) => ({
    field: fieldOf(column),
    print: table.cells[fieldOf(column)],
    align: column.align === 'center' ? undefined : column.align,
  }))
  const body = lines.map(
    (line) =>
      markup`<tr>${cells.map(({ field, print, align }) => {
        const content = print ? print(line) : line[field]
        return align ? markup`<td style="text-align:${align}">${content}</td>` : markup`<td>${content}</td>`
      })}</tr>`,
  )
  const foot = table.footer && options.tableFooterRepeat !== 'no' ? markup`<tfoot>${table.footer(columns, lines, record)}</tfoot>` : ''
  const { text } =
    markup`<colgroup>${shown.map(({ width }) => markup`<col style="width:${(Number(width) / totalWidth) * 100}%">`)}</colgroup>
<thead><tr>${shown.map(({ title }) => markup`<th>${title}</th>`)}</tr></thead><tbody>${body}</tbody>${foot}`
  return { text, columns, lines }
}

/**
 * Splits a table into one table per page, each with the header. Each page gets its own sums, or with `sumsLast` the last page
 * gets the sums of all rows.
 */
function splitTable(
  table: HTMLTableElement,
  rowCounts: number[],
  { columns, lines, footer }: PrintedTable,
  record: PrintRecord,
  sumsLast: boolean,
): HTMLTableElement[] {
  const rows = Array.from(table.tBodies[0].rows)
  let at = 0
  return rowCounts.map((count, number) => {
    const part = number ? (table.cloneNode() as HTMLTableElement) : table
    if (number) {
      part.append(...[table.querySelector('colgroup')!, table.tHead!].map((shared) => shared.cloneNode(true)))
      part.createTBody().append(...rows.slice(at, at + count))
    }
    const page = lines.slice(at, (at += count))
    if (footer && table.tFoot && rowCounts.length > 1) {
      const foot = number ? part.createTFoot() : part.tFoot!
      if (!sumsLast) foot.innerHTML = footer(columns, page, record).text
      else foot.innerHTML = number < rowCounts.length - 1 ? '' : footer(columns, lines, record).text
    }
    return part
  })
}
