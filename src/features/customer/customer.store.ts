import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import type { CustomField } from '@/features/fields/field'
import { useUserStore } from '@/features/session/user.store'
import { fieldWholesaler } from './customer.api'

export const useCustomerStore = defineStore('customer', () => {
  /** The shop's own fields of its customers. */
  const wholesalerField = shallowRef<CustomField[]>([])
  const wholesalerFieldOpenStatus = computed(() => useUserStore().fieldOpenStatus && wholesalerField.value.length > 0)

  async function getWholesalerField(): Promise<void> {
    wholesalerField.value = (await fieldWholesaler({}, { hideMsg: true })).data
  }

  return { wholesalerField, wholesalerFieldOpenStatus, getWholesalerField }
})
