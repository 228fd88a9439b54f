/** The layout of a kind of document on paper. Lengths are in points, except the size of the paper. */
export interface Template {
  panels: Panel[]
}

/** The layout of one sheet. If its tables are long, they continue on further sheets. */
export interface Panel {
  /** of the paper, in mm */
  width: number
  height: number
  /** top of the content on every page after the first, and bottom of the content on all pages */
  paperHeader: number
  paperFooter: number
  /** position of the page number */
  paperNumberLeft: number
  paperNumberTop: number
  fontFamily?: string
  printElements: PlacedElement[]
}

/** An element with its position and style. `tid` is its name in the `elements` of the print kind. */
export interface PlacedElement {
  tid: string
  options: PlacedOptions
}

export interface PlacedOptions {
  left: number
  top: number
  width: number
  height: number
  /** replaces the default label; for the shape `text`, its content */
  title?: string
  hideTitle?: boolean
  /** URL of a picture that belongs to the template */
  src?: string
  /** header rows of a table; the first one defines its columns */
  columns?: Column[][]
  /** "no" = no sums, "last" = sums after the last row, anything else = sums on every page */
  tableFooterRepeat?: string
  [style: string]: unknown
}

export interface Column {
  /** the field that it shows */
  columnId?: string
  field?: string
  title: string
  /** its share of the table's width */
  width: number
  align?: string
  /** false = not shown */
  checked?: boolean
}

/** Default size and style of the title bar with the document's name. */
const HEADING = {
  width: 555,
  height: 29,
  fontSize: 14,
  fontWeight: '500',
  textAlign: 'center',
  lineHeight: 29,
  hideTitle: true,
  backgroundColor: '#cccccc',
}

type Element = [key: string, left: number, top: number, width?: number, height?: number]
type Columns = Record<string, [title: string, width: number]>

/** Creates the default template, which is used while the shop has none of its own: A4 with one table of goods. */
export const builtIn = (prefix: string, elements: Element[], columns: Columns, { header = 0, footer = 841.89 } = {}): Template => ({
  panels: [
    {
      width: 210,
      height: 297,
      paperHeader: header,
      paperFooter: footer,
      paperNumberLeft: 565,
      paperNumberTop: 819,
      printElements: elements.map(([key, left, top, width = HEADING.width, height = key === 'title' ? HEADING.height : 11]) => ({
        tid: `${prefix}.${key}`,
        options: {
          ...(key === 'title' && HEADING),
          left,
          top,
          width,
          height,
          ...(key === 'item_info' && {
            columns: [Object.entries(columns).map(([columnId, [title, width]]) => ({ columnId, title, width, align: 'center' }))],
          }),
        },
      })),
    },
  ],
})
