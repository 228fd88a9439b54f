import type { DrawerFilter } from '@/ui/filters/filters'
import { useOrderSplitSettingsStore } from './orderSplitSettings.store'

/** For lists of what a shop splits its orders by. */
export const orderSplitFilterList: DrawerFilter[] = [
  { name: '拆单类型', field: 'split_type', options: () => Object.values(useOrderSplitSettingsStore().order_split_static_type) },
  {
    name: '拆单标记',
    field: 'split_value',
    of: 'split_type',
    picker: 'pages/commonPage/selectOrderSplit/index',
  },
]
