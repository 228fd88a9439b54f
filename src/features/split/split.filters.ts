import type { DrawerFilter } from '@/ui/filters/filters'
import { useOrderSplitSettingsStore } from './orderSplitSettings.store'

const type = { name: '拆单类型', field: 'split_type', options: () => Object.values(useOrderSplitSettingsStore().order_split_static_type) }
const mark = { name: '拆单标记', field: 'split_value', dependsOn: 'split_type', picker: 'pages/commonPage/selectOrderSplit/index' } as const

/** For lists of the parts of split orders. Orders are split only by categories without subcategories. */
export const orderSplitFilterList: DrawerFilter[] = [type, mark]
/** For lists of goods, which can belong to any category. */
export const goodsSplitFilterList: DrawerFilter[] = [type, { ...mark, query: { inner: true } }]
