import { named } from '@/ui/options'
import { warehouseList } from './stock.api'

/** Where goods lie, asked when a chooser opens. */
export const warehouses = async () => named((await warehouseList({ is_disable: 0 })).data, 'warehouse_id')
