import { supplierList } from './supplier.api'

/** Whom goods come from, asked when a chooser opens. */
export const suppliers = async () =>
  (await supplierList()).data.list.map(({ supplier_name, supplier_id }) => ({ label: supplier_name, value: supplier_id }))
