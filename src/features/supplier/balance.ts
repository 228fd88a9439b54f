import { money, type Money } from '@/common/money'
import { dataOr } from '@/kit/request'
import { getSupplierInfo, type SupplierRecord } from './supplier.api'

/** What a supplier got ahead: 0 where it can't be had, nothing where a document names no supplier. */
export async function balanceOf(supplier_id: number): Promise<Money | undefined> {
  if (!(supplier_id > 0)) return
  const found = await dataOr<Partial<SupplierRecord>>(getSupplierInfo({ supplier_id }, { hideMsg: true }), {})
  return money(found.advance)
}
