import { toOptions } from '@/ui/options'
import { warehouseList } from './stock.api'

/** Loads the warehouses that are in use, as options for filters. */
export const warehouses = async () => toOptions((await warehouseList({ is_disable: 0 })).data, 'warehouse_id')
