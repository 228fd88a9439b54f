import { today } from '@/common/dates'
import { compare, isZero, plain } from '@/common/money'
import { manageDocuments } from '@/features/document/manageDocuments'
import type { EnteredKind } from '@/features/document/kind'
import { stockItemList } from '@/features/stock/putin.api'
import type { StockGoods } from '@/features/stock/stockLine'
import { atSupplierPrice, suppliedLine } from './purchase'
import { addPurchaseReturn, newLine, type PurchaseReturn, type PurchaseReturnHead, type PurchaseReturnLine } from './purchaseReturn.api'
import { storedPurchaseReturn } from './stored'

export interface EnteredPurchaseReturn extends PurchaseReturnHead {
  supplier_name: string
  warehouse_name: string
  /** Its goods are those of one purchase. */
  isLinked: boolean
  image: string[]
}

const purchaseReturn: EnteredKind<EnteredPurchaseReturn, PurchaseReturnLine, PurchaseReturn> = {
  ...storedPurchaseReturn,
  entry: {
    route: 'pages/stock/purchase-return-list/purchase-return-add/index',
    right: 'add_purchase_return',
    picker: 'pages/stock/procurement-list/procurement-select-goods/index',
    blank: () => ({
      supplier_id: '',
      supplier_name: '',
      warehouse_id: '',
      warehouse_name: '',
      accounting_date: '',
      isLinked: false,
      purchase_id: '',
      purchase_sn: '',
      receiver_name: '',
      receiver_mobile: '',
      receiver_address: '',
      address: '',
      remark: '',
      image: [],
    }),
    goods({ supplier_id, warehouse_id }) {
      if (!warehouse_id) return '请选择退货仓库'
      return supplier_id ? { list: stockItemList, query: { supplier_id, warehouse_id, source: 2 } } : '请选择供应商!'
    },
    offers: (goods: StockGoods) => [{ ...suppliedLine(goods), is_gift: -1 }],
    lines: atSupplierPrice,
    edits: { price: true, batch: 'held', isOutgoing: true },
    problem({ supplier_id, warehouse_id }, lines) {
      if (!supplier_id) return '供应商不能为空'
      if (!warehouse_id) return '退货仓库不能为空'
      if (!lines.length) return '请选择商品!'
      const over = lines.find((line) => line.returnable !== undefined && compare(line.total, line.returnable) > 0)
      if (over) return `${over.item_title} 最多可退${plain(over.returnable)}`
    },
    send: ({ isLinked, supplier_name: _supplier, warehouse_name: _warehouse, image, ...basic }, lines) =>
      addPurchaseReturn({
        basic: { ...basic, accounting_date: basic.accounting_date || today(), type: isLinked ? 2 : 1 },
        image,
        item_info: lines.filter((line) => !isZero(line.total)).map(newLine),
      }),
  },
}

export const purchaseReturns = manageDocuments(purchaseReturn)
