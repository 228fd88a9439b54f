import { compare, quantity, type Quantity } from '@/common/money'
import type { Sku } from '@/features/goods/goods'
import { createIndex } from '../tableIndex'
import { isBelow } from '../trees'
import type { Shop } from '../world'
import type { StoredGoods } from './tables'

/** Returns the specifications that aren't deleted. Goods without specifications have one, deleted goods none. */
export const skusOf = (goods: StoredGoods): Sku[] => (goods.is_deleted ? [] : goods.sku.filter((sku) => sku.del_status === 1))
export const existingGoods = ({ goods }: Pick<Shop, 'goods'>) => goods.filter((row) => !row.is_deleted)

/** A filter by category, including all categories below it. Works for goods, and for rows that have their goods as `goods`. */
export const inCategory = (shop: Shop) => (row: StoredGoods | { goods: StoredGoods }, id: number | string) =>
  isBelow(shop.categories, 'category_id', id, ('goods' in row ? row.goods : row).category_id)

/** If specifications have their own prices, sets the prices of the goods to those of the cheapest one. */
export function updateLowestPrices(goods: StoredGoods): void {
  if (goods.sku_price_type !== 1) return
  const [{ purchase_price, unit1_price, unit2_price }] = skusOf(goods).sort((a, b) => compare(a.purchase_price, b.purchase_price))
  Object.assign(goods, { purchase_price, unit1_price, unit2_price })
}

/**
 * Returns the warehouses that orders take goods from. A warehouse that serves only certain business areas, but has none, serves
 * no customers: this is the case for the warehouses of retail stores.
 */
export const salesWarehouses = ({ warehouses }: Pick<Shop, 'warehouses'>) =>
  warehouses.filter((row) => row.is_disable !== 1 && (row.area_status !== 2 || row.business_area_ids.length > 0))

const bySku = createIndex<StoredGoods>((goods) => goods.sku.map((sku) => sku.item_sku_id))
/**
 * Returns the goods that a specification belongs to. Specifications that were added after the index was built aren't in it, so
 * they are searched for.
 */
export const goodsOf = ({ goods }: Pick<Shop, 'goods'>, item_sku_id: number): StoredGoods | undefined =>
  bySku(goods, item_sku_id)[0] ?? goods.find((row) => row.sku.some((sku) => sku.item_sku_id === item_sku_id))

/** Returns the number of base units in one of the goods' units. `undefined`: the goods don't have this unit. */
export const unitsIn = (goods: StoredGoods, type_unit: number): Quantity | undefined =>
  [quantity(1), goods.assist1_bsoperation, goods.assist2_bsoperation, goods.assist_bsoperation][type_unit - 1]

export const skuName = (sku: Sku) => [sku.mulspec1_value, sku.mulspec2_value, sku.mulspec3_value].filter(Boolean).join('/') || '无'

/** Goods whose name, code, barcode, mnemonic code or specification holds the text. */
export function matchesText(goods: StoredGoods, text: string): boolean {
  const wanted = text.trim().toLowerCase()
  if (!wanted) return true
  const own = [goods.title, goods.item_sn, goods.alias, goods.remark_sn, goods.barcode, goods.unit1_barcode, goods.unit2_barcode]
  const rows = skusOf(goods).flatMap((sku) => [sku.sku_sn, skuName(sku), sku.barcode, sku.unit1_barcode, sku.unit2_barcode])
  return [...own, ...rows].some((value) => value?.toLowerCase().includes(wanted))
}
