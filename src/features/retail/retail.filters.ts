import type { DrawerFilter, TopFilter } from '@/features/filters/filters'
import { withAll } from '@/ui/options'
import { retailStoreList } from './retailStore.api'

/** The supplier's own stores, asked when a chooser opens. */
export const stores = async () => (await retailStoreList({ page: 1, limit: 100 })).data.list.map((row) => ({ label: row.retail_store_name, value: row.retail_store_id }))

export const store: TopFilter = { title: '门店', field: 'retail_store_id', options: withAll(stores), search: '输入门店名称' }
export const storeInDrawer: DrawerFilter = { name: '门店', field: 'retail_store_id', options: stores, search: true }
