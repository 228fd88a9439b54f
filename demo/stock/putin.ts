import { compare } from '@/common/money'
import * as putinApi from '@/features/stock/putin.api'
import { inCategory, matchesText, skusOf } from '../goods/records'
import { stockAt } from '../ledger/stock'
import { by, filterRows } from '../filters'
import { Answer, createRoutes, page, withRight, type Handlers, type ServerRoute } from '../handlers'
import { PUTIN, STOCK } from '../session/rights'
import { linksOf, type Link } from '../supplier/links'
import { stockDocuments } from './documents'
import { stockDetails } from './inventory'
import { lastPurchasePrices } from './purchases'

/** Goods to choose for a delivery. Without a supplier, they have no price here and are offered at their average cost. */
type Offer = Omit<Link, 'price'> & Partial<Link>

const { add, list, info, edit, editRemark, examine, cancel, remove, vouchers } = stockDocuments('in')

export const putinHandlers: Handlers<typeof putinApi> = {
  stockItemList({ supplier_id, warehouse_id, ...query }, { shop }) {
    const offers: Offer[] =
      Number(supplier_id) > 0
        ? linksOf(shop, Number(supplier_id))
        : shop.goods.flatMap((goods) => skusOf(goods).map((sku) => ({ goods, sku })))
    const found = filterRows(
      offers.map((row) => ({ ...row, status: row.goods.status, brand_id: row.goods.brand_id })),
      query,
      {
        name: ({ goods }, text) => matchesText(goods, text),
        search: ({ goods }, text) => matchesText(goods, text),
        category_id: inCategory(shop),
        status: by('status'),
        brand_id: by('brand_id'),
        // The scanner sends these two, but they have no effect here: a delivery may contain goods that have sold out.
        type: () => true,
        nothingStockHide: () => true,
        source: ({ sku: { item_sku_id } }, source) =>
          Number(source) !== 2 || compare(stockAt(shop, { item_sku_id, warehouse_id: Number(warehouse_id) })?.stock, 0) > 0,
      },
    )
    const list = page(found, query).list.map(({ goods, sku, price }) => {
      const details = stockDetails(shop, { item_sku_id: sku.item_sku_id, warehouse_id: Number(warehouse_id) })
      return {
        ...details,
        ...lastPurchasePrices(shop, goods, sku),
        assist_unit_name: goods.assist_unit_name,
        cost_price: price ?? details.cost_price,
      }
    })
    return new Answer({ list }, { count: found.length })
  },
  addPutinStock: add,
  putinList: list,
  putinInfo: info,
  editStockInfo: edit,
  editStockRemark: editRemark,
  examinePutinStock: examine,
  cancelPutinStock: cancel,
  deletePutinStock: remove,
  stockVoucherList: vouchers.list,
  addStockVoucher: vouchers.add,
}
const { addPutinStock, stockItemList, putinInfo, editStockRemark, stockVoucherList, addStockVoucher, ...others } = putinHandlers
export const putinRoutes: ServerRoute[] = createRoutes(putinApi, {
  ...withRight('stock_putinstorage', others),
  ...withRight(PUTIN, { putinInfo, editStockRemark, stockVoucherList, addStockVoucher }),
  ...withRight('add_putinstorage', { addPutinStock }),
  ...withRight(STOCK, { stockItemList }),
})
