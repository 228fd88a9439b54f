import { supplierList } from './supplier.api'

/** Loads the suppliers as options. `joint_status` 1 = only suppliers with their own login, -1 = only the others. */
export const suppliers = async (joint_status?: 1 | -1) =>
  (await supplierList({ page: 0, joint_status })).data.list.map(({ supplier_name, supplier_id }) => ({
    label: supplier_name,
    value: supplier_id,
  }))
