import { today } from '@/common/dates'
import { lineArithmetic } from '@/common/lineArithmetic'
import { isZero, money, multiply, sum, type Money } from '@/common/money'
import { sizeOf, type GoodsUnit } from '@/common/units'
import { manageDocuments } from '@/features/document/manageDocuments'
import type { EnteredKind } from '@/features/document/kind'
import { lastPriceOf, type LastPrices } from '@/features/document/lines/line'
import { stockItemList } from '@/features/stock/putin.api'
import { blankHead, type StockHead } from '@/features/stock/stockIn'
import { offerOf, type StockGoods, type StockLine } from '@/features/stock/stockLine'
import { useUserStore } from '@/features/session/user.store'
import { purchaseCreate, type PurchaseLine, type SentPurchaseLine } from './purchase.api'
import { storedPurchase } from './stored'

interface Head extends StockHead {
  supplier_id: number | ''
  supplier_name: string
  accounting_date: string
}

export const sentPurchaseLines = (goods: PurchaseLine[], gifts: PurchaseLine[]): SentPurchaseLine[] => [
  ...goods.map((line) => ({ ...line, is_gift: -1 as const })),
  ...gifts.map((line) => ({ ...line, price: money(0), total_fee: money(0), is_gift: 1 as const })),
]

/** Returns the supplier's price of a unit. In shops with `purchasePriceType` 2 it is the price last paid for the unit, if there is one. */
function unitPrice(goods: Pick<PurchaseLine, 'cost_price'> & LastPrices, unit: GoodsUnit): Money {
  const last = lastPriceOf(goods, unit)
  return useUserStore().purchasePriceType === 2 && last && !isZero(last) ? money(last) : multiply(goods.cost_price, sizeOf(unit))
}

/**
 * Creates the line of a purchase or purchase return, with its price. Buyers have to know what is left once the open orders have
 * been delivered.
 */
export const suppliedLine = (goods: StockGoods): StockLine => ({
  ...offerOf(goods),
  price: unitPrice(goods, goods.unit_info[0]),
  stock: goods.stock_sale ?? goods.stock,
})

/** Calculates lines with a price per chosen unit. This includes the auxiliary unit, which customers pay by base unit instead. */
export const atSupplierPrice = lineArithmetic<StockLine>({}, unitPrice, { counted: (line) => line.total })

export const purchaseKind: EnteredKind<Head, PurchaseLine> = {
  ...storedPurchase,
  entry: {
    route: 'pages/stock/procurement-list/procurement-add/index',
    right: 'add_procurement',
    picker: 'pages/stock/procurement-list/procurement-select-goods/index',
    blank: () => ({ ...blankHead(), supplier_id: '', supplier_name: '', accounting_date: '' }),
    goods: ({ supplier_id, warehouse_id }) =>
      supplier_id ? { list: stockItemList, query: { supplier_id, warehouse_id } } : '请选择供应商!',
    offers: (goods: StockGoods, _, isGift) => [{ ...suppliedLine(goods), is_gift: isGift ? 1 : -1 }],
    lines: atSupplierPrice,
    edits: { price: true, unit: true },
    problem({ buyer_id, supplier_id }, lines) {
      if (!buyer_id) return '采购人不能为空'
      if (!supplier_id) return '供应商不能为空'
      if (!lines.length) return '请选择商品!'
      const empty = lines.find((line) => isZero(line.total))
      if (empty) return `${empty.item_title} 数量不能为空`
    },
    send: ({ buyer_id, supplier_id, warehouse_id, accounting_date, remark, image }, goods, gifts) =>
      purchaseCreate({
        basic: {
          buyer_id,
          supplier_id,
          warehouse_id,
          accounting_date: accounting_date || today(),
          remark,
          total_money: sum(goods, (line) => line.total_fee),
        },
        image,
        item_info: sentPurchaseLines(goods, gifts),
      }),
  },
}

export const purchases = manageDocuments(purchaseKind)
