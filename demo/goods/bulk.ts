import { quantity } from '@/common/money'
import type * as goodsApi from '@/features/goods/goods.api'
import { done, needRow, Refusal, withRight, type Call, type Handlers } from '../handlers'
import type { StoredGoods } from './tables'

type BulkApi = Pick<
  typeof goodsApi,
  | 'setItemsBrand'
  | 'setItemsLabel'
  | 'setItemsSplit'
  | 'setItemsGift'
  | 'setItemsFreeShip'
  | 'setItemsSort'
  | 'setItemsStatus'
  | 'setItemsCategory'
  | 'setItemsQuantity'
  | 'batchOrderUnit'
  | 'setItemsMultiple'
  | 'setItemsSupplier'
>

/** Routes that change many goods at once: either all of them are changed, or none. */
export const bulkRoutes = withRight<Handlers<BulkApi>>('edit_item', {
  setItemsBrand({ item_ids, brand_id }, call) {
    needRow(call.shop.brands, 'brand_id', brand_id, '请选择商品品牌')
    return change(call, item_ids, { brand_id: Number(brand_id) })
  },
  setItemsLabel: ({ item_ids, item_label }, call) => change(call, item_ids, { item_label }),
  setItemsSplit({ item_id, supply_type, split_type, split_value }, call) {
    const split_value_name = splitName(call, split_type, split_value)
    if (!split_value_name) throw new Refusal('请选择拆单标记')
    return change(call, item_id, { split_type, split_value, split_value_name, ...(supply_type && { supply_type }) })
  },
  setItemsGift: ({ item_id, is_gift }, call) => change(call, item_id, { is_gift }),
  setItemsFreeShip: ({ item_id, is_fee_ship_status }, call) => change(call, item_id, { is_fee_ship_status }),
  setItemsSort: ({ item_id, sort }, call) => change(call, item_id, { sort: Number(amount(sort, '排序')) }),
  setItemsStatus: ({ item_ids, status }, call) => change(call, item_ids, { status }),
  setItemsCategory({ item_ids, category_id }, call) {
    needRow(call.shop.categories, 'category_id', category_id, '请选择商品分类')
    return change(call, item_ids, { category_id })
  },
  setItemsQuantity: ({ item_ids, quantity: minimum }, call) => change(call, item_ids, { quantity: amount(minimum, '起订量') }),
  batchOrderUnit({ item_ids, order_unit, order_unit1, order_unit2 }, call) {
    return change(call, item_ids, { order_unit: [order_unit, order_unit1, order_unit2].map((flag) => (flag === 1 ? 1 : 2)) })
  },
  setItemsMultiple({ item_ids, total_multiple, unit1_total_multiple, unit2_total_multiple }, call) {
    return change(call, item_ids, {
      total_multiple: amount(total_multiple, '订货倍数'),
      unit1_total_multiple: quantity(unit1_total_multiple),
      unit2_total_multiple: quantity(unit2_total_multiple),
    })
  },
  setItemsSupplier({ item_ids, supplier_ids }, call) {
    const { shop } = call
    for (const goods of chosen(call, item_ids)) {
      const known = goods.supplier_list.map((row) => row.supplier_id)
      const added = shop.suppliers.filter((row) => supplier_ids.includes(row.supplier_id) && !known.includes(row.supplier_id))
      goods.supplier_list.push(
        ...added.map(({ supplier_id, supplier_name, contact_name, mobile }) => ({
          supplier_id,
          supplier_name,
          contact_name,
          mobile,
          price: goods.cost_price ?? goods.purchase_price,
          is_default: 0 as const,
        })),
      )
    }
    return done('设置成功')
  },
})

function chosen(call: Call, ids: number[]): StoredGoods[] {
  const goods = call.shop.goods.filter((row) => ids.includes(row.item_id))
  if (!ids.length || goods.length < ids.length) throw new Refusal('商品不存在或已删除')
  return goods
}

function change(call: Call, ids: number[], changed: Partial<StoredGoods>) {
  for (const goods of chosen(call, ids)) Object.assign(goods, structuredClone(changed))
  return done('设置成功')
}

function amount(text: string, name: string) {
  if (text === '' || !(Number(text) >= 0)) throw new Refusal(`请填写${name}`)
  return quantity(text)
}

function splitName({ shop }: Call, type: number, value: number): string | undefined {
  const named = [
    shop.warehouses.find((row) => row.warehouse_id === value)?.name,
    shop.suppliers.find((row) => row.supplier_id === value)?.supplier_name,
    shop.brands.find((row) => row.brand_id === value)?.name,
    shop.categories.find((row) => row.category_id === value)?.name,
    shop.orderSettings.custom_value_list.find((row) => row.split_type_id === value)?.type_value,
  ]
  return named[type - 1]
}
