import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import { keepFor } from '@/kit/persist'
import { restartApp } from '@/kit/pages'
import { storage } from '@/kit/storage'
import { homeIndex, manageInfo as fetchManageInfo, type ServerInfo } from './home.api'
import { hostConfig } from './base.api'
import type { ManageInfo, MenuNode, Right } from './session'

/** The signed-in staff member with his shop, its switches and his rights. */
export const useUserStore = defineStore(
  'user',
  () => {
    const loginedAccount = ref({ 1: '', 2: '' })
    const manageInfo = shallowRef<Partial<ManageInfo>>({})
    const purview = shallowRef<Right[]>([])
    const searchCacheList = ref<string[]>([])
    const serverInfo = shallowRef<ServerInfo>({})
    const config = shallowRef({ name: '' })

    const shop = computed(() => manageInfo.value.shop)
    const rights = computed(() => new Set(purview.value.map((right) => right.purview_tag)))

    function setManageInfo(record: ManageInfo): void {
      manageInfo.value = record
      purview.value = flatten(record.menu ?? [])
    }

    // The kept record counts at once after a restart: pages read their drafts before the server has answered.
    watch(manageInfo, ({ info }) => info && keepFor(info.shop_id, info.manage_id), { flush: 'sync' })

    /** Loads the staff record; refused or failed, it rejects and the former record stays. */
    async function getManageInfo(): Promise<ManageInfo> {
      const { data } = await fetchManageInfo()
      setManageInfo(data)
      return data
    }

    async function getServerInfo(): Promise<void> {
      serverInfo.value = (await homeIndex()).data
    }

    async function getHostConfig(): Promise<void> {
      config.value = (await hostConfig()).data
    }

    /** Begins a session: the token counts from here on, the staff record completes it. */
    async function login(token: string): Promise<void> {
      storage.set('token', token)
      await getManageInfo()
      void getServerInfo()
      void getHostConfig()
    }

    /** Ends the session. The app starts afresh, so that nothing of it survives in memory. */
    function logout(): void {
      storage.remove('token')
      manageInfo.value = {}
      purview.value = []
      // The stores write in this turn; the restart must not overtake them.
      setTimeout(restartApp)
    }

    return {
      loginedAccount,
      manageInfo,
      purview,
      searchCacheList,
      serverInfo,
      config,
      shop,
      setManageInfo,
      getManageInfo,
      getServerInfo,
      getHostConfig,
      login,
      logout,
      hasRight: (tag: string) => rights.value.has(tag),
      numberAccuracy: computed(() => shop.value?.item_num_accuracy ?? 0),
      fieldOpenStatus: computed(() => shop.value?.field_open_status === 1),
      isShowBatch: computed(() => shop.value?.is_stock_batch_status),
      purchasePriceType: computed(() => shop.value?.purchase_price_type),
      exceedInventoryStockout: computed(() => shop.value?.exceed_inventory_stockout),
      is_discount: computed(() => shop.value?.is_discount),
      is_invoice: computed(() => shop.value?.is_invoice),
      security_export: computed(() => shop.value?.security_export),
      shopLogo: computed(() => shop.value?.shop_logo ?? ''),
    }
  },
  { keep: { app: ['loginedAccount', 'manageInfo', 'purview'], staff: ['searchCacheList', 'serverInfo'] } },
)

function flatten(nodes: MenuNode[]): Right[] {
  return nodes.flatMap(({ children = [], ...right }) => [right, ...flatten(children)])
}
