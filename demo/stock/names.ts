import type { Shop } from '../world'

/** What the records behind ids are called. */
export const warehouseName = ({ warehouses }: Shop, id: unknown) => warehouses.find((row) => row.warehouse_id === Number(id))?.name ?? ''
export const supplierName = ({ suppliers }: Shop, id: unknown) => suppliers.find((row) => row.supplier_id === Number(id))?.supplier_name ?? ''
export const staffName = ({ staff }: Shop, id: unknown) => staff.find((row) => row.manage_id === Number(id))?.true_name ?? ''
