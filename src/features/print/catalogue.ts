import type { Reply } from '@/kit/request'
import type { RecordKind } from '@/kit/records'
import type { Markup } from './markup'
import type { PrintRequest, TemplateType } from './print.api'
import type { PrintLine, PrintRecord } from './record'
import type { Template } from './template'

/** How a kind of document prints. */
export interface PrintKind {
  /** what the server calls one of its templates */
  template: TemplateType
  /** for shops that have none */
  builtIn: Template
  elements: Elements
  load: (ids: string[], otherData: any) => Promise<PrintRecord[]>
  /** Has a printer print the pages of these documents. */
  print: (request: PrintRequest, id: string | string[], otherData: any) => Promise<Reply>
  /** what the server changes with it */
  changes?: RecordKind
  /** Its templates may show codes to scan, under this prefix. */
  codes?: string
}

/** What a template can show, by the names that templates know it by. */
export type Elements = Record<string, PrintElement>

/** A text with its label, a picture, a table, or what only the template itself fills. */
export type PrintElement = Text | { picture: string } | Table | { shape: 'text' | 'image' | 'hline' | 'vline' | 'rect' | 'oval' }

interface Text {
  label: string
  text: (record: PrintRecord) => unknown
}

export interface Table {
  /** the record's rows; left out, its goods */
  rows?: string
  /** Columns that print something else than the field of their name. */
  cells: Cells
  footer?: Footer
}

export type Cells = Record<string, (line: PrintLine) => unknown>

/** The rows below the lines of a page. */
export type Footer = (columns: string[], page: PrintLine[], record: PrintRecord) => Markup

/** Elements by their names within a kind: `order_sn` is `order.order_sn`. A label alone stands for the field of that name. */
export const under = (prefix: string, elements: Record<string, PrintElement | string>): Elements =>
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

/** What every template can hold. */
export const drawnElements: Elements = {
  'order.hline': { shape: 'hline' },
  'order.vline': { shape: 'vline' },
  'order.rect': { shape: 'rect' },
  'testModule.oval': { shape: 'oval' },
  'testModule.text': { shape: 'text' },
  'testModule.image': { shape: 'image' },
}
