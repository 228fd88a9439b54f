import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { startValues, type CustomField, type FieldValues } from '@/features/fields/field'
import { useUserStore } from '@/features/session/user.store'
import { fieldWholesaler } from './customer.api'

export const useCustomerStore = defineStore('customer', () => {
  /** The shop's own fields of its customers. */
  const wholesalerField = shallowRef<CustomField[]>([])
  const wholesalerFieldOpenStatus = computed(() => useUserStore().fieldOpenStatus && wholesalerField.value.length > 0)

  async function getWholesalerField(): Promise<void> {
    wholesalerField.value = (await fieldWholesaler({}, { hideMsg: true })).data
  }

  /** The fields as a form begins with them. Without their definitions, for a moment, it goes on as it is. */
  async function startFields(held: FieldValues): Promise<FieldValues> {
    await getWholesalerField().catch(() => {})
    return wholesalerFieldOpenStatus.value ? startValues(wholesalerField.value, held) : held
  }

  return { startFields, wholesalerField, wholesalerFieldOpenStatus, getWholesalerField }
})
