import * as putinApi from '@/features/stock/putin.api'
import { matchesText, skusOf } from '../goods/records'
import { by, filterRows } from '../rest'
import { Answer, page, serve, withRight, type Handlers, type Route } from '../serve'
import { stockDocuments } from './documents'
import { inCategory, stockFacts } from './inventory'

const { add, list, info, edit, editRemark, examine, cancel, remove, vouchers } = stockDocuments('in')

export const putinHandlers: Handlers<typeof putinApi> = {
  stockItemList({ supplier_id, warehouse_id, ...query }, { shop }) {
    const rows = shop.goods
      .filter((goods) => !Number(supplier_id) || goods.supplier_list.some((row) => row.supplier_id === Number(supplier_id)))
      .flatMap((goods) => skusOf(goods).map((sku) => ({ goods, sku, status: goods.status, brand_id: goods.brand_id })))
    const found = filterRows(rows, query, {
      name: ({ goods }, text) => matchesText(goods, text),
      search: ({ goods }, text) => matchesText(goods, text),
      category_id: inCategory(shop),
      status: by('status'),
      brand_id: by('brand_id'),
      // What a scanner sends along; a delivery may bring what has sold out.
      type: () => true,
      nothingStockHide: () => true,
    })
    const offered = page(found, query).list.map(({ sku: { item_sku_id } }) => stockFacts(shop, { item_sku_id, warehouse_id: Number(warehouse_id) }))
    return new Answer({ list: offered }, { count: found.length })
  },
  addPutinStock: add,
  stockList: list,
  putinInfo: info,
  editStockInfo: edit,
  editStockRemark: editRemark,
  examinePutinStock: examine,
  cancelPutinStock: cancel,
  deletePutinStock: remove,
  stockVoucherList: vouchers.list,
  addStockVoucher: vouchers.add,
}
const { addPutinStock, stockItemList, ...others } = putinHandlers
export const putinRoutes: Route[] = serve(putinApi, {
  ...withRight('stock_putinstorage', others),
  ...withRight('add_putinstorage', { addPutinStock }),
  stockItemList,
})
