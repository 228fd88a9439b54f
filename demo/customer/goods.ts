import type * as customerApi from '@/features/customer/customer.api'
import { skuName, skusOf } from '../goods/records'
import { supplierName } from '../names'
import { done, needRow, page, Refusal, withRight, type Handlers } from '../handlers'
import { SALES } from '../session/rights'
import { nextId, type Shop } from '../world'
import { findCustomer } from './records'

type GoodsApi = Pick<
  typeof customerApi,
  'addWholesalerOftenItem' | 'deleteWholesalerOftenItem' | 'customerSupplyList' | 'addSupplierItem' | 'bindSupplier' | 'deleteSupplierItem'
>

const { customerSupplyList, ...changes }: Handlers<GoodsApi> = {
  addWholesalerOftenItem({ wholesaler_id, item_sku_ids }, call) {
    const { shop, world } = call
    const fresh = offered(shop, wholesaler_id, item_sku_ids).filter(
      (id) => !shop.oftenItems.some((row) => row.wholesaler_id === wholesaler_id && row.item_sku_id === id),
    )
    shop.oftenItems.push(...fresh.map((item_sku_id) => ({ wholesaler_often_item_id: nextId(world), wholesaler_id, item_sku_id })))
    return done('添加成功')
  },
  deleteWholesalerOftenItem({ wholesaler_id, item_sku_ids }, call) {
    call.shop.oftenItems = call.shop.oftenItems.filter(
      (row) => row.wholesaler_id !== wholesaler_id || !item_sku_ids.includes(row.item_sku_id),
    )
    return done('删除成功')
  },
  customerSupplyList({ wholesaler_id, ...query }, { shop }) {
    const bound = shop.customerSuppliers.filter((row) => row.wholesaler_id === Number(wholesaler_id) && findSku(shop, row.item_sku_id))
    return page(bound, query, ({ wholesaler_supplier_id, item_sku_id, supplier_id }) => {
      const { goods, sku } = findSku(shop, item_sku_id)!
      const suppliers = shop.suppliers.filter(
        (row) => !goods.supplier_list.length || goods.supplier_list.some((own) => own.supplier_id === row.supplier_id),
      )
      return {
        wholesaler_supplier_id,
        title: goods.title,
        item_sn: goods.item_sn,
        images: goods.images,
        name: goods.sku_attr.length ? skuName(sku) : '',
        supplier_name: supplierName(shop, supplier_id),
        supplier_list: suppliers.map(({ supplier_id, supplier_name, contact_name, mobile }) => ({
          supplier_id,
          supplier_name,
          contact_name,
          mobile,
        })),
      }
    })
  },
  addSupplierItem({ wholesaler_id, item_sku_id }, call) {
    const { shop, world } = call
    const fresh = offered(shop, wholesaler_id, item_sku_id).filter(
      (id) => !shop.customerSuppliers.some((row) => row.wholesaler_id === wholesaler_id && row.item_sku_id === id),
    )
    shop.customerSuppliers.push(...fresh.map((id) => ({ wholesaler_supplier_id: nextId(world), wholesaler_id, item_sku_id: id })))
    return done('添加成功')
  },
  bindSupplier({ wholesaler_supplier_id, supplier_id }, call) {
    needRow(call.shop.suppliers, 'supplier_id', supplier_id, '供应商不存在')
    const row = needRow(call.shop.customerSuppliers, 'wholesaler_supplier_id', wholesaler_supplier_id, '商品不存在或已删除')
    row.supplier_id = supplier_id
    return done('设置成功')
  },
  deleteSupplierItem({ wholesaler_supplier_id }, call) {
    call.shop.customerSuppliers = call.shop.customerSuppliers.filter((row) => !wholesaler_supplier_id.includes(row.wholesaler_supplier_id))
    return done('删除成功')
  },
}

/** Routes for the goods that a customer buys often, and for the suppliers that deliver goods to the customer. */
export const customerGoodsRoutes = { ...withRight(SALES, { customerSupplyList }), ...withRight('wholesaler_list', changes) }

function findSku(shop: Shop, id: number) {
  return shop.goods.flatMap((goods) => skusOf(goods).map((sku) => ({ goods, sku }))).find(({ sku }) => sku.item_sku_id === id)
}

function offered(shop: Shop, wholesaler_id: number, ids: number[]): number[] {
  findCustomer(shop, wholesaler_id)
  if (!ids.length) throw new Refusal('请选择商品')
  if (ids.some((id) => !findSku(shop, id))) throw new Refusal('商品不存在或已删除')
  return ids
}
