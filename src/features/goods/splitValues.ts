import { brands, categories } from './options'
import { warehouseListAll } from '@/features/stock/stock.api'
import { suppliers } from '@/features/supplier/options'
import { toOptions, type OptionSource } from '@/ui/options'
import { useOrderSplitSettingsStore } from '@/features/split/orderSplitSettings.store'

/**
 * Returns the options that orders can be split by. `type`: 1 = warehouses, 2 = suppliers, 3 = brands, 4 = categories, 5 = the shop's
 * own values. `joint_status`: 1 = only suppliers who ship to customers themselves, -1 = only the others.
 */
export function splitValues(type: number, joint_status?: 1 | -1): OptionSource {
  const own = useOrderSplitSettingsStore().order_split_setting.custom_value_list ?? []
  const sources: Record<number, OptionSource> = {
    1: async () => toOptions((await warehouseListAll()).data, 'warehouse_id'),
    2: () => suppliers(joint_status),
    3: brands,
    4: categories,
    5: own.map((row) => ({ label: row.type_value, value: row.split_type_id })),
  }
  return sources[type] ?? []
}
