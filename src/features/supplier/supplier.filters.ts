import { choices } from '@/common/choices'
import type { DrawerFilter, TopFilter } from '@/ui/filters/filters'
import { suppliers } from './options'

export const supplier: DrawerFilter = { name: '供应商', field: 'supplier_id', options: suppliers, search: true }
/** For documents that may have no supplier. */
export const anySupplier: DrawerFilter = { ...supplier, options: async () => [{ label: '不指定', value: -1 }, ...(await suppliers())] }

export const supplierFilterList: TopFilter[] = [
  { title: '启用状态', field: 'status', options: choices({ 全部: -9, 已启用: 1, 未启用: -1 }) },
  { title: '联营状态', field: 'joint_status', options: choices({ 全部: 0, 是: 1, 否: -1 }) },
]
