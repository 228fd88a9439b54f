/** How a kind of document stands on paper. Lengths are in points, but for the size of the paper. */
export interface Template {
  panels: Panel[]
}

/** A sheet and those that follow it when its tables are long. */
export interface Panel {
  /** of the paper, in mm */
  width: number
  height: number
  /** where the printable part of every further page begins, and where that of each ends */
  paperHeader: number
  paperFooter: number
  /** where the number of the page stands */
  paperNumberLeft: number
  paperNumberTop: number
  fontFamily?: string
  printElements: Placed[]
}

/** An element of the kind's catalogue with its place and its looks. */
export interface Placed {
  tid: string
  options: PlacedOptions
}

export interface PlacedOptions {
  left: number
  top: number
  width: number
  height: number
  /** in the place of the catalogue's label */
  title?: string
  hideTitle?: boolean
  /** a picture of the template's own */
  src?: string
  /** the header rows of a table; the first has its columns */
  columns?: Column[][]
  /** "no" sums, sums behind the "last" row, or, with anything else, below the rows of every page */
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

/** The bar with a document's name, unless a template has it otherwise. */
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

/** The look that documents have while the shop has no template of its own: on A4, with one table of goods. */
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
