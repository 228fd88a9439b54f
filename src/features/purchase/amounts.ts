import { yuan } from '@/common/money'
import type { Due } from '@/features/finance/PayPage.vue'
import { getSupplierInfo, type SupplierRecord } from '@/features/supplier/supplier.api'
import { dataOr } from '@/kit/request'

/**
 * Returns the inputs for money to or from a supplier: through the supplier's prepaid account, unless the document has no supplier,
 * and through the shop's own accounts.
 */
export async function supplierAmounts(supplier_id: number): Promise<Due['amounts']> {
  const supplier = supplier_id > 0 && (await dataOr<SupplierRecord | null>(getSupplierInfo({ supplier_id }, { hideMsg: true }), null))
  return [
    supplier_id > 0 ? [{ name: 'advance_money', label: '预存款支付：', note: supplier ? `(余额:￥${yuan(supplier.advance)})` : '' }] : [],
    [
      { name: 'offline_money', label: '支付金额:' },
      { name: 'discount_money', label: '现金折扣:', placeholder: '请输入折扣金额' },
    ],
  ]
}
