import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import type { CustomField } from '@/features/fields/field'
import { useUserStore } from '@/features/session/user.store'
import { customerLevelList, fieldWholesaler } from './customer.api'

export const useCustomerStore = defineStore('customer', () => {
  /** The shop's own fields of its customers. */
  const wholesalerField = shallowRef<CustomField[]>([])
  const wholesalerFieldOpenStatus = computed(() => useUserStore().fieldOpenStatus && wholesalerField.value.length > 0)

  async function getWholesalerField(): Promise<void> {
    wholesalerField.value = (await fieldWholesaler({}, { hideMsg: true })).data
  }

  /** The levels as options; a filter begins with "全部". */
  async function getCustomerLevelList(withAll = true): Promise<{ label: string; value: number }[]> {
    const { data } = await customerLevelList()
    const levels = data.map(({ name, level_id }) => ({ label: name, value: level_id }))
    return withAll ? [{ label: '全部', value: 0 }, ...levels] : levels
  }

  return { wholesalerField, wholesalerFieldOpenStatus, getWholesalerField, getCustomerLevelList }
})
