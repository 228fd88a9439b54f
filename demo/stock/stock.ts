import { compare, multiply, quantity, roundMoney } from '@/common/money'
import * as stockApi from '@/features/stock/stock.api'
import { by, filterRows, search, table } from '../rest'
import { Answer, page, Refusal, serve, type Route } from '../serve'
import { getBatchItemList, inventoryList } from './inventory'
import { purchasesOf } from './purchases'

const warehouses = table('warehouses', 'warehouse_id', '仓库', {
  right: 'stock_warehouse',
  show: ({ business_area_ids, ...row }, { shop }) => ({ ...row, business_area_info: shop.businessAreas.filter((area) => business_area_ids.includes(area.business_area_id)) }),
  check(row, { shop }) {
    if (!row.name.trim()) throw new Refusal('请输入仓库名称')
    if (row.is_default === 1) for (const other of shop.warehouses) other.is_default = -1
  },
})

export const stockRoutes: Route[] = serve(stockApi, {
  warehouseList: warehouses.list({ search: search('name'), is_disable: (row, value) => row.is_disable === value }),
  stockConfig: () => ({ show_inventory_price: 1 as const }),
  warehouseListAll: (_, { shop }) => shop.warehouses.map(({ warehouse_id, name, is_default }) => ({ warehouse_id, name, is_default })),
  warehouseInfo: warehouses.info,
  addWarehouse: warehouses.add,
  editWarehouse: warehouses.edit,
  inventoryList,
  getBatchItemList,
  supplierList(query, { shop }) {
    const rows = filterRows(shop.suppliers, query, { name: search('supplier_name', 'contact_name', 'mobile'), joint_status: by('joint_status') })
    return new Answer({ list: page(rows, query).list }, { count: { count: rows.length } })
  },
  purchasePrice({ item_id, item_sku_id, type_unit, limit }, { shop }) {
    const goods = shop.goods.find((row) => row.item_id === item_id)
    const units = [quantity(1), goods?.assist1_bsoperation, goods?.assist2_bsoperation][type_unit - 1]
    const price_list = purchasesOf(shop, item_sku_id).slice(0, limit).map(({ created, price }) => ({ created, price: roundMoney(multiply(price, units ?? 1)) }))
    return { price_list }
  },
  inventoryCheck({ type, document_id }, { shop }) {
    const lines = type === 5 ? (shop.orders.find((row) => row.order_id === document_id)?.lines ?? []) : []
    const err_list = lines.flatMap((line) => {
      const row = shop.stock.find((other) => other.item_sku_id === line.item_sku_id && other.warehouse_id === line.warehouse_id)
      if (!row || compare(row.stock, 0) >= 0) return []
      return {
        item_title: line.item_title,
        stock: row.stock,
        price: shop.goods.find((goods) => goods.item_id === line.item_id)!.cost_price!,
        warehouse_name: shop.warehouses.find((other) => other.warehouse_id === row.warehouse_id)!.name,
      }
    })
    return { is_hint: err_list.length > 0, err_list }
  },
})
