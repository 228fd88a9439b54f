import type * as itemApi from '@/features/retail/retailItem.api'
import type { RetailGoods } from '@/features/retail/retailItem.api'
import { existingGoods, matchesText } from '../goods/records'
import { goodsRecord, goodsRow } from '../goods/rows'
import type { StoredGoods } from '../goods/tables'
import { by, filterRows } from '../filters'
import { isBelow } from '../trees'
import { done, page, Refusal, withRight, type Call, type Handlers } from '../handlers'
import { nextId, type Shop } from '../world'

export function goodsHead(goods: StoredGoods): RetailGoods {
  const { item_id, title, item_sn, images, sku_count, purchase_price, supply_type } = goodsRow(goods)
  return { item_id, title, item_sn, images, sku_count, purchase_price, supply_type }
}

export const hasText = (goods: StoredGoods, text: string) => matchesText(goods, String(text))

export function idsOf(ids: unknown): number[] {
  if (!Array.isArray(ids) || !ids.length) throw new Refusal('请选择需要操作的数据')
  return ids.map(Number)
}

const filtersOf = ({ categories }: Shop) => ({
  search: hasText,
  category_id: (row: StoredGoods, id: unknown) => isBelow(categories, 'category_id', id, row.category_id),
  brand_id: by('brand_id'),
})

/** Adds goods to the catalogue of the stores, and returns how many of them are new there. */
export function addToCatalogue({ shop, world }: Call, item_ids: number[]): number {
  if (item_ids.some((id) => !existingGoods(shop).some((row) => row.item_id === id))) throw new Refusal('商品不存在或已删除')
  const fresh = item_ids.filter((id) => !shop.retailItems.some((row) => row.item_id === id))
  for (const item_id of fresh) shop.retailItems.push({ retail_item_id: nextId(world), item_id })
  return fresh.length
}

const { addRetailItem, deleteRetailItem, ...reading }: Handlers<typeof itemApi> = {
  itemList(query, { shop }) {
    return page(
      filterRows(
        existingGoods(shop).filter((row) => row.check_status === 1),
        query,
        filtersOf(shop),
      ),
      query,
      goodsHead,
    )
  },
  retailItemList(query, { shop }) {
    const entries = new Map(shop.retailItems.map((row) => [row.item_id, row.retail_item_id]))
    // The last ones that were added come first.
    const goods = shop.goods.filter((row) => entries.has(row.item_id)).sort((a, b) => entries.get(b.item_id)! - entries.get(a.item_id)!)
    const found = filterRows(goods, query, {
      ...filtersOf(shop),
      supply_type: by('supply_type'),
      item_label: (row, ids) => row.item_label.some((id) => [ids].flat().map(Number).includes(id)),
    })
    return page(found, query, (row) => ({ ...goodsHead(row), retail_item_id: entries.get(row.item_id)! }))
  },
  addRetailItem({ item_ids }, call) {
    return done(`已添加${addToCatalogue(call, idsOf(item_ids))}项商品`)
  },
  deleteRetailItem({ retail_item_ids }, call) {
    const ids = idsOf(retail_item_ids)
    const gone = call.shop.retailItems.filter((row) => ids.includes(row.retail_item_id)).map((row) => row.item_id)
    call.shop.retailItems = call.shop.retailItems.filter((row) => !gone.includes(row.item_id))
    // No store sells what the catalogue doesn't have.
    call.shop.storeItems = call.shop.storeItems.filter((row) => !gone.includes(row.item_id))
    return done('删除成功')
  },
  retailItemShow({ item_id }, { shop }) {
    const goods = shop.goods.find((row) => row.item_id === Number(item_id))
    if (!goods || !shop.retailItems.some((row) => row.item_id === goods.item_id)) throw new Refusal('该商品已不在门店商品中')
    return goodsRecord(shop, goods)
  },
}

export const itemHandlers: Handlers<typeof itemApi> = {
  ...withRight(['storeGoods', 'storeManage', 'correlationGoods'], reading),
  ...withRight('storeGoods', { addRetailItem, deleteRetailItem }),
}
