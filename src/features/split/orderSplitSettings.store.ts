import { defineStore } from 'pinia'
import { computed, shallowRef, watch } from 'vue'
import { useUserStore } from '@/features/session/user.store'
import { orderSplitInfo, type OrderSplitSetting, type SplitMark } from './order_split_settings.api'

/** How the shop splits orders. If the staff record says that it does, the details are requested each time that record is loaded. */
export const useOrderSplitSettingsStore = defineStore(
  'orderSplitSettings',
  () => {
    const user = useUserStore()
    const fromServer = shallowRef<Partial<OrderSplitSetting>>({})

    async function getOrderSplitSetting(): Promise<void> {
      fromServer.value = (await orderSplitInfo({}, { hideMsg: true })).data
    }

    const order_split_status = computed(() => user.shop?.order_split_status === 1)

    const order_split_setting = computed<Partial<OrderSplitSetting>>(() => {
      const { order_split_type, order_merge_status, custom_split_name } = user.shop ?? {}
      const own = { order_split_status: user.shop?.order_split_status, order_split_type, order_merge_status, custom_split_name }
      return order_split_status.value ? { ...own, ...fromServer.value } : own
    })

    /** Split types by number, with the shop's own name for the last. */
    const order_split_static_type = computed<Record<number, { label: string; value: number }>>(() => {
      const labels = ['按仓库', '按供应商', '按品牌', '按分类', `按${order_split_setting.value.custom_split_name || '自定义类型'}`]
      return Object.fromEntries(labels.map((label, index) => [index + 1, { label, value: index + 1 }]))
    })

    /** Returns a text like "按仓库 一号仓". */
    const splitText = ({ split_type, split_value_name }: Partial<SplitMark>) =>
      `${order_split_static_type.value[Number(split_type)]?.label ?? '拆单类型'} ${split_value_name ?? ''}`.trim()

    watch(
      () => user.loadCount,
      () => void (order_split_status.value && getOrderSplitSetting()),
      { immediate: true },
    )

    return { fromServer, order_split_setting, order_split_status, order_split_static_type, splitText }
  },
  { persist: { staff: ['fromServer'] } },
)
