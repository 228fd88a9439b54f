import * as shieldApi from '@/features/shield/shield.api'
import type { ShieldedGoods, ShieldKind } from '@/features/shield/shield'
import { findCustomer } from '../customer/records'
import type { StoredCustomer } from '../customer/tables'
import { existingGoods, inCategory, matchesText } from '../goods/records'
import { goodsRow } from '../goods/rows'
import type { StoredGoods } from '../goods/tables'
import { createIndex } from '../tableIndex'
import { filterRows } from '../filters'
import { createRoutes, done, needRow, page, withRight, type ServerRoute } from '../handlers'
import type { Shop } from '../world'
import type { StoredShield } from './tables'

const byGoods = createIndex<StoredShield>((row) => [row.item_id])

/** Returns the ids of a business area and of all areas above it. */
function areasOf(shop: Pick<Shop, 'businessAreas'>, id: number): number[] {
  const area = shop.businessAreas.find((row) => row.business_area_id === id)
  return area ? [id, ...areasOf(shop, area.parent_id)] : []
}

const shieldsOn = (shop: Shop, { wholesaler_id, level_id, business_area_id }: StoredCustomer, item_id: number) =>
  byGoods(shop.shields, item_id).filter(({ type, of }) =>
    type === 3 ? areasOf(shop, business_area_id).includes(of) : of === { 1: wholesaler_id, 2: level_id }[type],
  )

export const isHidden = (shop: Shop, customer: StoredCustomer, item_id: number) => shieldsOn(shop, customer, item_id).length > 0

/** Hides goods from a customer (`type` 1), a customer level (2) or a business area (3). */
export function hide(shop: Shop, type: ShieldKind, of: number, goods: number[]): void {
  const hidden = new Set(shop.shields.filter((row) => row.type === type && row.of === of).map((row) => row.item_id))
  shop.shields.push(...goods.filter((item_id) => !hidden.has(item_id)).map((item_id) => ({ item_id, type, of })))
}

const ofCustomer = ({ wholesaler_id, level_id, business_area_id }: StoredCustomer) => ({
  1: wholesaler_id,
  2: level_id,
  3: business_area_id,
})

export const shieldRoutes: ServerRoute[] = createRoutes(
  shieldApi,
  withRight('item_shield', {
    itemShieldInfo({ item_id }, { shop }) {
      const own = byGoods(shop.shields, Number(item_id))
      return {
        level: shop.customerLevels
          .filter(({ level_id }) => own.some((row) => row.type === 2 && row.of === level_id))
          .map(({ level_id, name }) => ({ level_id, level_name: name })),
        business_area: own.filter((row) => row.type === 3).map((row) => row.of),
      }
    },
    getShieldWholesaler({ item_id }, { shop }) {
      const own = byGoods(shop.shields, Number(item_id)).filter((row) => row.type === 1)
      const list = own.flatMap(({ of }) => shop.customers.filter((row) => row.wholesaler_id === of).map((row) => shownCustomer(shop, row)))
      return { list, count: list.length }
    },
    createShieldWholesaler({ item_id, wholesaler_id }, { shop }) {
      for (const id of wholesaler_id) hide(shop, 1, findCustomer(shop, id).wholesaler_id, [findGoods(shop, item_id).item_id])
      return done('保存成功')
    },
    createShield({ item_id, level_id, business_area_id, wholesaler_id }, { shop }) {
      const goods = findGoods(shop, item_id)
      level_id.forEach((id) => needRow(shop.customerLevels, 'level_id', id, '客户等级不存在'))
      business_area_id.forEach((id) => needRow(shop.businessAreas, 'business_area_id', id, '业务区域不存在'))
      wholesaler_id.forEach((id) => findCustomer(shop, id))
      shop.shields = shop.shields.filter((row) => row.item_id !== goods.item_id)
      for (const [type, ids] of [
        [1, wholesaler_id],
        [2, level_id],
        [3, business_area_id],
      ] as const)
        ids.forEach((id) => hide(shop, type, Number(id), [goods.item_id]))
      return done('保存成功')
    },
    deleteShieldWholesaler({ item_id, wholesaler_id }, { shop }) {
      shop.shields = shop.shields.filter(
        (row) => row.item_id !== Number(item_id) || row.type !== 1 || !wholesaler_id.map(Number).includes(row.of),
      )
      return done('删除成功')
    },

    wholesalerShieldItem({ wholesaler_id, type, ...query }, { shop }) {
      const customer = findCustomer(shop, wholesaler_id)
      const of = ofCustomer(customer)[Number(type) as ShieldKind]
      const hidden = new Set(shop.shields.filter((row) => row.type === Number(type) && row.of === of).map((row) => row.item_id))
      return {
        ...page(
          find(shop, query, (goods) => hidden.has(goods.item_id)),
          query,
          shownGoods,
        ),
        wholesaler: shownCustomer(shop, customer),
      }
    },
    setWholesalerShieldItem({ wholesaler_id, type, item_id }, { shop }) {
      hide(
        shop,
        type,
        ofCustomer(findCustomer(shop, wholesaler_id))[type],
        item_id.map((id) => findGoods(shop, id).item_id),
      )
      return done('保存成功')
    },
    deleteWholesalerShieldItem({ wholesaler_id, type, item_id }, { shop }) {
      const of = ofCustomer(findCustomer(shop, wholesaler_id))[type]
      const shown = new Set(item_id.map(Number))
      shop.shields = shop.shields.filter((row) => row.type !== type || row.of !== of || !shown.has(row.item_id))
      return done('删除成功')
    },
    wholesalerShieldItemAll({ wholesaler_id, ...query }, { shop }) {
      const customer = findCustomer(shop, wholesaler_id)
      const hidden = find(shop, query, (goods) => isHidden(shop, customer, goods.item_id))
      return page(hidden, query, (goods) => {
        const shields = shieldsOn(shop, customer, goods.item_id)
        const has = (wanted: (row: StoredShield) => boolean) => (shields.some(wanted) ? 1 : 0)
        return {
          ...shownGoods(goods),
          status: goods.status,
          item_shield_wholesaler: has((row) => row.type === 1),
          item_shield_level: has((row) => row.type === 2),
          item_shield_business_area: has((row) => row.type === 3),
          item_shield_current_business_area: has((row) => row.type === 3 && row.of === customer.business_area_id),
        } as const
      })
    },
  }),
)

const findGoods = ({ goods }: Shop, id: number): StoredGoods => needRow(goods, 'item_id', id, '商品不存在或已删除')

const find = (shop: Shop, query: { search?: string; category_id?: number | '' }, isAsked: (goods: StoredGoods) => boolean) =>
  filterRows(existingGoods(shop).filter(isAsked), query, {
    search: matchesText,
    category_id: inCategory(shop),
  })

function shownGoods(goods: StoredGoods): ShieldedGoods {
  const { item_id, title, item_sn, images, sku_count } = goodsRow(goods)
  return { item_id, title, item_sn, images: images[0] ?? '', unit_name: goods.unit_name, sku_count }
}

const shownCustomer = (shop: Shop, { wholesaler_id, name, mobile, level_id, business_area_id }: StoredCustomer) => ({
  wholesaler_id,
  name,
  mobile,
  level_name: shop.customerLevels.find((row) => row.level_id === level_id)?.name,
  business_area_name: shop.businessAreas.find((row) => row.business_area_id === business_area_id)?.name,
})
