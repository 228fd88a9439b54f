import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { restoreStaffFields } from '@/kit/persist'
import { restartApp } from '@/kit/pages'
import { readRecord, storage } from '@/kit/storage'
import type { Reply, RequestOptions } from '@/kit/request'
import { toast } from '@/kit/toast'
import { homeIndex, manageInfo as fetchManageInfo, type ServerInfo } from './home.api'
import { hostConfig } from './base.api'
import type { ManageInfo, MenuNode, Right } from './session'

const RECORD_KEY = 'staffRecord'

/** The signed-in staff member with their rights, and the shop with its settings. */
export const useUserStore = defineStore(
  'user',
  () => {
    const loginedAccount = ref({ 1: '', 2: '' })
    const manageInfo = shallowRef<Partial<ManageInfo>>({})
    /** How often the record was loaded. Watched to load settings along with it that the record doesn't contain. */
    const loadCount = ref(0)
    const purview = computed(() => flatten(manageInfo.value.menu ?? []))
    const searchCacheList = ref<string[]>([])
    const serverInfo = shallowRef<ServerInfo>({})
    const config = shallowRef({ name: '' })

    const shop = computed(() => manageInfo.value.shop)
    const rights = computed(() => new Set(purview.value.map((right) => right.purview_tag)))

    const stored = readRecord<{ token: string; record: ManageInfo }>(RECORD_KEY)
    // The stored record is only used in the session that it was loaded in.
    if (stored?.token && stored.token === storage.get('token') && stored.record?.info && stored.record.shop) applyRecord(stored.record)

    function applyRecord(record: ManageInfo): void {
      restoreStaffFields(record.info.shop_id, record.info.manage_id)
      manageInfo.value = record
    }

    function setManageInfo(record: ManageInfo): void {
      // The record is loaded often but rarely changes. Ignoring an equal one saves needless updates of the pages that show it.
      if (JSON.stringify(record) === JSON.stringify(manageInfo.value)) return
      applyRecord(record)
      storage.set(RECORD_KEY, JSON.stringify({ token: storage.get('token'), record }))
    }

    /** Loads the staff record. If this fails, it rejects and the previous record stays. */
    async function getManageInfo(options?: RequestOptions): Promise<ManageInfo> {
      const { data } = await fetchManageInfo({}, options)
      setManageInfo(data)
      loadCount.value++
      return data
    }

    async function getServerInfo(): Promise<void> {
      serverInfo.value = (await homeIndex()).data
    }

    async function getHostConfig(): Promise<void> {
      config.value = (await hostConfig()).data
    }

    /** Loads the data needed after each sign-in and each start of the app, because rights and settings may have changed. */
    async function loadSession(): Promise<void> {
      await getManageInfo()
      void getServerInfo()
      void getHostConfig()
    }

    /** Starts a session: stores the token, then loads the staff record. */
    async function login(token: string): Promise<void> {
      if (!storage.set('token', token)) toast('手机存储空间已满，下次打开时需要重新登录', 4000)
      await loadSession()
    }

    /** Whether the request that switches accounts has succeeded. `undefined`: there was none. */
    let hasSwitched: Promise<boolean> | undefined

    /**
     * Switches to another account with the token that `request` returns. The app restarts, so that no data of the previous account
     * stays in memory.
     */
    async function switchWith(request: Promise<Reply<{ token: string }>>): Promise<void> {
      hasSwitched = request.then(
        () => true,
        () => false,
      )
      const { data } = await request
      storage.remove(RECORD_KEY)
      storage.set('token', data.token)
      // The restart has to wait until the stores have written their latest changes, which they do in a microtask.
      setTimeout(restartApp)
    }

    /** Ends the session and restarts the app, too. The login page shows the reason. */
    function logout(reason?: string): void {
      storage.remove(RECORD_KEY)
      storage.remove('token')
      setTimeout(restartApp, 0, reason)
    }

    /** Called when the server says that the session has ended. It also ends the old one before the reply to a switch arrives. */
    async function handleEndedSession(reason: string): Promise<void> {
      if (!(await hasSwitched)) logout(reason)
    }

    return {
      loginedAccount,
      manageInfo,
      loadCount,
      purview,
      searchCacheList,
      serverInfo,
      config,
      shop,
      setManageInfo,
      getManageInfo,
      getServerInfo,
      getHostConfig,
      loadSession,
      login,
      switchWith,
      logout,
      handleEndedSession,
      hasRight: (tag: string) => manageInfo.value.info?.type === 1 || rights.value.has(tag),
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
  { persist: { app: ['loginedAccount'], staff: ['searchCacheList', 'serverInfo'] } },
)

function flatten(nodes: MenuNode[]): Right[] {
  return nodes.flatMap(({ children, ...right }) => [right, ...flatten(children ?? [])])
}
