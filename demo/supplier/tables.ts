import type { Supplier, SupplierForm } from '@/features/supplier/supplier.api'

export interface SupplierTables {
  suppliers: StoredSupplier[]
}

/** Its password is hashed. */
export type StoredSupplier = SupplierForm & Pick<Supplier, 'supplier_id' | 'is_default'>
