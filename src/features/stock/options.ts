import { toOptions } from '@/ui/options'
import { warehouseList } from './stock.api'

/** Loads the warehouses in use as options. Called when a filter is opened. */
export const warehouses = async () => toOptions((await warehouseList({ is_disable: 0 })).data, 'warehouse_id')
