import type { DrawerFilter } from '@/ui/filters/filters'
import { warehouses } from './options'

export const warehouse: DrawerFilter = { name: '仓库', field: 'warehouse_id', options: warehouses, search: true }
