import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import type { Quantity } from '@/common/money'
import { toast } from '@/kit/toast'
import { mergeFields, type LabelSettings } from './labelConfig'
import * as api from './sorting.api'
import type { SortingLine, Threshold } from './sorting'

/** The shop's settings for sorting. They are stored on the phone, so that work can go on where there is no network. */
export const useSortingStore = defineStore(
  'sorting',
  () => {
    const baseSettings = ref<{ date_type?: number }>({})
    const shopConfig = ref<api.SortingShop>({ company_name: '' })
    const thresholdInfo = ref<Threshold>({})
    const labelPrintConfig = shallowRef<Partial<LabelSettings>>({})
    /** Weighings that were added up for a line. They are kept until the line is sorted or the user discards them. */
    const added = shallowRef<Pick<SortingLine, 'order_item_id' | 'item_sku_id'> & { weighings: Quantity[] }>()

    const getFreshBaseSettings = async () => void (baseSettings.value = (await api.getFreshBaseSettings()).data)
    const getSortingThreshold = async () => void (thresholdInfo.value = (await api.sortingThreshold()).data)
    const getShopConfig = async () => void (shopConfig.value = (await api.getShopConfig()).data)

    /**
     * Loads the saved label with all fields that it could have. If the shop's names for its own attributes can't be loaded, the
     * last known ones are used.
     */
    async function getLabelPrintConfig(): Promise<LabelSettings> {
      const [{ data }] = await Promise.all([api.getShopPrintTag(), getShopConfig().catch(() => {})])
      const { is_print_tag, paperSettings, direction, shop_print_config } = data.shop_print_config_json
      const settings = { is_print_tag, paperSettings, direction, shop_print_config: mergeFields(shop_print_config, shopConfig.value) }
      labelPrintConfig.value = settings
      return settings
    }

    /** Loads the settings when the user starts sorting. The requests run in parallel; only the base settings are waited for. */
    function loadSettings(): Promise<unknown> {
      getLabelPrintConfig().catch(() => toast('标签打印模板初始化失败！'))
      return getFreshBaseSettings()
    }

    return {
      baseSettings,
      shopConfig,
      thresholdInfo,
      labelPrintConfig,
      added,
      getFreshBaseSettings,
      getSortingThreshold,
      getShopConfig,
      getLabelPrintConfig,
      loadSettings,
    }
  },
  { persist: { staff: ['baseSettings', 'shopConfig', 'thresholdInfo', 'labelPrintConfig', 'added'] } },
)
