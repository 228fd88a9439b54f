import type { Reply } from '@/kit/request'
import type { RecordKind } from '@/kit/records'
import type { Markup } from './markup'
import type { PrintRequest, TemplateType } from './print.api'
import type { PrintLine, PrintRecord } from './record'
import type { Template } from './template'

/** How a kind of document prints. */
export interface PrintKind {
  /** the server's name for its templates */
  template: TemplateType
  /** default template for shops without their own */
  builtIn: Template
  elements: Elements
  load: (ids: string[], otherData: any) => Promise<PrintRecord[]>
  /** Sends the laid out pages of these documents to a network printer. */
  print: (request: PrintRequest, id: string | string[], otherData: any) => Promise<Reply>
  /** the kind of records that printing changes on the server: open pages with such records are refreshed */
  changes?: RecordKind
  /** Prefix of the QR code elements in its templates. Left out: its templates have none. */
  codes?: string
}

/** Everything that a template can show, by the name (`tid`) that templates use for it. */
export type Elements = Record<string, PrintElement>

/** A text with its label, a picture, a table, or a shape whose content comes from the template alone. */
export type PrintElement = Text | { picture: string } | Table | { shape: 'text' | 'image' | 'hline' | 'vline' | 'rect' | 'oval' }

interface Text {
  label: string
  text: (record: PrintRecord) => unknown
}

export interface Table {
  /** the record's field with the rows; default: its goods (`item_info`) */
  rows?: string
  /** Cell content of the columns that print something else than the field of their name. */
  cells: Cells
  footer?: Footer
}

export type Cells = Record<string, (line: PrintLine) => unknown>

/**
 * Creates the rows below a table, such as sums. `page`: the lines on this page, or all lines if the rows are printed only at the
 * end of the table.
 */
export type Footer = (columns: string[], page: PrintLine[], record: PrintRecord) => Markup

/**
 * Adds the prefix of a kind to the names of its elements: `order_sn` becomes `order.order_sn`. Names with a prefix keep it. An
 * element that is only a string is the label of the field with that name.
 */
export const withPrefix = (prefix: string, elements: Record<string, PrintElement | string>): Elements =>
  Object.fromEntries(
    Object.entries(elements).map(([key, element]) => {
      const field = key.slice(key.indexOf('.') + 1)
      return [
        key === field ? `${prefix}.${key}` : key,
        typeof element === 'string' ? { label: element, text: (record) => record[field] } : element,
      ]
    }),
  )

export const pictures = (...fields: string[]): Elements => Object.fromEntries(fields.map((picture) => [picture, { picture }]))

/** Elements that every template can contain. */
export const commonElements: Elements = {
  'order.hline': { shape: 'hline' },
  'order.vline': { shape: 'vline' },
  'order.rect': { shape: 'rect' },
  'testModule.oval': { shape: 'oval' },
  'testModule.text': { shape: 'text' },
  'testModule.image': { shape: 'image' },
}
