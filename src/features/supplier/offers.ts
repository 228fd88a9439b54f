import { supplierList } from './supplier.api'

/** Whom goods come from, asked when a chooser opens. `joint_status` 1 leaves those with a login of their own, -1 the others. */
export const suppliers = async (joint_status?: 1 | -1) =>
  (await supplierList({ page: 0, joint_status })).data.list.map(({ supplier_name, supplier_id }) => ({
    label: supplier_name,
    value: supplier_id,
  }))
