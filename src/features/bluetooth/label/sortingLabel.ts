import type { Label, LabelItem } from '../commands/cpcl'
import type { Size } from '../commands/lines'

/** One field of the sorting label, as the shop has set it. */
export interface SortingLabelField {
  field: string
  label: string
  /** 1 = its name stands before the value */
  showLabel: number
  size: Size
  /** Only these print. */
  draggable?: boolean
}

export interface SortingLabelConfig {
  /** 1 = 50 x 30 mm, 2 = 60 x 40 mm, 3 = 80 mm wide */
  paperSettings?: number
  shop_print_config: SortingLabelField[]
}

const SORTING_PAPER: Record<number, [width: number, height: number]> = { 1: [400, 240], 2: [480, 320], 3: [640, 480] }

const textOf = (value: unknown) => (value === undefined || value === null ? '' : String(value))

/** The label of a sorted line: the fields that are switched on, in their order. */
export function sortingLabel({ paperSettings, shop_print_config }: SortingLabelConfig, data: object): Label {
  const [width, height] = SORTING_PAPER[paperSettings ?? 1] ?? SORTING_PAPER[1]
  const values = data as Record<string, unknown>
  const items = shop_print_config
    .filter(({ draggable }) => draggable)
    .map(({ field, label, showLabel, size }): LabelItem => {
      const value = textOf(values[field])
      return field === 'barcode_name' ? { text: value, isBarcode: true } : { text: showLabel === 1 ? `${label}:${value}` : value, size }
    })
  return { width, height, offset: 16, items }
}
