import { isZero, multiply, quantity, roundMoney, subtract, sum, type Quantity } from '@/common/money'
import { pick } from '@/common/pick'
import type { Goods, GoodsRow, GoodsSku, Sku } from '@/features/goods/goods'
import type { StoredCustomer } from '../customer/tables'
import { stockOf } from '../ledger/stock'
import { specialsFor, stepPrice } from '../price/special'
import { lastPurchasePrices } from '../stock/purchases'
import type { Shop } from '../world'
import { salesWarehouses, skuName, skusOf } from './records'
import type { StoredGoods } from './tables'

/** Goods as the server sends them: with their prices and what the warehouses have. */

const skuCount = (goods: StoredGoods): number => (goods.sku_attr.length ? skusOf(goods).length : 0)

/** Returns how much of these specifications customers can order. */
export function stockSale(shop: Shop, skus: Sku[]): Quantity {
  const places = salesWarehouses(shop).map((row) => row.warehouse_id)
  return sum(
    skus.flatMap((sku) => stockOf(shop, sku.item_sku_id)).filter((row) => places.includes(row.warehouse_id)),
    (row) => subtract(row.stock, row.locked),
  )
}

/** Returns whether any warehouse has stock of these specifications, including warehouses that serve no customers. */
export const hasStock = (shop: Shop, skus: Sku[]): boolean =>
  skus.some((sku) => stockOf(shop, sku.item_sku_id).some((row) => !isZero(row.stock)))

const ROW = [
  'item_id',
  'title',
  'item_sn',
  'images',
  'purchase_price',
  'status',
  'presell',
  'combination_status',
  'seckill_status',
  'supply_type',
  'is_purchase_limit',
] as const
export const goodsRow = (goods: StoredGoods): GoodsRow => ({ ...pick(ROW, goods), sku_count: skuCount(goods) })

export function goodsRecord(shop: Shop, goods: StoredGoods): Goods {
  return {
    ...goods,
    sku_count: skuCount(goods),
    category_name: shop.categories.find((row) => row.category_id === goods.category_id)?.name ?? '',
    brand_name: shop.brands.find((row) => row.brand_id === goods.brand_id)?.name,
    item_label_info: shop.labels.filter((row) => goods.item_label.includes(row.item_label_id)),
    unit1_name: goods.assist1_unit_name,
    unit2_name: goods.assist2_unit_name,
    stock_sale: stockSale(shop, skusOf(goods)),
  }
}

/**
 * Returns the units that a specification can be ordered in, with its prices, or the customer's own prices if there are any.
 * `total`: how many base units are ordered, because some prices depend on it.
 */
export function pricedUnits(
  shop: Shop,
  goods: StoredGoods,
  sku: Sku,
  customer?: StoredCustomer,
  total = quantity(1),
): GoodsSku['unit_info'] {
  const own = goods.sku_price_type === 1 ? sku : goods
  const specials = customer ? specialsFor(shop, goods, sku.item_sku_id, customer) : []
  const basePrice = (count: Quantity) => firstOf(specials, (row) => stepPrice(row, count)) ?? own.purchase_price
  const units: GoodsSku['unit_info'] = [
    { unit_id: goods.unit_id, type_unit: 1, name: goods.unit_name, bsoperation: quantity(1), price: basePrice(total) },
  ]
  const add = (type_unit: 2 | 3, field: 'unit1_price' | 'unit2_price', unit_id?: number, name?: string, bsoperation?: Quantity) => {
    const usual = own[field]
    if (!unit_id || !name || !bsoperation || !usual) return
    const price =
      goods.unit_price_type === 1
        ? (firstOf(specials, (row) => row[field]) ?? usual)
        : roundMoney(multiply(basePrice(quantity(1)), bsoperation))
    units.push({ unit_id, type_unit, name, bsoperation, price })
  }
  add(2, 'unit1_price', goods.assist1_unit_id, goods.assist1_unit_name, goods.assist1_bsoperation)
  add(3, 'unit2_price', goods.assist2_unit_id, goods.assist2_unit_name, goods.assist2_bsoperation)
  return units
}

function firstOf<T, V>(rows: T[], read: (row: T) => V | undefined): V | undefined {
  for (const row of rows) {
    const value = read(row)
    if (value !== undefined) return value
  }
}

/** Returns a specification with its prices, or the customer's own prices if there are any. */
export function skuRow(shop: Shop, goods: StoredGoods, sku: Sku, customer?: StoredCustomer): GoodsSku {
  const unit_info = pricedUnits(shop, goods, sku, customer)
  const priceIn = (type_unit: number) => unit_info.find((unit) => unit.type_unit === type_unit)?.price
  const { unit_type, unit_id, unit_name, order_unit, quantity: minimum, total_multiple, unit1_total_multiple, unit2_total_multiple } = goods
  return {
    ...sku,
    purchase_price: unit_info[0].price,
    unit1_price: priceIn(2),
    unit2_price: priceIn(3),
    item_id: goods.item_id,
    title: goods.title,
    item_title: goods.title,
    item_sn: goods.item_sn,
    sku_name: skuName(sku),
    images: goods.images,
    thumb: sku.thumb ?? goods.images[0] ?? '',
    status: goods.status,
    sku_count: skuCount(goods),
    category_id: goods.category_id,
    brand_id: goods.brand_id,
    unit_type,
    unit_id,
    unit_name,
    assist1_unit_id: goods.assist1_unit_id,
    assist1_unit_name: goods.assist1_unit_name,
    assist1_bsoperation: goods.assist1_bsoperation,
    assist2_unit_id: goods.assist2_unit_id,
    assist2_unit_name: goods.assist2_unit_name,
    assist2_bsoperation: goods.assist2_bsoperation,
    assist_unit_id: goods.assist_unit_id,
    assist_unit_name: goods.assist_unit_name,
    assist_bsoperation: goods.assist_bsoperation,
    order_unit,
    default_order_unit: goods.default_order_unit,
    default_order_unit_name: goods.default_order_unit_name,
    quantity: minimum,
    total_multiple,
    unit1_total_multiple,
    unit2_total_multiple,
    unit_info,
    stock_sale: stockSale(shop, [sku]),
    ...lastPurchasePrices(shop, goods, sku),
  }
}
