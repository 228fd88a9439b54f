import { compare, quantity, type Quantity } from '@/common/money'
import type { Sku } from '@/features/goods/goods'
import { lookup } from '../lookup'
import { isBelow } from '../rest'
import type { Shop } from '../world'
import type { StoredGoods } from './tables'

/** The live specifications; goods without specifications have one, deleted goods none. */
export const skusOf = (goods: StoredGoods): Sku[] => (goods.is_deleted ? [] : goods.sku.filter((sku) => sku.del_status === 1))
/** Goods to choose from. */
export const livingGoods = ({ goods }: Pick<Shop, 'goods'>) => goods.filter((row) => !row.is_deleted)

/** A filter of goods, or of rows about them, by a category with all that lie below it. */
export const inCategory = (shop: Shop) => (row: StoredGoods | { goods: StoredGoods }, id: number | string) =>
  isBelow(shop.categories, 'category_id', id, ('goods' in row ? row.goods : row).category_id)

/** Where specifications have their own prices, the goods shows the lowest. */
export function showLowest(goods: StoredGoods): void {
  if (goods.sku_price_type !== 1) return
  const [{ purchase_price, unit1_price, unit2_price }] = skusOf(goods).sort((a, b) => compare(a.purchase_price, b.purchase_price))
  Object.assign(goods, { purchase_price, unit1_price, unit2_price })
}

/** Where orders get their goods from. A warehouse without business areas serves no customers: so do those of the stores. */
export const salesWarehouses = ({ warehouses }: Pick<Shop, 'warehouses'>) =>
  warehouses.filter((row) => row.is_disable !== 1 && (row.area_status !== 2 || row.business_area_ids.length > 0))

const bySku = lookup<StoredGoods>((goods) => goods.sku.map((sku) => sku.item_sku_id))
/** The goods that a specification belongs to, also when it was added later. */
export const goodsOf = ({ goods }: Pick<Shop, 'goods'>, item_sku_id: number): StoredGoods | undefined =>
  bySku(goods, item_sku_id)[0] ?? goods.find((row) => row.sku.some((sku) => sku.item_sku_id === item_sku_id))

/** Base units in one of a goods' units; nothing where it has no such unit. */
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
