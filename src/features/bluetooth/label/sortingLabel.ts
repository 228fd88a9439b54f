import { heightOf, linesOf, type Label, type LabelItem } from '../commands/cpcl'
import type { Size } from '../commands/lines'

/** One field of the sorting label, as the shop has set it. */
export interface SortingLabelField {
  field: string
  label: string
  /** 1 = the field's name is printed before its value */
  showLabel: number
  size: Size
  /** true = the field is printed */
  draggable?: boolean
}

export interface SortingLabelConfig {
  /** 1 = 50 x 30 mm, 2 = 60 x 40 mm, 3 = 80 mm wide */
  paperSettings?: number
  shop_print_config: SortingLabelField[]
}

const SORTING_PAPER: Record<number, [width: number, height: number]> = { 1: [400, 240], 2: [480, 320], 3: [640, 480] }

/**
 * Names may take several lines, so that names with the same beginning can be told apart. The first one in this list gets the
 * free space first.
 */
const NAME_FIELDS = ['item_title', 'wholesaler_name']

const textOf = (value: unknown) => (value === undefined || value === null ? '' : String(value))

/** Returns the label of a sorted line: the fields that are switched on, in their order, with names on as many lines as fit. */
export function sortingLabel({ paperSettings, shop_print_config }: SortingLabelConfig, data: object): Label {
  const [width, height] = SORTING_PAPER[paperSettings ?? 1] ?? SORTING_PAPER[1]
  const paper = { width, height, offset: 16 }
  const values = data as Record<string, unknown>
  const fields = shop_print_config.filter(({ draggable }) => draggable)
  const items = fields.map(({ field, label, showLabel, size }): LabelItem[] => {
    const value = textOf(values[field])
    return [field === 'barcode_name' ? { text: value, isBarcode: true } : { text: showLabel === 1 ? `${label}:${value}` : value, size }]
  })

  let room = height - paper.offset - items.reduce((sum, [item]) => sum + heightOf(item), 0)
  for (const name of NAME_FIELDS) {
    const at = fields.findIndex(({ field }) => field === name)
    if (at < 0) continue
    items[at] = inLines(items[at][0], paper, room)
    room -= (items[at].length - 1) * heightOf(items[at][0])
  }
  return { ...paper, items: items.flat() }
}

/**
 * Splits a text into as many lines as fit into `room` (in dots). The last line keeps the rest of the text: label printers cut it
 * off, but receipt printers print all of it.
 */
function inLines(item: LabelItem, paper: Omit<Label, 'items'>, room: number): LabelItem[] {
  const [text, ...rest] = linesOf(item, paper)
  if (!rest.length || heightOf(item) > room) return [item]
  return [{ ...item, text }, ...inLines({ ...item, text: rest.join('') }, paper, room - heightOf(item))]
}
