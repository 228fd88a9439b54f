import { computed } from 'vue'
import { useOrderSplitSettingsStore } from '@/features/split/orderSplitSettings.store'
import { splitValues } from '@/features/goods/splitValues'
import type { StaffRecord } from './staff'
import type { Option } from '@/ui/options'

const FIELDS = { 1: 'split_warehouse_id', 2: 'split_supplier_id', 3: 'split_brand_id', 4: 'split_category_id', 5: 'split_type_id' } as const
type SplitType = keyof typeof FIELDS

/** Returns the fields for the shipping bills that a staff member may handle: one for each type by which the shop splits orders. */
export function useBillScopes() {
  const split = useOrderSplitSettingsStore()
  return computed(() => {
    const used = (split.order_split_setting.order_split_type ?? []).map(Number)
    return ([1, 2, 3, 4, 5] as SplitType[])
      .filter((type) => used.includes(type))
      .map((type) => ({ type, field: FIELDS[type], caption: split.order_split_static_type[type].label, source: splitValues(type) }))
  })
}

/** Returns the names that the server has sent with a staff record. They are needed for entries that the shop no longer offers. */
export const namesOf = (
  staff: Pick<StaffRecord, 'warehouse_ids_name' | 'carry_list' | 'split_warehouse_list' | 'split_supplier_list'>,
) => ({
  warehouse_ids: staff.warehouse_ids_name.map(({ warehouse_id: value, name: label }): Option => ({ value, label })),
  carry_id: staff.carry_list.map(({ carry_id: value, carry_name: label }): Option => ({ value, label })),
  split_warehouse_id: staff.split_warehouse_list.map(({ warehouse_id: value, name: label }): Option => ({ value, label })),
  split_supplier_id: staff.split_supplier_list.map(({ supplier_id: value, supplier_name: label }): Option => ({ value, label })),
  split_brand_id: [],
  split_category_id: [],
  split_type_id: [],
})
