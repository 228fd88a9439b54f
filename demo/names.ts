import type { Shop } from './world'

/** The customer behind an id, who may have been deleted since. */
export const customerById = ({ customers }: Pick<Shop, 'customers'>, id: unknown) =>
  customers.find((row) => row.wholesaler_id === Number(id))

/** The names of records by their ids; '' if there is no such record. */
export const warehouseName = ({ warehouses }: Shop, id: unknown) => warehouses.find((row) => row.warehouse_id === Number(id))?.name ?? ''
export const supplierName = ({ suppliers }: Shop, id: unknown) =>
  suppliers.find((row) => row.supplier_id === Number(id))?.supplier_name ?? ''
export const staffName = ({ staff }: Shop, id: unknown) => staff.find((row) => row.manage_id === Number(id))?.true_name ?? ''
export const accountName = ({ accounts }: Shop, id: unknown) => accounts.find((row) => row.account_id === Number(id))?.account_name ?? ''
