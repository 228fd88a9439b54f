import { multiply, quantity } from '@/common/money'
import * as putinApi from '@/features/stock/putin.api'
import { skuRow, skusOf } from '../goods/records'
import { move, plan } from '../ledger/stock'
import { filterRows, search } from '../rest'
import { Answer, page, Refusal, serve, type Route } from '../serve'

const WHY = ['purchase', 'return', 'other'] as const
const STATUS = { [-1]: '已取消', 0: '待入库', 1: '已入库' }

export const putinRoutes: Route[] = serve(putinApi, {
  stockItemList({ supplier_id, warehouse_id, ...query }, { shop }) {
    const rows = shop.goods.filter((goods) => !Number(supplier_id) || goods.supplier_list.some((row) => row.supplier_id === Number(supplier_id))).flatMap((goods) =>
      skusOf(goods).map((sku) => ({
        ...skuRow(shop, goods, sku),
        cost_price: goods.cost_price!,
        shelf_life: goods.shelf_life ?? 0,
        stock: shop.stock.find((row) => row.item_sku_id === sku.item_sku_id && row.warehouse_id === Number(warehouse_id))?.stock ?? quantity(0),
      })),
    )
    return page(filterRows(rows, query, { name: search('title', 'sku_sn') }), query)
  },
  stockList(query, { shop }) {
    const rows = shop.stockDocs.filter((doc) => doc.way === 'in').reverse()
    const found = filterRows(rows, query, { order_sn: search('stock_sn'), status: (row, value) => row.status === Number(value), intype: (row, value) => row.intype === Number(value) })
    return new Answer(page(found, query).list.map((row) => ({ ...row, status_name: STATUS[row.status] })), { count: found.length })
  },
  addPutinStock({ basic, item_info }, call) {
    const lines = item_info.map(({ item_sku_id, total, type_unit, price }) => {
      const goods = call.shop.goods.find((row) => row.sku.some((sku) => sku.item_sku_id === item_sku_id))
      if (!goods) throw new Refusal('商品不存在')
      const units = [quantity(1), goods.assist1_bsoperation, goods.assist2_bsoperation, goods.assist_bsoperation][(type_unit ?? 1) - 1]
      return { item_sku_id, total: multiply(total, units), price }
    })
    if (!lines.length) throw new Refusal('请选择商品')
    plan(call, 'in', { why: WHY[Number(basic.intype)], warehouse_id: Number(basic.warehouse_id), lines })
    return new Answer(null, { msg: '新增成功' })
  },
  examinePutinStock({ stock_sn }, call) {
    const doc = call.shop.stockDocs.find((row) => row.stock_sn === stock_sn && row.status === 0)
    if (!doc) throw new Refusal('单据状态已变更')
    move(call, doc)
    return new Answer(null, { msg: '入库成功' })
  },
})
