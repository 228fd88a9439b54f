import { money, type Money } from '@/common/money'
import type { Sku } from '@/features/goods/goods'
import { skusOf } from '../goods/records'
import type { StoredGoods } from '../goods/tables'
import { Refusal } from '../handlers'
import type { Shop } from '../world'
import type { StoredSupplier } from './tables'

/** A specification that a supplier delivers, with the supplier's price per base unit. */
export interface Link {
  goods: StoredGoods
  sku: Sku
  price: Money
}

/**
 * Returns the specifications that a supplier delivers. On the goods' page all
 * of them are linked at one price, on the supplier's page one by one.
 */
export const linksOf = ({ goods }: Pick<Shop, 'goods'>, supplier_id: number): Link[] =>
  goods.flatMap((row) => {
    const own = row.supplier_list.find((other) => other.supplier_id === supplier_id)
    if (!own) return []
    const usual = own.price ?? row.cost_price ?? money(0)
    return skusOf(row).flatMap((sku) =>
      !own.skus || sku.item_sku_id in own.skus ? { goods: row, sku, price: own.skus?.[sku.item_sku_id] ?? usual } : [],
    )
  })

/** Links exactly these specifications of some goods to a supplier, and removes all others. */
function setLinks(
  goods: StoredGoods,
  { supplier_id, supplier_name, contact_name, mobile }: StoredSupplier,
  prices: Record<number, Money>,
): void {
  const found = goods.supplier_list.find((row) => row.supplier_id === supplier_id)
  const [price] = Object.values(prices)
  if (price === undefined) goods.supplier_list = goods.supplier_list.filter((row) => row !== found)
  else if (found) Object.assign(found, { price, skus: prices })
  else goods.supplier_list.push({ supplier_id, supplier_name, contact_name, mobile, price, is_default: 0, skus: prices })
}

const pricesOf = (supplier: StoredSupplier, goods: StoredGoods): Record<number, Money> =>
  Object.fromEntries(linksOf({ goods: [goods] }, supplier.supplier_id).map(({ sku, price }) => [sku.item_sku_id, price]))

export function link(shop: Shop, supplier: StoredSupplier, item_sku_id: number, price: Money): void {
  const goods = shop.goods.find((row) => skusOf(row).some((sku) => sku.item_sku_id === item_sku_id))
  if (!goods) throw new Refusal('商品不存在或已删除')
  setLinks(goods, supplier, { ...pricesOf(supplier, goods), [item_sku_id]: price })
}

export function unlink(shop: Shop, supplier: StoredSupplier, item_sku_id: number): void {
  const goods = linksOf(shop, supplier.supplier_id).find(({ sku }) => sku.item_sku_id === item_sku_id)?.goods
  if (!goods) throw new Refusal('该商品已取消关联')
  const { [item_sku_id]: _, ...left } = pricesOf(supplier, goods)
  setLinks(goods, supplier, left)
}

/** A link's key contains the ids of the supplier and of the goods' specification. */
const KEY = 10_000_000
export const linkKey = (supplier_id: number, item_sku_id: number) => supplier_id * KEY + item_sku_id
export const endsOf = (key: number) => ({ supplier_id: Math.floor(key / KEY), item_sku_id: key % KEY })
