import type { Money, Quantity } from '@/common/money'
import type { LabelSettings } from '@/features/sorting/labelConfig'
import type { Threshold } from '@/features/sorting/sorting'
import type { SortingShop } from '@/features/sorting/sorting.api'

export interface SortingTables {
  sorting: {
    threshold: Threshold
    date_type: 1 | 2
    shop: SortingShop
    label: LabelSettings
    groups: SortingGroup[]
    /** the last day for which fresh orders were created */
    day: string
    /** by `order_item_id` */
    sorted: Record<number, Sorted>
  }
}

/** Goods (1) or customers (2) that are sorted together. */
export interface SortingGroup {
  group_id: number
  group_name: string
  type: 1 | 2
  members: number[]
}

/** A sorted line. Its quantities and amount are those that were ordered, before sorting changed them. */
export interface Sorted {
  total: Quantity
  unit_total: Quantity
  total_fee: Money
  sorter_name: string
  isPrinted?: boolean
}
