import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { initialValues, type CustomField, type FieldValues } from '@/features/fields/field'
import { useUserStore } from '@/features/session/user.store'
import { fieldWholesaler } from './customer.api'

export const useCustomerStore = defineStore('customer', () => {
  /** The custom fields that the shop has defined for customers. */
  const wholesalerField = shallowRef<CustomField[]>([])
  const wholesalerFieldOpenStatus = computed(() => useUserStore().fieldOpenStatus && wholesalerField.value.length > 0)

  async function getWholesalerField(): Promise<void> {
    wholesalerField.value = (await fieldWholesaler({}, { hideMsg: true })).data
  }

  /** Loads a record and adds start values for its custom fields. If their definitions can't be loaded, the record is returned as it is. */
  async function withFields<T extends { field_list: FieldValues }>(record: Promise<T>): Promise<T> {
    const [form] = await Promise.all([record, getWholesalerField().catch(() => {})])
    return wholesalerFieldOpenStatus.value ? { ...form, field_list: initialValues(wholesalerField.value, form.field_list) } : form
  }

  return { withFields, wholesalerField, wholesalerFieldOpenStatus, getWholesalerField }
})
