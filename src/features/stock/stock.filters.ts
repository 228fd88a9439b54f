import type { DrawerFilter } from '@/features/filters/filters'
import { suppliers, warehouses } from './offers'

export const warehouse: DrawerFilter = { name: '仓库', field: 'warehouse_id', options: warehouses, search: true }
export const supplier: DrawerFilter = { name: '供应商', field: 'supplier_id', options: suppliers, search: true }
