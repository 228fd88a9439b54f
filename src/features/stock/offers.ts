import { named } from '@/ui/options'
import { warehouseList, warehouseListAll } from './stock.api'

/** Where goods lie, asked when a chooser opens: staff are offered the warehouses that they handle. */
export const warehouses = async () => named((await warehouseList({ is_disable: 0 })).data, 'warehouse_id')

/** For records that only name a warehouse. */
export const allWarehouses = async () => named((await warehouseListAll()).data, 'warehouse_id')
