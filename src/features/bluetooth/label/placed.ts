import { linesOf, type Label, type LabelItem } from '../commands/cpcl'
import type { Align } from '../commands/lines'
import { addressesOf } from '../receipt/receipt'

/** What labels of one kind can show: the name of each field, as it stands before the value. */
export type Captions = Record<string, string>

export interface LabelTemplate {
  panels: Panel[]
}

/** A label as the shop has laid it out: its size in millimetres, places and sizes on it in points. */
interface Panel {
  width: number
  height: number
  printElements: { tid: string; field?: string; options: { left?: number; top?: number; height?: number; textAlign?: string } }[]
}

const DOTS_PER_POINT = 203 / 72
const DOTS_PER_MILLIMETRE = 8
/** of a text that the template gives none, in points */
const HEIGHT = 11
const ALIGN: Record<string, Align> = { left: 'left', start: 'left', center: 'center' }

const dots = (points: unknown) => Number(points ?? 0) * DOTS_PER_POINT

/** A label by the shop's template, with what it names of the fields that there are. */
export function placedLabel(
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
    // Where the region takes the room, an address would lose its house number.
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

/** The shop's template, as the server keeps it: nothing when it can't be read. */
export function readTemplate(text: string): LabelTemplate | undefined {
  try {
    const template = JSON.parse(text) as LabelTemplate
    return template.panels[0].printElements.length ? template : undefined
  } catch {
    return undefined
  }
}
