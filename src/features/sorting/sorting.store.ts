import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import type { Quantity } from '@/common/money'
import { toast } from '@/kit/toast'
import { mergeFields, type LabelSettings } from './labelConfig'
import * as api from './sorting.api'
import type { SortingLine, Threshold } from './sorting'

/** How the shop sorts. It stays on the phone, so that work goes on where the network doesn't reach. */
export const useSortingStore = defineStore(
  'sorting',
  () => {
    const baseSettings = ref<{ date_type?: number }>({})
    const shopConfig = ref<api.SortingShop>({ company_name: '' })
    const thresholdInfo = ref<Threshold>({})
    const labelPrintConfig = shallowRef<Partial<LabelSettings>>({})
    /** Weighings that were added up for a line, until it is stored, reset or given up. */
    const added = shallowRef<Pick<SortingLine, 'order_item_id' | 'item_sku_id'> & { weighings: Quantity[] }>()

    const getFreshBaseSettings = async () => void (baseSettings.value = (await api.getFreshBaseSettings()).data)
    const getSortingThreshold = async () => void (thresholdInfo.value = (await api.sortingThreshold()).data)
    const getShopConfig = async () => void (shopConfig.value = (await api.getShopConfig()).data)

    /** The saved label with all fields that it could have. Without the shop's own words for its attributes the last ones stay. */
    async function getLabelPrintConfig(): Promise<LabelSettings> {
      const [{ data }] = await Promise.all([api.getShopPrintTag(), getShopConfig().catch(() => {})])
      const { is_print_tag, paperSettings, direction, shop_print_config } = data.shop_print_config_json
      const settings = { is_print_tag, paperSettings, direction, shop_print_config: mergeFields(shop_print_config, shopConfig.value) }
      labelPrintConfig.value = settings
      return settings
    }

    /** At the start of the work: all of it side by side. */
    function begin(): Promise<unknown> {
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
      begin,
    }
  },
  { keep: { staff: ['baseSettings', 'shopConfig', 'thresholdInfo', 'labelPrintConfig', 'added'] } },
)
