import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import type { CustomField } from '@/features/fields/field'
import { useUserStore } from '@/features/session/user.store'
import type { GoodsSettings } from './goods'
import { fieldItem, itemRelated } from './goods.api'

/** The shop's settings and custom fields for goods. */
export const useGoodsStore = defineStore('goods', () => {
  const itemsField = shallowRef<CustomField[]>([])
  const relatedInfo = shallowRef<Partial<GoodsSettings>>({})
  const itemFieldOpenStatus = computed(() => useUserStore().fieldOpenStatus && itemsField.value.length > 0)

  async function getItemsField(): Promise<void> {
    itemsField.value = (await fieldItem({}, { hideMsg: true })).data
  }

  async function getItemRelated(): Promise<void> {
    relatedInfo.value = (await itemRelated()).data
  }

  return { itemsField, relatedInfo, itemFieldOpenStatus, getItemsField, getItemRelated }
})
