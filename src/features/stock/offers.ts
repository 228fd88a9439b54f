import { named } from '@/ui/options'
import { supplierList, warehouseList } from './stock.api'

/** Where goods lie and where they come from, asked when a chooser opens. */
export const warehouses = async () => named((await warehouseList({ is_disable: 0 })).data, 'warehouse_id')
export const suppliers = async () => (await supplierList()).data.list.map(({ supplier_name, supplier_id }) => ({ label: supplier_name, value: supplier_id }))
