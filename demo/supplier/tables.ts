import type { SupplierForm } from '@/features/supplier/supplier.api'

export interface SupplierTables {
  suppliers: StoredSupplier[]
}

/** Its password is hashed. */
export type StoredSupplier = SupplierForm & { supplier_id: number }
