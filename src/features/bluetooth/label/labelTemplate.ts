import { linesOf, type Label, type LabelItem } from '../commands/cpcl'
import type { Align } from '../commands/lines'
import { addressesOf } from '../receipt/receipt'

/** The captions that are printed before the values, by field. Only fields with a caption are printed. */
export type Captions = Record<string, string>

export interface LabelTemplate {
  panels: Panel[]
}

/** The layout of a label: its size in millimetres, the positions and sizes of its elements in points. */
interface Panel {
  width: number
  height: number
  printElements: { tid: string; field?: string; options: { left?: number; top?: number; height?: number; textAlign?: string } }[]
}

const DOTS_PER_POINT = 203 / 72
const DOTS_PER_MILLIMETRE = 8
/** default height of a text, in points */
const HEIGHT = 11
const ALIGN: Record<string, Align> = { left: 'left', start: 'left', center: 'center' }

const dots = (points: unknown) => Number(points ?? 0) * DOTS_PER_POINT

/** Fills the shop's template with values. Fields without a caption are left out. */
export function fillTemplate(
  { panels: [{ width, height, printElements }] }: LabelTemplate,
  captions: Captions,
  values: Record<string, unknown>,
): Label {
  const paper = { width: width * DOTS_PER_MILLIMETRE, height: height * DOTS_PER_MILLIMETRE }
  const items = printElements.flatMap(({ tid, field, options }): LabelItem[] => {
    const name = field || tid.split('.')[1]
    if (!Object.hasOwn(captions, name)) return []
    const isBarcode = name === 'barcode'
    const left = dots(options.left)
    // An address that doesn't fit on one line loses its region first, so that the house number is still printed.
    const ways = name === 'receiver_address' ? addressesOf(values) : [values[name]]
    const texts = ways.map((value) => (isBarcode ? '' : captions[name]) + String(value ?? ''))
    return [
      {
        text: texts.find((text) => linesOf({ text, left }, paper).length === 1) ?? texts.at(-1)!,
        isBarcode,
        left,
        ...(options.top !== undefined && { top: dots(options.top) }),
        height: dots(options.height ?? HEIGHT),
        align: ALIGN[options.textAlign ?? 'left'] ?? 'right',
      },
    ]
  })
  return { ...paper, items }
}

/** Parses a template from the server. `undefined`: it is empty or can't be read. */
export function readTemplate(text: string): LabelTemplate | undefined {
  try {
    const template = JSON.parse(text) as LabelTemplate
    return template.panels[0].printElements.length ? template : undefined
  } catch {
    return undefined
  }
}
