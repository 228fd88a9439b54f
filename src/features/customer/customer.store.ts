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

  /** A record as its form begins with it. Without the fields' definitions, for a moment, it goes on as it is. */
  async function withFields<T extends { field_list: FieldValues }>(record: Promise<T>): Promise<T> {
    const [form] = await Promise.all([record, getWholesalerField().catch(() => {})])
    return wholesalerFieldOpenStatus.value ? { ...form, field_list: startValues(wholesalerField.value, form.field_list) } : form
  }

  return { withFields, wholesalerField, wholesalerFieldOpenStatus, getWholesalerField }
})
