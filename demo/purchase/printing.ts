import { add, subtract, yuan } from '@/common/money'
import * as printApi from '@/features/purchase/print.api'
import { storedLine } from '@/features/purchase/purchaseReturn.api'
import { headOf, printLine } from '../print/records'
import { createRoutes, withRight, type Handlers, type ServerRoute } from '../handlers'
import { PURCHASES } from '../session/rights'
import type { Shop } from '../world'
import { findPurchase } from './debts'
import { purchaseRecord, shownLine } from './purchases'
import { detailsOf } from './returns'

function supplierHead({ suppliers }: Shop, id: number) {
  const { contact_name = '', mobile = '', phone = '', address = '' } = suppliers.find((row) => row.supplier_id === id) ?? {}
  return { contact_name, mobile, supplier_mobile: mobile, phone, address }
}

const handlers: Handlers<typeof printApi> = {
  purchasePrintShow(query, call) {
    const { shop } = call
    const found = findPurchase(shop, query)
    const row = purchaseRecord(shop, found)
    const costs = add(row.inner_allocation_fee, row.supplier_allocation_fee)
    return [
      {
        purchase: {
          ...headOf(call, '采购单', row.total_fee),
          ...supplierHead(shop, row.supplier_id),
          ...row,
          true_name: row.buyer_name,
          delivery_time: row.accounting_date,
          total_fee: yuan(row.total_fee),
          other_price: yuan(costs),
          unpaid_price: yuan(row.unpaid_price),
        },
        purchase_item: found.lines.map((line) => printLine(shop, shownLine(shop, found, line), line.total)),
      },
    ]
  },
  purchaseReturnPrint(query, call) {
    const { shop } = call
    const { purchase, item, pay } = detailsOf(shop, query)
    return {
      ...headOf(call, '采购退货单', purchase.total_fee),
      ...supplierHead(shop, purchase.supplier_id),
      ...purchase,
      total_fee: yuan(purchase.total_fee),
      return_money: yuan(subtract(purchase.total_fee, pay.return_price_true)),
      total_payed: yuan(pay.return_price_true),
      status_name: { [-1]: '已取消', 1: '待出库', 2: '已出库', 3: '已出库' }[purchase.status],
      item: item.map((line) => ({
        ...printLine(shop, storedLine(line)),
        return_total: line.return_total,
        return_price: line.return_price,
        purchase_sn: line.purchase_sn,
        purchase_total: line.purchase_total,
        purchase_price: line.purchase_price,
      })),
    }
  },
}

export const purchasePrintRoutes: ServerRoute[] = createRoutes(printApi, withRight(PURCHASES, handlers))
